import type { SeriesOption } from '../../../platform/drawing';
import type { Limit } from '../../core/CartesianChart';
import { themeManager } from '../../core/theme/ThemeManager';
import { Line } from '../line/Line';
import { dualAxisOption } from './option';
import { dualAxisSchema } from './schema';

/** The first measure as bars by the left value axis, and the others as lines by the right one. */
export class DualAxis extends Line {
  override definition(): void {
    super.definition();
    const defaultOption = dualAxisOption(themeManager.tokens);
    Object.assign(this.definitions, { defaultOption, jsonConfig: dualAxisSchema });
  }

  protected override buildSeries(limit: Limit): SeriesOption[] {
    return super.buildSeries(limit).map((series, position) => (position === 0 ? { ...series, type: 'bar' } : series));
  }

  protected override isOnRight(_: SeriesOption, position: number): boolean {
    return position > 0;
  }
}
