import { listOf } from '../../../kernel/records';
import type { AxisOption, ChartOption, SeriesOption } from '../../../platform/drawing';
import type { BoundField } from '../../contracts';
import { createFormatter } from '../data/format/format';
import type { OptionTarget } from './target';

type AxisPlace = Parameters<OptionTarget['largestOn']>;

/** Writes the numbers of an axis as a measure is written, all in one unit. */
export const axisFormatter =
  (target: Pick<OptionTarget, 'dataHandler' | 'largestOn'>, measure: BoundField, axis: AxisPlace) =>
  (value: unknown): string => {
    const formatter = createFormatter(target.dataHandler.shownField(measure), target.largestOn(...axis));
    return String(formatter?.(value) ?? value ?? '');
  };

/** How an axis of shares is written, whatever its measures are. */
export const SHARE_LABEL = '{value}%';

/** Writes each value axis of an ad-hoc analysis as the first measure on it is written. Its name alone changes no number. */
export function setAdHocFieldFormatters(
  target: Pick<OptionTarget, 'chartConfig' | 'chartOptions' | 'dataHandler' | 'largestOn'>,
): void {
  const { chartConfig, chartOptions, dataHandler } = target;
  const { bindMeasures } = dataHandler;
  if (!chartConfig.extensions?.adHocRuntime) return;
  const series = listOf<SeriesOption>(chartOptions.series);
  const format = (axes: ChartOption['xAxis'], key: 'xAxisIndex' | 'yAxisIndex') => {
    listOf<AxisOption>(axes).forEach((axis, place) => {
      if (axis.type === 'category' || axis.axisLabel?.formatter === SHARE_LABEL) return;
      const isOn = (one: SeriesOption) => Number(one[key] ?? 0) === place;
      const own = series.length === bindMeasures.length ? bindMeasures[series.findIndex(isOn)] : undefined;
      const measure = own ?? bindMeasures[0];
      if (!measure || !createFormatter(measure)) return;
      const name = key === 'xAxisIndex' ? 'xAxis' : 'yAxis';
      axis.axisLabel = { ...axis.axisLabel, formatter: axisFormatter(target, measure, [name, place]) };
    });
  };
  format(chartOptions.yAxis, 'yAxisIndex');
  const isHorizontal = listOf<AxisOption>(chartOptions.yAxis).some(({ type }) => type === 'category');
  if (isHorizontal) format(chartOptions.xAxis, 'xAxisIndex');
}
