import { listOf } from '../../../kernel/records';
import type { AxisOption, ChartOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import type { DataHandler } from '../data/DataHandler';

interface Formatted {
  chartConfig: ChartConfig;
  chartOptions: ChartOption;
  dataHandler: DataHandler;
}

/** Writes the value axes of an ad-hoc analysis as its first measure is written. */
export function setAdHocFieldFormatters({ chartConfig, chartOptions, dataHandler }: Formatted): void {
  const [measure] = dataHandler.bindMeasures;
  if (!chartConfig.extensions?.adHocRuntime || !measure?.format) return;
  const format = (axes: ChartOption['xAxis']) => {
    for (const axis of listOf<AxisOption>(axes)) {
      if (axis.type === 'category') continue;
      axis.axisLabel = { ...axis.axisLabel, formatter: (value: unknown) => dataHandler.formatValue(measure, value) };
    }
  };
  format(chartOptions.yAxis);
  const isHorizontal = listOf<AxisOption>(chartOptions.yAxis).some(({ type }) => type === 'category');
  if (isHorizontal) format(chartOptions.xAxis);
}
