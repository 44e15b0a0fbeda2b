import type { SeriesOption } from '../../../platform/drawing';
import type { Limit } from '../../core/CartesianChart';
import { themeManager } from '../../core/theme/ThemeManager';
import { Line } from '../line/Line';
import { polarLineOption } from './option';
import { polarLineSchema } from './schema';

/** Lines around a middle, for what comes again: the hours of a day, the months of a year. */
export class PolarLine extends Line {
  override definition(): void {
    Object.assign(this.definitions, {
      supportWarn: true,
      dataType: 1,
      categoryAxis: 'angleAxis',
      defaultOption: polarLineOption(themeManager.tokens),
      jsonConfig: polarLineSchema,
    });
  }

  protected override buildSeries(limit: Limit): SeriesOption[] {
    return super.buildSeries(limit).map((one) => ({ ...one, type: 'line', coordinateSystem: 'polar' }));
  }
}
