import { BI_TAB_CONTAINER_TYPE, type DashboardConfig, type LayoutItem } from '../../../contracts/dashboard';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { isGiven, recordOf } from '../../../kernel/records';
import { isGroup, layersOf, settled } from '../../canvas/edits/layers';
import { boxOf } from '../../canvas/edits/place';
import { MAX_LAYERS } from '../../layers/layerTree';
import { walkLayers } from '../../layers/nodes';
import { normalizeBiTabConfig } from '../../runtime/containers/tabs/config';
import { isLayoutContainerType } from '../../runtime/layout/rules';
import type { Size } from '../chart/asDashboard';
import { controlSize, FILTER_TYPES } from '../filters/types';

/** A dashboard on a phone: one column, in which everything is as wide as the screen. */

export const PHONE = { width: 375, margin: 16, gap: 12, height: 667 } as const;
const COLUMN = PHONE.width - 2 * PHONE.margin;

const LOW = 72;
const LEAST = 180;
/** What is no chart. Selectors offer a whole list. */
function ownHeight(type: string): number | undefined {
  if (['SearchButton', 'ResetButton', 'Label'].includes(type)) return LOW;
  const isControl = Object.hasOwn(FILTER_TYPES, type) && !type.endsWith('Selector');
  return isControl ? Math.max(LOW, controlSize(type).height) : undefined;
}

/** How high a widget is in a column: a line of text, or with the proportions that it has on the page. */
export function phoneHeight(
  { type }: Pick<ChartOptionV2, 'type'>,
  item: LayoutItem | undefined,
  column = COLUMN,
): number {
  const own = ownHeight(type);
  if (own !== undefined) return own;
  const [width, height] = [Number(item?.width) || 720, Number(item?.height) || 420];
  return Math.max(LEAST, Math.round((height * column) / width));
}

/** A new widget on a phone's page, which is as wide as its column. */
export const phoneSize = (chart: Pick<ChartOptionV2, 'type'>, wanted: Size): Size => ({
  width: COLUMN,
  height: phoneHeight(chart, wanted),
});

type Items = Readonly<Record<string, LayoutItem>>;

/** As people read: from above, and from the left. */
export function inReadingOrder(items: Items, ids: readonly string[]): string[] {
  const place = (id: string) => boxOf(items[id]);
  return ids.toSorted((one, other) => place(one).y - place(other).y || place(one).x - place(other).x);
}

/** The widgets of each group that an author has made, in reading order. What belongs to a group within one belongs to both. */
export function groupsOf(config: DashboardConfig): string[][] {
  const charts = new Map(config.charts.map((chart) => [String(chart.id), chart]));
  const groups = new Map<unknown, string[]>();
  for (const place of walkLayers(layersOf(config), MAX_LAYERS)) {
    const id = String(place.node.id);
    if (!charts.has(id)) continue;
    let outermost: unknown;
    for (let above = place.parent; above; above = above.parent) {
      if (isGroup(above.node, charts)) outermost = above.node;
    }
    if (outermost) groups.set(outermost, [...(groups.get(outermost) ?? []), id]);
  }
  return [...groups.values()].filter(({ length }) => length > 1).map((ids) => inReadingOrder(config.layout.items, ids));
}

/** The same widgets with those of a group behind each other, where the first of them stands. */
export function withGroups(ids: readonly string[], groups: readonly (readonly string[])[]): string[][] {
  const groupOf = new Map(groups.flatMap((group) => group.map((id) => [id, group] as const)));
  const units = new Map<unknown, string[]>();
  for (const id of ids) {
    const unit = groupOf.get(id) ?? id;
    units.set(unit, [...(units.get(unit) ?? []), id]);
  }
  return [...units.values()];
}

function groupBy(ids: Iterable<string>, keyOf: (id: string) => string): Map<string, string[]> {
  const lists = new Map<string, string[]>();
  for (const id of ids) lists.set(keyOf(id), [...(lists.get(keyOf(id)) ?? []), id]);
  return lists;
}

interface Column {
  width: number;
  /** Above the first widget, and at its side. */
  margin: number;
}

/** Writes widgets under each other into `items`. Answers how low the last one ends. */
function stack(
  units: readonly (readonly string[])[],
  { width, margin }: Column,
  items: Record<string, LayoutItem>,
  heightOf: (id: string) => number,
): number {
  let top = margin;
  for (const unit of units) {
    for (const id of unit) {
      const { rotate: _, transformOrigin: _origin, ...item } = items[id] ?? {};
      const height = heightOf(id);
      items[id] = { ...item, x: margin, y: top, width, height };
      top += height;
    }
    top += PHONE.gap;
  }
  return units.length > 0 ? top - PHONE.gap : top;
}

/** Of a title above the contents of a container. */
const TITLE = 36;

/** What frame, title and tabs of a container leave for its contents. */
export function insetOf({ type, container, chartConfig, appearance }: ChartOptionV2): {
  width: number;
  height: number;
} {
  const { padding, contentPadding, border } = recordOf(appearance?.component);
  const pixels = (size: unknown, usual: number) => (isGiven(size) ? Number.parseFloat(String(size)) || 0 : usual);
  const frame = 2 * (pixels(contentPadding ?? padding, 12) + pixels(recordOf(border).width, 1));
  const height = frame + (container?.title?.show ? pixels(container.title.titleHeight, TITLE) : 0);
  if (type !== BI_TAB_CONTAINER_TYPE) return { width: frame, height };
  const { position, sideWidth, height: tabs } = normalizeBiTabConfig(recordOf(chartConfig).biTabConfig).appearance;
  const isBeside = position === 'left' || position === 'right';
  return isBeside ? { width: frame + sideWidth, height } : { width: frame, height: height + tabs };
}

/** The places of all widgets of a page in one column, and how high that is. What a container holds is stacked in it. */
export function createPhoneLayout(config: DashboardConfig): { items: Record<string, LayoutItem>; height: number } {
  const before = config.layout.items;
  const charts = new Map(config.charts.map((chart) => [String(chart.id), chart]));
  const groups = groupsOf(config);
  const items: Record<string, LayoutItem> = Object.fromEntries([...charts.keys()].map((id) => [id, { ...before[id] }]));
  const parentOf = (id: string) => {
    const parent = String(before[id]?.parentId ?? '');
    return isLayoutContainerType(charts.get(parent)?.type) && parent !== id ? parent : '';
  };
  const inside = groupBy(charts.keys(), parentOf);

  const open = new Set<string>();
  const unitsOf = (ids: readonly string[]) => withGroups(inReadingOrder(before, ids), groups);
  const heightIn =
    (width: number) =>
    (id: string): number => {
      const chart = charts.get(id)!;
      const own = inside.get(id) ?? [];
      // A container that contains itself.
      if (own.length === 0 || open.has(id)) return phoneHeight(chart, before[id], width);
      open.add(id);
      const inset = insetOf(chart);
      const slots = groupBy(own, (child) => String(before[child]?.slotId ?? ''));
      const column = { width: width - inset.width, margin: 0 };
      const heights = Array.from(slots.values(), (ids) => stack(unitsOf(ids), column, items, heightIn(column.width)));
      open.delete(id);
      return Math.max(LEAST, ...heights.map((height) => height + inset.height));
    };
  const end = stack(unitsOf(inside.get('') ?? []), { width: COLUMN, margin: PHONE.margin }, items, heightIn(COLUMN));
  return { items, height: Math.max(PHONE.height, end + PHONE.margin) };
}

/** The same dashboard for phones. */
export function createPhoneConfig(config: DashboardConfig): DashboardConfig {
  const { items, height } = createPhoneLayout(config);
  const { guides: _, ...canvas } = config.canvas;
  return settled({
    ...config,
    canvas: {
      ...canvas,
      ...{ width: PHONE.width, previewWidth: PHONE.width, height, singleHeight: PHONE.height },
      scaling: 'adaptScreen',
    },
    layout: { ...config.layout, mode: 'free', items },
  });
}

/** Brings the groups of a phone's page together again, each where its topmost widget stands. */
export function gatherGroups(config: DashboardConfig): DashboardConfig {
  const groups = groupsOf(config);
  if (groups.length === 0) return config;
  const items = { ...config.layout.items };
  const onPage = config.charts.map(({ id }) => String(id)).filter((id) => items[id] && !items[id]!.parentId);
  let top: number = PHONE.margin;
  for (const unit of withGroups(inReadingOrder(items, onPage), groups)) {
    for (const id of unit) {
      if (items[id]!.y !== top) items[id] = { ...items[id], y: top };
      top += boxOf(items[id]).height;
    }
    top += PHONE.gap;
  }
  const needed = top - PHONE.gap + PHONE.margin;
  const height = Math.max(Number(config.canvas.height) || 0, needed);
  return { ...config, canvas: { ...config.canvas, height }, layout: { ...config.layout, items } };
}
