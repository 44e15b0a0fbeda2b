import { listOf } from '../../../kernel/records';
import type { ChartOption, LegendOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { mergeLegend, normalizeLegendPosition } from './legend';
import { mergeChartOption } from './merge';
import type { OptionTarget } from './target';

/** Applies the extension settings of the chart as a whole; those of its series follow when the data are there. */
export function processExtensions({ extensions }: ChartConfig, chartOptions: ChartOption): void {
  if (!extensions?.legend) return;
  const [legend, ...others] = listOf<LegendOption>(chartOptions.legend);
  const merged = mergeLegend(legend ?? {}, extensions.legend) as LegendOption;
  normalizeLegendPosition(merged);
  chartOptions.legend = others.length > 0 ? [merged, ...others] : merged;
}

/** Lays the legend settings over the legend that a type has built from its data. @public */
export function setLegend({ that: { chartConfig, chartOptions } }: { that: OptionTarget }): void {
  if (chartConfig.legend) mergeChartOption([], { legend: chartConfig.legend }, chartOptions);
  processExtensions(chartConfig, chartOptions);
}
