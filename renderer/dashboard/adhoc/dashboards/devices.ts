/*
 * Brings one device's dashboard in line after the other was edited. followDevice takes everything
 * shared from the edited record and page, places and layers from the other. Places without a
 * widget are then dropped, widgets without a place are added at the bottom, and containers grow
 * around their new contents. Groups come last, because they can only be made from widgets that
 * have a place. Each step returns the record that it was given where it has nothing to do.
 */
import type { ControlLayerNode, DashboardConfig, LayoutItem } from '../../../contracts/dashboard';
import type { ChartOptionV2 } from '../../../contracts/widget';
import type { DeviceMode } from '../../../contracts/workspace';
import { recordOf } from '../../../kernel/records';
import { groupLayers, ungroupLayers } from '../../canvas/edits/group';
import { isGroup, layersOf, settled } from '../../canvas/edits/layers';
import { boxOf } from '../../canvas/edits/place';
import { MAX_LAYERS } from '../../layers/layerTree';
import { walkLayers } from '../../layers/nodes';
import { normalizeBiTabConfig } from '../../runtime/containers/tabs/config';
import { isTabContainerType } from '../../runtime/layout/rules';
import type { Size } from '../chart/asDashboard';
import { isFilterWidget } from '../filters/targets';
import { controlSize } from '../filters/types';
import { gatherGroups, groupsOf, insetOf, PHONE, phoneHeight } from './phone';
import { bottomOf, fitSize, itemsOnPage, makeRoom, marginOf } from './placement';

/*
 * A dashboard has a layout for large screens and one for phones. Page, places and layers are each device's own; widgets,
 * relations, theme and everything else are those of the dashboard.
 */

export const CHART_SIZE: Size = { width: 888, height: 420 };
export const LABEL_SIZE: Size = { width: 320, height: 64 };

/** What a widget from the phone's page begins with on a large one. */
const largeSize = (chart: ChartOptionV2): Size =>
  isFilterWidget(chart) ? controlSize(chart.type) : chart.type === 'Label' ? LABEL_SIZE : CHART_SIZE;

/** The tab that exists: one that was deleted on the other device has left its widgets to another. */
function slotOf(
  item: LayoutItem,
  theirs: LayoutItem | undefined,
  parent: ChartOptionV2 | undefined,
): string | undefined {
  // Outside of tabs a slot has nothing to be checked against, so it stays as it is.
  if (!parent || !isTabContainerType(parent.type)) return item.slotId;
  const { items, defaultActiveId } = normalizeBiTabConfig(recordOf(parent.chartConfig).biTabConfig);
  const isThere = (slot: string | undefined) => items.some(({ id }) => id === slot);
  if (isThere(item.slotId)) return item.slotId;
  // The edited device knows where the widget went, but its slot counts only if it has the widget
  // in the same container. Otherwise the widget goes to the tab that is open by default.
  return String(theirs?.parentId) === String(item.parentId) && isThere(theirs?.slotId)
    ? theirs!.slotId
    : defaultActiveId;
}

/** The other device's layout with the widgets of the one that was edited. The same record while both have the same. */
export function followDevice(edited: DashboardConfig, other: DashboardConfig, otherMode: DeviceMode): DashboardConfig {
  const { canvas, layout, controlLayer } = other;
  const shared = { ...edited, canvas, layout, controlLayer };
  // Keys of both records are compared, so a setting that the edited one no longer has also counts
  // as a change.
  const keys = new Set([...Object.keys(shared), ...Object.keys(other)]) as Set<keyof DashboardConfig>;
  // Compared by identity: an equal copy of the charts goes through withWidgets, too.
  const isSame = [...keys].every((key) => shared[key] === other[key]);
  const regrouped = isSame ? other : withWidgets(edited, shared, otherMode);
  return withGroupsOf(edited, regrouped, otherMode);
}

function withWidgets(edited: DashboardConfig, shared: DashboardConfig, mode: DeviceMode): DashboardConfig {
  const { items } = shared.layout;
  const charts = new Map(shared.charts.map((chart) => [String(chart.id), chart]));
  const theirs = edited.layout.items;
  const kept = Object.entries(items).flatMap(([id, item]): [string, LayoutItem][] => {
    // The widget was deleted on the edited device.
    if (!charts.has(id)) return [];
    if (!item.parentId) return [[id, item]];
    const parent = charts.get(String(item.parentId));
    // Its container is gone: it comes anew, like those that are new.
    if (!parent) return [];
    const slotId = slotOf(item, theirs[id], parent);
    return [[id, slotId === item.slotId ? item : { ...item, slotId }]];
  });
  // Unchanged items were passed on as the same objects, so identity is enough to see that nothing
  // was moved or dropped.
  const isAsBefore = kept.length === Object.keys(items).length && kept.every(([id, item]) => items[id] === item);
  // Besides new widgets these are the ones dropped above because their container is gone.
  const added = shared.charts.filter(({ id }) => !kept.some(([own]) => own === String(id)));
  if (isAsBefore && added.length === 0) return shared;
  let next: DashboardConfig = { ...shared, layout: { ...shared.layout, items: Object.fromEntries(kept) } };
  const waiting = new Map(added.map((chart) => [String(chart.id), chart]));
  const add = (chart: ChartOptionV2) => {
    // Deleting first makes each widget come once, also when it was already added as somebody's
    // container, and ends the recursion if containers name each other.
    if (!waiting.delete(String(chart.id))) return;
    // Copies of a container and its contents may come in any order.
    const container = waiting.get(String(theirs[chart.id]?.parentId));
    // The container needs its place first; withNew would otherwise put the widget on the page.
    if (container) add(container);
    next = withNew(next, chart, theirs[chart.id], mode);
  };
  added.forEach(add);
  return settled(next);
}

/** Below all others, on the page or in the container in which it was placed. */
function withNew(
  config: DashboardConfig,
  chart: ChartOptionV2,
  theirs: LayoutItem | undefined,
  mode: DeviceMode,
): DashboardConfig {
  const { items } = config.layout;
  // A container counts only if it already has a place in this layout.
  const parent = config.charts.find(({ id }) => String(id) === String(theirs?.parentId) && items[String(id)]);
  const container = parent && { ...boxOf(items[parent.id]), inset: insetOf(parent) };
  // Only the same tab matters in a container, since widgets of other tabs aren't shown together
  // with this one.
  const siblings = container
    ? Object.values(items).filter(
        ({ parentId, slotId }) => String(parentId) === String(theirs!.parentId) && slotId === theirs!.slotId,
      )
    : itemsOnPage(config);
  const margin = container ? 0 : marginOf(config);
  const gap = mode === 'mobile' ? PHONE.gap : marginOf(config);
  // On a phone a second widget in a tab whose first ends at 180 begins at 180 + 12 = 192. The
  // first one begins at 0 in a container and at the margin on a page.
  const y = siblings.length > 0 ? bottomOf(siblings) + (container ? PHONE.gap : gap) : margin;
  // The frame of a container can be wider than the container itself, hence at least 1.
  const column = container ? Math.max(1, container.width - container.inset.width) : PHONE.width - 2 * PHONE.margin;
  const wanted = mode === 'mobile' ? { width: column, height: phoneHeight(chart, theirs, column) } : largeSize(chart);
  // In a container only the width is limited, because the container grows to the height. On the
  // page fitSize decides.
  const size = container ? { width: Math.min(wanted.width, column), height: wanted.height } : fitSize(config, wanted);
  const links = container && { parentId: theirs!.parentId, slotId: theirs!.slotId };
  // The highest zIndex puts the newcomer above all that is there.
  const item: LayoutItem = { x: margin, y, ...size, zIndex: Number.MAX_SAFE_INTEGER, ...links };
  const next = { ...config, layout: { ...config.layout, items: { ...items, [chart.id]: item } } };
  return parent ? growContainer(next, parent, y + size.height) : makeRoom(next, String(chart.id));
}

/** A container shows all that it has, and what stands below it gives way. */
function growContainer(config: DashboardConfig, container: ChartOptionV2, needed: number): DashboardConfig {
  const { items } = config.layout;
  const id = String(container.id);
  const item = items[id]!;
  const { y, height } = boxOf(item);
  // Contents down to 372 in a frame of 66 need 438; a container 400 high lacks 38. Zero or less
  // means that there is room, and nothing moves.
  const more = needed + insetOf(container).height - height;
  if (more <= 0) return config;
  const next = Object.fromEntries(
    Object.entries(items).map(([own, place]): [string, LayoutItem] => {
      if (own === id) return [own, { ...place, height: height + more }];
      // Only what has the same parent and begins at or below the old bottom moves down. What
      // stands beside the container stays.
      const isBelow = String(place.parentId ?? '') === String(item.parentId ?? '') && boxOf(place).y >= y + height;
      return [own, isBelow ? { ...place, y: boxOf(place).y + more } : place];
    }),
  );
  const grown = { ...config, layout: { ...config.layout, items: next } };
  const outer = item.parentId && config.charts.find((chart) => String(chart.id) === String(item.parentId));
  // The outer container has to hold the new bottom of this one, so the same is done one level up,
  // until one has room or the page is reached.
  if (outer) return growContainer(grown, outer, y + height + more);
  // The page grows with its contents but never shrinks here.
  const canvasHeight = Math.max(Number(config.canvas.height) || 0, bottomOf(itemsOnPage(grown)) + marginOf(config));
  return { ...grown, canvas: { ...grown.canvas, height: canvasHeight } };
}

/** Groups are made once for both devices. */
function withGroupsOf(edited: DashboardConfig, other: DashboardConfig, mode: DeviceMode): DashboardConfig {
  // Sorted within and among the groups, so order doesn't count: b, a and d, c give the same key as
  // c, d and a, b.
  const keyOf = (config: DashboardConfig) =>
    groupsOf(config)
      .map((ids) => ids.toSorted().join())
      .toSorted()
      .join(';');
  if (keyOf(edited) === keyOf(other)) return other;
  let next = other;
  // Once the groups differ, all of the other device are dissolved and made again from the edited
  // one, instead of finding out which changed.
  for (const { id } of groupNodes(other)) next = ungroupLayers(next, id).next;
  for (const node of groupNodes(edited)) {
    // Members can be groups themselves and are named by id, so inner groups have to exist before
    // the outer ones.
    const members = (node.children ?? []).map(({ id }) => String(id));
    // Where no group can be made of the members, the layout goes on without it.
    next = groupLayers(next, members, String(node.id)) ?? next;
  }
  // A phone also moves the members of a group together in its column.
  return mode === 'mobile' ? gatherGroups(next) : next;
}

/** Those within others first. */
function groupNodes(config: DashboardConfig): ControlLayerNode[] {
  const charts = new Map(config.charts.map(({ id }) => [String(id), true]));
  // Ordered by depth, deepest first, on which both dissolving and making the groups rely.
  return Array.from(walkLayers(layersOf(config), MAX_LAYERS))
    .filter(({ node }) => isGroup(node, charts))
    .toSorted((one, other) => other.depth - one.depth)
    .map(({ node }) => node);
}
