import type { SeriesOption } from '../../../platform/drawing';
import { themeManager } from '../../core/theme/ThemeManager';
import { TreeChart } from '../shared/TreeChart';
import { _applyFloraItemStyle, floraOption } from './option';
import { floraSchema } from './schema';

/** Rings around rings: the parts of each part outside it. */
export class Flora extends TreeChart {
  definition(): void {
    this.describeType();
    Object.assign(this.definitions, { defaultOption: floraOption(themeManager.tokens), jsonConfig: floraSchema });
  }

  protected labelOf(name: string): string {
    return name;
  }

  protected override fill(series: SeriesOption): void {
    super.fill(series);
    _applyFloraItemStyle(this.chartConfig, this.chartOptions);
  }
}
