import type { DashboardConfig } from '../../../contracts/dashboard';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { deepCopy, mergeRecords } from '../../../kernel/records';
import { isLayoutContainerType } from '../../runtime/layout/rules';
import { settled } from './layers';

/** Widgets with other settings, or of another type. */

function withChart(config: DashboardConfig, chart: ChartOptionV2): DashboardConfig {
  const place = config.charts.findIndex(({ id }) => String(id) === String(chart.id));
  const before = config.charts[place];
  if (!before || JSON.stringify(before) === JSON.stringify(chart)) return config;
  return { ...config, charts: config.charts.with(place, chart) };
}

/** Lays settings over those of a widget: records are merged, lists and values replaced. */
export function patchWidget(config: DashboardConfig, chart: ChartOptionV2, patch: unknown): DashboardConfig {
  return withChart(config, { ...mergeRecords(chart, patch), id: chart.id });
}

/** Another widget in the place of one, under its id. */
export function replaceWidget(
  config: DashboardConfig,
  before: ChartOptionV2,
  chart: Partial<ChartOptionV2>,
): DashboardConfig {
  if (!chart.type || chart.type === before.type) return patchWidget(config, before, chart);
  const next = withChart(config, { version: 2, ...deepCopy(chart), id: before.id } as ChartOptionV2);
  const { items } = config.layout;
  const own = items[before.id] ?? {};
  if (!isLayoutContainerType(before.type) || isLayoutContainerType(chart.type)) return settled(next);
  // What stood in the container stays where it was seen.
  const free = Object.entries(items).map(([id, item]) => {
    if (String(item.parentId ?? '') !== String(before.id)) return [id, item];
    const { parentId: _parent, slotId: _slot, ...rest } = item;
    const { parentId, slotId } = own;
    const place = { x: (item.x ?? 0) + (own.x ?? 0), y: (item.y ?? 0) + (own.y ?? 0) };
    return [id, { ...rest, ...place, ...(parentId && { parentId, slotId }) }];
  });
  return settled({ ...next, layout: { ...next.layout, items: Object.fromEntries(free) } });
}
