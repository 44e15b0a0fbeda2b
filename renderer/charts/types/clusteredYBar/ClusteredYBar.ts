/*
 * Draws each row's measures as horizontal bars by naming `yAxis` as the category axis.
 * `buildSeries` only prepares a template and leaves the series themselves to `createSeriesData`.
 */
import { deepCopy, listOf } from '../../../kernel/records';
import type { SeriesOption } from '../../../platform/drawing';
import { CartesianChart, type Limit } from '../../core/CartesianChart';
import { createSeriesData } from '../../core/options/series';
import { themeManager } from '../../core/theme/ThemeManager';
import { clusteredYBarOption } from './option';
import { clusteredYBarSchema } from './schema';

/** Several measures as level bars, side by side. */
export class ClusteredYBar extends CartesianChart {
  definition(): void {
    Object.assign(this.definitions, {
      dataType: 1,
      supportWarn: true,
      defaultOption: clusteredYBarOption(themeManager.tokens),
      jsonConfig: clusteredYBarSchema,
      categoryAxis: 'yAxis',
    });
  }

  protected buildSeries(limit: Limit): SeriesOption[] {
    const { chartOptions, dataConfig, dataHandler } = this;
    // The copy keeps changes to the template away from the chart options. "bar" comes first, so a
    // type set in the options wins, and a missing series still yields bars.
    const template = { type: 'bar', ...deepCopy(listOf<SeriesOption>(chartOptions.series)[0]) };
    return createSeriesData(dataConfig, { series: [template] }, dataHandler, null, limit);
  }
}
