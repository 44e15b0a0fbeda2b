import { listOf } from '../../../kernel/records';
import type { AxisOption, ChartOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import type { DataHandler } from '../data/DataHandler';
import { createFormatter } from '../data/format/format';

interface Formatted {
  chartConfig: ChartConfig;
  chartOptions: ChartOption;
  dataHandler: DataHandler;
}

/** Writes the value axes of an ad-hoc analysis as its first measure is written. Its name alone changes no number. */
export function setAdHocFieldFormatters({ chartConfig, chartOptions, dataHandler }: Formatted): void {
  const [measure] = dataHandler.bindMeasures;
  if (!chartConfig.extensions?.adHocRuntime || !measure || !createFormatter(measure)) return;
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
