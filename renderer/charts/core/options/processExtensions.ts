import { listOf, mergeRecords } from '../../../kernel/records';
import type { ChartOption, LegendOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { normalizeLegendPosition } from './legend';

/** Applies the extension settings of the chart as a whole; those of its series follow when the data are there. */
export function processExtensions({ extensions }: ChartConfig, chartOptions: ChartOption): void {
  if (!extensions?.legend) return;
  const [legend, ...others] = listOf<LegendOption>(chartOptions.legend);
  const merged = mergeRecords(legend ?? {}, extensions.legend);
  normalizeLegendPosition(merged);
  chartOptions.legend = others.length > 0 ? [merged, ...others] : merged;
}
