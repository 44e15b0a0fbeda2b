import { deepCopy, listOf, mergeRecords } from '../../../kernel/records';
import type { ChartOption, LegendOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { EXTENSION_ALIASES } from '../intake/readRecord';
import { resolveAdaptiveColors } from '../theme/resolveColor';
import { normalizeLegendPosition } from './legend';

/** What a chart's settings hold for the engine alone: the drawing library gets none of it. */
const EXTENSION_ALIAS_KEYS = new Set(['extensions', ...Object.keys(EXTENSION_ALIASES)]);

/** Lays the settings of a chart over its option. */
export function mergeChartOption(
  excluded: readonly string[],
  chartConfig: ChartConfig,
  chartOptions: ChartOption,
): void {
  for (const [key, value] of Object.entries(chartConfig)) {
    if (value === undefined || value === null || EXTENSION_ALIAS_KEYS.has(key) || excluded.includes(key)) continue;
    chartOptions[key] = chartOptions[key] ? mergeRecords(chartOptions[key], value) : deepCopy(value);
  }
  for (const legend of listOf<LegendOption>(chartOptions.legend)) normalizeLegendPosition(legend);
  resolveAdaptiveColors(chartOptions);
}
