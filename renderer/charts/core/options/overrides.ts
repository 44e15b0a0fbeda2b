import { deepCopy, isRecord, listOf, type PlainRecord, safeEntries } from '../../../kernel/records';
import type { AxisOption, SeriesOption } from '../../../platform/drawing';
import { resolveAdaptiveColors } from '../theme/resolveColor';
import { sharedLook } from './series';
import type { OptionTarget } from './target';

/** Lays saved settings over a value. A record over a list goes into each entry; lists and single values replace. */
export function mergeConfigOverride(base: unknown, override: unknown): unknown {
  if (!isRecord(override)) return deepCopy(override);
  if (Array.isArray(base)) return base.map((entry) => mergeConfigOverride(entry, override));
  if (!isRecord(base)) return deepCopy(override);
  const merged: PlainRecord = deepCopy(base);
  for (const [key, value] of safeEntries(override)) merged[key] = mergeConfigOverride(merged[key], value);
  return merged;
}

type SeriesList = SeriesOption | SeriesOption[];

/** Lays saved series settings over new series. Those beyond the saved ones look like the first, but for its colour. */
export function mergeSeriesOverride(target: SeriesList | undefined, override: unknown): SeriesList | undefined {
  const merge = (series: SeriesOption | undefined, settings: unknown) =>
    mergeConfigOverride(series ?? {}, settings) as SeriesOption;
  if (Array.isArray(override)) {
    if (override.length === 0) return target;
    if (Array.isArray(target))
      return target.map((series, position) => merge(series, override[position] ?? sharedLook(override[0])));
    return override.map((settings) => merge(target, settings));
  }
  if (!isRecord(override)) return target;
  if (!Array.isArray(target)) return merge(target, override);
  return target.map((series, position) => merge(series, position === 0 ? override : sharedLook(override)));
}

/** Saved series without the data that were drawn when they were saved. */
export function stripSeriesRuntimeData(override: unknown): unknown {
  if (Array.isArray(override)) return override.map(stripSeriesRuntimeData);
  if (!isRecord(override)) return override;
  const { data: _, ...settings } = override;
  return deepCopy(settings);
}

/** Members of a dimension have the settings that were saved under their names, and keep these whatever was shown then. */
function settingsOfMembers(series: readonly SeriesOption[], saved: unknown): unknown[] {
  const entries = listOf(saved).filter(isRecord);
  return series.map(({ name }) => {
    const own = entries.find((entry) => entry.name === name);
    return own ?? { ...sharedLook(entries[0]), name };
  });
}

export function overrideSeries(widget: OptionTarget): void {
  const { chartConfig, chartOptions, definitions } = widget;
  if (!chartConfig.series) return;
  let saved = widget.hasRuntimeData ? stripSeriesRuntimeData(chartConfig.series) : deepCopy(chartConfig.series);
  if (widget.hasRuntimeData && definitions.seriesShow === 'member') {
    saved = settingsOfMembers(listOf<SeriesOption>(chartOptions.series), saved);
  }
  resolveAdaptiveColors(saved);
  chartOptions.series = mergeSeriesOverride(chartOptions.series, saved);
}

/** The categories of the settings serve where the data give none. */
export function useSavedCategories({ chartConfig, chartOptions }: OptionTarget): void {
  for (const key of ['xAxis', 'yAxis'] as const) {
    const saved = listOf<AxisOption>(chartConfig[key]);
    listOf<AxisOption>(chartOptions[key]).forEach((axis, position) => {
      const categories = saved[position]?.data;
      if (categories && !axis.data?.length) axis.data = deepCopy(categories);
    });
  }
}
