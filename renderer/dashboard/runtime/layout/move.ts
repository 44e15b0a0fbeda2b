import type { Id } from '../../../contracts/widget';
import { scaleOf } from '../../../widgets/base/scale';
import { angleWithin, turned, wholeAngle } from './angles';
import { getDashboardGapOffsets } from './gaps';
import { applyLayout, type LayoutHost, typesOf } from './mount';
import { canSetLayoutParent, getLayoutDepth } from './rules';

/** Moves widgets between the canvas and its containers, as people drag them in a designer. */

const contentOf = ({ charts }: LayoutHost, id: string): HTMLElement | null =>
  charts[id]?.getContentElement?.('content') ?? null;

/** The container that would take the widget at a point of the screen: the innermost one, and of those the smallest. */
export function containerAtPoint(host: LayoutHost, id: Id, x: number, y: number): string | null {
  if (!Number.isFinite(x) || !Number.isFinite(y)) return null;
  const { items } = host.v2Layout;
  const chartTypes = typesOf(host);
  const candidates = Object.keys(host.charts).flatMap((parentId) => {
    if (!canSetLayoutParent({ items, chartTypes, chartId: id, parentId })) return [];
    const box = contentOf(host, parentId)?.getBoundingClientRect();
    if (!box || x < box.left || x > box.right || y < box.top || y > box.bottom) return [];
    return [{ parentId, depth: getLayoutDepth(items, parentId), area: box.width * box.height }];
  });
  candidates.sort((a, b) => b.depth - a.depth || a.area - b.area);
  return candidates[0]?.parentId ?? null;
}

/** Moves a widget into a container or back to the canvas. It keeps its place on the screen. */
export function setParent(host: LayoutHost, id: Id, parentId: Id | null, slotId = 'content'): boolean {
  const { charts, v2Layout } = host;
  const widget = charts[id];
  const parent = parentId === null ? undefined : charts[parentId];
  if (!widget || !canSetLayoutParent({ items: v2Layout.items, chartTypes: typesOf(host), chartId: id, parentId })) {
    return false;
  }
  const slot = (slotId === 'content' && parent?.getActiveSlotId?.()) || slotId;
  const target = parentId === null ? host.canvasElement : (parent?.getContentElement?.(slot) ?? null);
  if (!target) return false;
  const { canvasElement } = host;
  const from = widget.targetEl.el.parentElement ?? canvasElement;
  const angle = angleWithin(target, canvasElement);
  const turn = angleWithin(from, canvasElement) - angle;
  // The box around something turned doesn't tell its scale.
  const [own, scale] = [from, target].map((element) => scaleOf(angle || turn ? canvasElement : element));
  const place = placeWithin(target, widget.targetEl.el, { angle, own: own!, scale: scale! });
  const gap = getDashboardGapOffsets(v2Layout.items, host.gap).get(String(id)) ?? { x: 0, y: 0 };
  const { parentId: _parent, slotId: _slot, ...item } = v2Layout.items[id] ?? {};
  if (turn) item.rotate = wholeAngle((Number(item.rotate) || 0) + turn);
  v2Layout.items[id] = {
    ...item,
    ...place,
    x: Math.round(place.x - gap.x),
    y: Math.round(place.y - gap.y),
    ...(parentId !== null && { parentId, slotId: slot }),
  };
  applyLayout(host);
  widget.resize();
  return true;
}

/** Where an element stands in another one, both perhaps scaled, the other perhaps turned: in the other's own pixels. */
function placeWithin(
  target: HTMLElement,
  element: HTMLElement,
  { angle, own, scale }: { angle: number; own: number; scale: number },
) {
  const [box, frame] = [element.getBoundingClientRect(), target.getBoundingClientRect()];
  const width = Math.round((element.offsetWidth * own) / scale);
  const height = Math.round((element.offsetHeight * own) / scale);
  // The middles stay where they are also when something is turned.
  const way = {
    x: (box.left + box.width / 2 - frame.left - frame.width / 2) / scale,
    y: (box.top + box.height / 2 - frame.top - frame.height / 2) / scale,
  };
  const { x, y } = turned(way, -angle);
  return {
    x: x + target.offsetWidth / 2 - target.clientLeft + target.scrollLeft - width / 2,
    y: y + target.offsetHeight / 2 - target.clientTop + target.scrollTop - height / 2,
    width,
    height,
  };
}

/** Drops a widget at a point: into another container, or at another place among its neighbours. */
export function dropAtPoint(host: LayoutHost, id: Id, x: number, y: number): boolean {
  const current = host.v2Layout.items[id]?.parentId ?? null;
  const next = containerAtPoint(host, id, x, y);
  if (String(current) !== String(next)) {
    return setParent(host, id, next, (next && host.charts[next]?.getActiveSlotId?.()) || 'content');
  }
  const { mode = 'free', direction } = (next && host.charts[next]?.layoutConfig) || {};
  if (next === null || mode === 'free') return false;
  reorder(host, String(id), next, mode === 'grid' || direction === 'column', { x, y });
  return true;
}

function reorder(host: LayoutHost, id: string, parentId: string, isVertical: boolean, point: { x: number; y: number }) {
  const { items } = host.v2Layout;
  const siblings = Object.keys(items)
    .filter((own) => own !== id && String(items[own]?.parentId) === parentId && host.charts[own])
    .map((own) => ({ id: own, box: host.charts[own]!.targetEl.box() }))
    .sort(({ box: a }, { box: b }) =>
      isVertical ? a.top - b.top || a.left - b.left : a.left - b.left || a.top - b.top,
    );
  const isBeyond = ({ box }: (typeof siblings)[number]) =>
    isVertical ? box.top + box.height / 2 > point.y : box.left + box.width / 2 > point.x;
  const place = siblings.findIndex(isBeyond);
  const order = siblings.map((sibling) => sibling.id).toSpliced(place < 0 ? siblings.length : place, 0, id);
  order.forEach((own, position) => {
    items[own]!.order = position;
  });
  applyLayout(host);
}

/** Moves all that stands directly in a container to where the container stands. Answers how many there were. */
export function ungroup(host: LayoutHost, id: Id): number {
  const { items } = host.v2Layout;
  const { parentId = null, slotId } = items[id] ?? {};
  const children = Object.keys(items).filter((own) => String(items[own]?.parentId) === String(id));
  const slot = (parentId !== null && host.charts[parentId]?.getActiveSlotId?.()) || slotId || 'content';
  for (const child of children) setParent(host, child, parentId, slot);
  applyLayout(host);
  return children.length;
}
