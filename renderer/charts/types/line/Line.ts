import { isRecord, listOf } from '../../../kernel/records';
import type { AxisOption, SeriesOption } from '../../../platform/drawing';
import { CartesianChart, type Limit } from '../../core/CartesianChart';
import { createSeriesData } from '../../core/options/series';
import { lineOption } from './option';
import { lineSchema } from './schema';

/** Any measures over a category, as lines. Areas, stacks and polar lines begin with the same series. */
export class Line extends CartesianChart {
  definition(): void {
    const defaultOption = lineOption();
    Object.assign(this.definitions, { supportWarn: true, dataType: 1, defaultOption, jsonConfig: lineSchema });
  }

  protected buildSeries(limit: Limit): SeriesOption[] {
    const { chartOptions, dataConfig, dataHandler } = this;
    const series = createSeriesData(dataConfig, chartOptions, dataHandler, null, limit);
    if (listOf<AxisOption>(chartOptions.yAxis).length < 2) return series;
    return series.map((one, position) => ({
      ...one,
      yAxisIndex: Number(this.isOnRight(one, position, series.length)),
    }));
  }

  /** Whether a series belongs to the right value axis: the author says so, or the last one does. */
  protected isOnRight({ name }: SeriesOption, position: number, count: number): boolean {
    const { rightYAxis } = this.extensions;
    const chosen = isRecord(rightYAxis) ? listOf(rightYAxis.colums_label).filter(isRecord) : [];
    if (chosen.length === 0) return position > 0 && position === count - 1;
    return chosen.some((entry) => entry.name === name && Number(entry.referenceLine) === 1);
  }
}
