import type { SeriesOption } from '../../../platform/drawing';
import { themeManager } from '../../core/theme/ThemeManager';
import { depthOf, type TreeItem } from '../shared/memberTree';
import { TreeChart } from '../shared/TreeChart';
import { _applyFloraItemStyle, floraOption, RADIUS } from './option';
import { floraSchema } from './schema';

const EDGE = 4;
/** With less there are only dots. */
const LEAST = 28;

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
    // A name that is longer than its ring is wide would lie over the next one.
    const { width, height } = this.room;
    const rings = ((RADIUS[1] - RADIUS[0]) / 100) * (Math.min(width, height) / 2);
    const room = rings / Math.max(1, depthOf(series.data as TreeItem[])) - EDGE;
    const isReadable = room >= LEAST;
    series.label = { ...(isReadable ? { width: room, overflow: 'truncate' } : { show: false }), ...series.label };
  }
}
