import type { DashboardConfig, LayoutItem } from '../../../contracts/dashboard';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { isRecord, type PlainRecord, recordOf, recordsIn, safeEntries } from '../../../kernel/records';
import { normalizeIncomingChartTitleConfig } from '../type-change/titles';
import { expandCanvasHeightIfNeeded, resolvePreviewLayoutCollisions } from './layout';
import { configIn, ensurePreviewDesignerConfig } from './preview';

/**
 * Single changes that the assistant makes. Each function gives the next record, or nothing when a widget that it names
 * doesn't exist: half a change is never shown.
 */

/** Lays one record over another, at any depth. Lists and single values replace. */
export function mergePlainConfig<Base>(base: Base, patch: unknown): Base {
  if (!isRecord(base) || !isRecord(patch)) return patch as Base;
  const merged: PlainRecord = { ...base };
  for (const [key, value] of safeEntries(patch)) {
    merged[key] = isRecord(value) && isRecord(merged[key]) ? mergePlainConfig(merged[key], value) : value;
  }
  return merged as Base;
}

const idsOf = (ids: unknown): string[] => (Array.isArray(ids) ? ids.map((id) => String(id ?? '')).filter(Boolean) : []);

const hasAll = ({ charts }: DashboardConfig, ids: readonly string[]): boolean => {
  const known = new Set(charts.map(({ id }) => String(id)));
  return ids.length > 0 && ids.every((id) => known.has(id));
};

/** The dashboard with other settings for some widgets: those of the patch, or those of the given ids. */
export function buildDashboardPropertyPatchConfig(
  config: DashboardConfig,
  patch: unknown,
  ids?: readonly string[],
): DashboardConfig | undefined {
  const patches = new Map(recordsIn(recordOf(patch).charts).map((chart) => [String(chart.id), chart]));
  const wanted = ids?.length ? [...ids] : [...patches.keys()];
  if (!hasAll(config, wanted) || wanted.some((id) => !patches.has(id))) return undefined;
  const change = (chart: ChartOptionV2): ChartOptionV2 => {
    if (!wanted.includes(String(chart.id))) return chart;
    const { id: _, ...settings } = patches.get(String(chart.id))!;
    const merged = mergePlainConfig(chart, settings);
    // Only a patch that says something of a title has one to bring into form.
    return 'title' in settings || 'container' in settings ? normalizeIncomingChartTitleConfig(merged) : merged;
  };
  return { ...config, charts: config.charts.map(change) };
}

/** The dashboard with other places for some widgets, which give way to all others. */
export function buildDashboardLayoutPatchConfig(config: DashboardConfig, places: unknown): DashboardConfig | undefined {
  const given = Object.entries(recordOf(places)).filter(([id, item]) => id && isRecord(item));
  const ids = given.map(([id]) => id);
  if (!hasAll(config, ids)) return undefined;
  const before = config.layout.items;
  const changed = given.map(([id, item]): [string, LayoutItem] => [id, { ...before[id], ...(item as LayoutItem) }]);
  const next = { ...config, layout: { ...config.layout, items: { ...before, ...Object.fromEntries(changed) } } };
  return expandCanvasHeightIfNeeded(resolvePreviewLayoutCollisions(next, { ids: new Set(ids), before }));
}

/** The widgets that a preview has changed; none when it stands for the whole dashboard. */
function changedIdsOf(meta: unknown): string[] {
  const { modified_chart_ids, chart_ids, preview_update_mode } = recordOf(meta);
  if (preview_update_mode === 'full') return [];
  const ids = idsOf(modified_chart_ids);
  return ids.length > 0 ? ids : idsOf(chart_ids);
}

/** The dashboard with those widgets of a preview that it names. Nothing when some are new to it. */
function buildPartialPreviewConfig(
  config: DashboardConfig,
  answer: unknown,
  meta: unknown,
): DashboardConfig | undefined {
  const preview = configIn(answer);
  const next = buildDashboardPropertyPatchConfig(config, preview, changedIdsOf(meta));
  const moved = Object.entries(recordOf(recordOf(meta).modified_layout_items));
  if (!next || moved.length === 0) return next;
  const own = recordOf(recordOf(preview.layout).items);
  return buildDashboardLayoutPatchConfig(next, Object.fromEntries(moved.map(([id, item]) => [id, own[id] ?? item])));
}

/** The dashboard that a preview means, as a whole or for single widgets. Nothing when it speaks of widgets that don't exist. */
export function buildPreviewConfig(
  config: DashboardConfig,
  answer: unknown,
  meta: unknown,
): DashboardConfig | undefined {
  if (changedIdsOf(meta).length === 0) return ensurePreviewDesignerConfig(answer, config);
  const partial = buildPartialPreviewConfig(config, answer, meta);
  if (partial) return partial;
  // With all widgets that there are, and new ones, it is a whole dashboard. Else the others would go.
  const shown = new Set(recordsIn(configIn(answer).charts).map(({ id }) => String(id)));
  const isWhole = config.charts.every(({ id }) => shown.has(id)) && changedIdsOf(meta).every((id) => shown.has(id));
  return isWhole ? ensurePreviewDesignerConfig(answer, config) : undefined;
}
