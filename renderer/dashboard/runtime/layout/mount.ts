import type { DashboardLayout, LayoutItem } from '../../../contracts/dashboard';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { h } from '../../../widgets/base/h';
import type { StyleRecord } from '../../../widgets/base/styles';
import { transformOf } from '../../records/boxes';
import type { RuntimeWidget, RuntimeWidgets } from '../widget';
import { getDashboardGapOffsets, type Offset } from './gaps';
import { canSetLayoutParent, getLayoutDepth } from './rules';

/** What stands in a place: a widget, or the notice that there is no such type. */
export interface PlacedWidget extends Pick<RuntimeWidget, 'id' | 'targetEl' | 'resize' | 'destroy'> {
  readonly definitions: { type: string; width: string; height: string };
}

/** The place of a widget whose type does not exist. */
export const noticePlace = (id: string, type: string, element: HTMLElement): PlacedWidget => ({
  id,
  targetEl: h(element),
  definitions: { type, width: '', height: '' },
  resize() {},
  destroy: () => element.remove(),
});

/** What the layout needs of its dashboard. */
export interface LayoutHost {
  readonly charts: RuntimeWidgets;
  readonly v2Charts: readonly ChartOptionV2[];
  /** As it is stored. */
  readonly v2Layout: DashboardLayout;
  /** As it is shown: stretched where the page is fitted to its screen. */
  readonly shownItems: Readonly<Record<string, LayoutItem>>;
  /** Where the widgets outside all containers stand. */
  readonly canvasElement: HTMLElement;
  /** Between neighbours, in pixels. */
  readonly gap: number;
  placedWidget(id: string): PlacedWidget | undefined;
}

/** The types of all widgets, also of those that could not be made. */
export const typesOf = ({ charts, v2Charts }: Pick<LayoutHost, 'charts' | 'v2Charts'>): Record<string, string> => ({
  ...Object.fromEntries(v2Charts.map(({ id, type }) => [id, type])),
  ...Object.fromEntries(Object.entries(charts).map(([id, { definitions }]) => [id, definitions.type])),
});

/** Puts every widget where the layout says, containers before what they hold. It only writes, so the page is laid out once. */
export function applyLayout(host: LayoutHost): void {
  const { shownItems } = host;
  const items = host.v2Layout.items;
  const types = typesOf(host);
  // On a page that is pressed into a low screen gaps shrink with all else: kept, they would push rows out of line.
  const offsets = getDashboardGapOffsets(items, host.gap);
  const depths = new Map(Object.keys(items).map((id) => [id, getLayoutDepth(items, id)]));
  const ids = Object.keys(items).sort((a, b) => depths.get(a)! - depths.get(b)!);
  for (const id of ids) {
    const widget = host.placedWidget(id);
    if (!widget || !shownItems[id]) continue;
    const parent = parentOf(id, host, types);
    const slot = items[id]!.slotId || 'content';
    if (parent) placeInside(widget, shownItems[id], parent, parent.getContentElement?.(slot), offsets.get(id));
    else placeOnCanvas(widget, onCanvas(id, host), host.canvasElement, offsets.get(id));
  }
  const isOnCanvas = (parent: Element) => parent === host.canvasElement;
  keepOrder(
    host,
    host.v2Charts.map(({ id }) => id),
    isOnCanvas,
  );
  keepOrder(host, ids, (parent) => !isOnCanvas(parent));
}

/**
 * Of widgets with the same number the later one lies on top, also when one has come back or was in a container meanwhile.
 * From the last one on, so that only those move: a page in a frame would load again.
 */
function keepOrder(host: LayoutHost, ids: readonly string[], isMeant: (parent: Element) => boolean): void {
  const above = new Map<Element, Element>();
  for (const id of ids.toReversed()) {
    const element = host.placedWidget(id)?.targetEl.el;
    const parent = element?.parentElement;
    if (!parent || !isMeant(parent)) continue;
    const next = above.get(parent);
    const isBelow = !next || element.compareDocumentPosition(next) & Node.DOCUMENT_POSITION_FOLLOWING;
    if (!isBelow) next.before(element);
    above.set(parent, element);
  }
}

/**
 * The container of a widget. A link that leads nowhere or breaks the rules goes; one to a container that could not be
 * made stays for the day when it can.
 */
function parentOf(id: string, { charts, v2Layout: { items } }: LayoutHost, chartTypes: Record<string, string>) {
  const item = items[id]!;
  const { parentId } = item;
  if (parentId === undefined || parentId === null || parentId === '') return undefined;
  const parent = charts[parentId];
  const isUnmade = !parent && Object.hasOwn(chartTypes, parentId);
  if (isUnmade) return undefined;
  if (parent?.getContentElement && canSetLayoutParent({ items, chartTypes, chartId: id, parentId })) return parent;
  delete item.parentId;
  delete item.slotId;
  return undefined;
}

/** Where a widget stands on the canvas. What belongs to a container that could not be made stands in its place. */
function onCanvas(id: string, { shownItems }: LayoutHost): LayoutItem {
  const item = shownItems[id]!;
  const parent = item.parentId ? shownItems[item.parentId] : undefined;
  if (!parent) return item;
  return { ...item, x: (item.x ?? 0) + (parent.x ?? 0), y: (item.y ?? 0) + (parent.y ?? 0) };
}

const translateOf = (offset: Offset | undefined): string =>
  offset && (offset.x || offset.y) ? `${offset.x}px ${offset.y}px` : 'none';

function appendTo(target: HTMLElement, element: HTMLElement): void {
  if (element.parentElement !== target) target.append(element);
}

function placeInside(
  widget: PlacedWidget,
  item: LayoutItem,
  parent: RuntimeWidget,
  target: HTMLElement | null | undefined,
  offset: Offset | undefined,
): void {
  const { targetEl } = widget;
  // A container without such a place leaves the widget where it is.
  if (!target) return;
  appendTo(target, targetEl.el);
  const isFree = (parent.layoutConfig?.mode ?? 'free') === 'free';
  targetEl.css({ translate: isFree ? translateOf(offset) : 'none' });
  setBox(widget, item);
  parent.applyChildLayout?.(widget as RuntimeWidget, item);
}

/** A widget that stands where its box says, with nothing left of what a container may have set. */
export const freePlace: StyleRecord = {
  position: 'absolute',
  left: '0',
  top: '0',
  display: '',
  order: '',
  flex: '',
  gridColumn: '',
  gridRow: '',
  alignSelf: '',
  minWidth: '',
  minHeight: '',
  maxWidth: '',
  maxHeight: '',
  contain: '',
  marginTop: '',
  marginBottom: '',
};

function placeOnCanvas(widget: PlacedWidget, item: LayoutItem, canvas: HTMLElement, offset: Offset | undefined): void {
  const { targetEl } = widget;
  appendTo(canvas, targetEl.el);
  targetEl.el.dataset.layoutParentId = '';
  targetEl.css({ ...freePlace, translate: translateOf(offset) });
  setBox(widget, item);
}

/** Writes the place of a widget to it. The widget draws itself anew when its size has changed. */
export function setBox({ targetEl, definitions }: PlacedWidget, item: LayoutItem): void {
  for (const side of ['width', 'height'] as const) {
    const size = item[side];
    if (size === undefined || size === null || !Number.isFinite(Number(size))) continue;
    definitions[side] = `${size}px`;
    targetEl.css(side, `${size}px`);
  }
  const { transformOrigin = '', zIndex } = item;
  targetEl.css({ transform: transformOf(item), transformOrigin, zIndex: String(zIndex ?? 1) });
}
