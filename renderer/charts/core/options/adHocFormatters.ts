import { listOf } from '../../../kernel/records';
import type { AxisOption, ChartOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import type { DataHandler } from '../data/DataHandler';
import { createFormatter } from '../data/format/format';

interface Formatted {
  chartConfig: ChartConfig;
  chartOptions: ChartOption;
  dataHandler: DataHandler;
}

/** How an axis of shares is written, whatever its measures are. */
export const SHARE_LABEL = '{value}%';

/** Writes each value axis of an ad-hoc analysis as the first measure on it is written. Its name alone changes no number. */
export function setAdHocFieldFormatters({ chartConfig, chartOptions, dataHandler }: Formatted): void {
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
      axis.axisLabel = { ...axis.axisLabel, formatter: (value: unknown) => dataHandler.formatValue(measure, value) };
    });
  };
  format(chartOptions.yAxis, 'yAxisIndex');
  const isHorizontal = listOf<AxisOption>(chartOptions.yAxis).some(({ type }) => type === 'category');
  if (isHorizontal) format(chartOptions.xAxis, 'xAxisIndex');
}
