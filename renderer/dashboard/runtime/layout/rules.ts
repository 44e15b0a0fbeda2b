import { BI_TAB_CONTAINER_TYPE, type LayoutItem, MAX_LAYOUT_DEPTH } from '../../../contracts/dashboard';
import type { Id } from '../../../contracts/widget';
import { listOf } from '../../../kernel/records';

/** Which widget may stand in which container. */

type Items = Readonly<Record<string, LayoutItem>>;

export const OLD_TABS = 'Tabs';
const TAB_CONTAINERS = [OLD_TABS, BI_TAB_CONTAINER_TYPE];
const LAYOUT_CONTAINERS = ['PanelContainer', 'FlexContainer', 'LayoutGrid', ...TAB_CONTAINERS];

export const isTabContainerType = (type: string | undefined): boolean => TAB_CONTAINERS.includes(type ?? '');
export const isLayoutContainerType = (type: string | undefined): boolean => LAYOUT_CONTAINERS.includes(type ?? '');

/** The containers around a widget, the next one first. Ends where a chain runs into itself, and says so. */
function ancestorsOf(items: Items, id: Id): { ids: string[]; isEndless: boolean } {
  const ids: string[] = [];
  let current = String(id);
  for (;;) {
    const parent = items[current]?.parentId;
    if (parent === undefined || parent === null || parent === '') return { ids, isEndless: false };
    current = String(parent);
    if (ids.includes(current) || current === String(id)) return { ids, isEndless: true };
    ids.push(current);
  }
}

/** In how many containers a widget stands; infinite when they contain themselves. */
export function getLayoutDepth(items: Items, id: Id): number {
  const { ids, isEndless } = ancestorsOf(items, id);
  return isEndless ? Number.POSITIVE_INFINITY : ids.length;
}

export const isLayoutDescendant = (items: Items, id: Id, ancestor: Id): boolean =>
  ancestorsOf(items, id).ids.includes(String(ancestor));

interface Move {
  items: Items;
  /** From the id of a widget to its type. */
  chartTypes: Readonly<Record<string, string>>;
  chartId: Id | null | undefined;
  parentId: Id | null | undefined;
  maxDepth?: number;
}

/** The canvas takes any widget. */
export function canSetLayoutParent({ items, chartTypes, chartId, parentId, maxDepth = MAX_LAYOUT_DEPTH }: Move) {
  if (!parentId) return true;
  if (!chartId || String(chartId) === String(parentId)) return false;
  const parentType = chartTypes[parentId];
  if (!isLayoutContainerType(parentType)) return false;
  if (isTabContainerType(parentType) && isTabContainerType(chartTypes[chartId])) return false;
  if (isLayoutDescendant(items, parentId, chartId)) return false;
  return getLayoutDepth(items, parentId) + 1 <= maxDepth;
}

/** All widgets in a container, at any depth: each behind those that it contains. */
export function getLayoutDescendantIds(items: Items, id: Id): string[] {
  const found = Object.keys(items).filter((own) => own !== String(id) && isLayoutDescendant(items, own, id));
  return found.sort((a, b) => getLayoutDepth(items, b) - getLayoutDepth(items, a));
}

/** The tabs that have to be open for these widgets to show, each once and the outer ones first. */
export function getLayoutSlotAncestors(items: Items, ids: Id | readonly Id[]): { parentId: string; slotId: string }[] {
  const slots = new Map<string, { parentId: string; slotId: string }>();
  for (const id of listOf(ids)) {
    const chain = [String(id), ...ancestorsOf(items, id).ids];
    for (const own of chain.toReversed()) {
      const { parentId, slotId } = items[own] ?? {};
      const slot = { parentId: String(parentId ?? ''), slotId: String(slotId ?? '') };
      const key = `${slot.parentId}:${slot.slotId}`;
      if (slot.parentId && slot.slotId && slot.slotId !== 'content' && !slots.has(key)) slots.set(key, slot);
    }
  }
  return [...slots.values()];
}
