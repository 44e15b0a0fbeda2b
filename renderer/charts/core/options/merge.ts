import { deepCopy, isRecord, listOf, mergeRecords } from '../../../kernel/records';
import type { ChartOption, LabelOption, LegendOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { SETTINGS_AS_EXTENSIONS } from '../intake/readRecord';
import { resolveAdaptiveColors } from '../theme/resolveColor';
import { AXIS_KEYS, axesAt, withoutEmptyLimits } from './axes';
import { mergeLegend, normalizeLegendPosition } from './legend';

/** What a chart's settings hold for the engine alone: the drawing library gets none of it. */
const ENGINE_KEYS = new Set(['extensions', ...Object.keys(SETTINGS_AS_EXTENSIONS)]);

/** Of components such as axes there may be one or a list: each entry of the settings belongs to the one at its place. */
function layOver(own: unknown, settings: unknown, merge: typeof mergeLegend = mergeRecords): unknown {
  const given = listOf(settings);
  if (!(Array.isArray(own) || Array.isArray(settings)) || !given.every(isRecord)) return merge(own, settings);
  const entries = listOf(own);
  return Array.from({ length: Math.max(entries.length, given.length) }, (_, position) =>
    merge(entries[position] ?? entries[0], given[position]),
  );
}

/** Without colours nothing could be seen, and those of the theme are there already. */
const isEmpty = (key: string, value: unknown) =>
  value === undefined ||
  value === null ||
  value === '' ||
  (key === 'color' && listOf(value).every((colour) => isRecord(colour) && colour.mode === 'auto'));

/** The designer's font control writes a record of its own; the drawing library and whoever measures texts look beside it. */
export function flattenTextStyle({ textStyle, ...label }: LabelOption): LabelOption {
  return { ...label, ...textStyle };
}

/** Lays the settings of a chart over its option. */
export function mergeChartOption(
  excluded: readonly string[],
  chartConfig: ChartConfig,
  chartOptions: ChartOption,
): void {
  for (const [key, setting] of Object.entries(chartConfig)) {
    const value = (AXIS_KEYS as readonly string[]).includes(key) ? withoutEmptyLimits(setting) : setting;
    if (isEmpty(key, value) || ENGINE_KEYS.has(key) || excluded.includes(key)) continue;
    const merge = key === 'legend' ? mergeLegend : undefined;
    chartOptions[key] = chartOptions[key] ? layOver(chartOptions[key], value, merge) : deepCopy(value);
  }
  for (const legend of listOf<LegendOption>(chartOptions.legend)) normalizeLegendPosition(legend);
  for (const key of AXIS_KEYS) {
    for (const axis of axesAt(chartOptions, key)) if (axis.axisLabel) axis.axisLabel = flattenTextStyle(axis.axisLabel);
  }
  resolveAdaptiveColors(chartOptions);
}
