/**
 * Finds where a dragged field would go. The canvas says it in the page: the inside of a container carries its path in
 * `data-container`, a field its place in `data-sort-index`. Of what lies under the pointer the innermost counts.
 */
import { type FieldPath, isWithin } from '../lookups';
import { getSlotInsertIndex, indexOnField, type Point, type Slot } from './positions';

export interface DropTarget {
  container: FieldPath;
  index: number;
  /** The inside of the container. */
  body: HTMLElement;
}

export const SLOT = 'sb-sortable-slot';
const BODY = '[data-container]';

const pathOf = (body: HTMLElement): FieldPath => JSON.parse(body.dataset.container ?? '[]');
const isTable = (body: HTMLElement) => body.dataset.table !== undefined;
const slotElements = (body: HTMLElement) =>
  [...body.children].filter((child): child is HTMLElement => child.classList.contains(SLOT));
const toSlot = (element: HTMLElement): Slot => ({
  index: Number(element.dataset.sortIndex),
  box: element.getBoundingClientRect(),
});

export interface PlacedField {
  path: FieldPath;
  index: number;
}

/** The field that a slot shows. */
export function fieldOfSlot(slot: HTMLElement): PlacedField {
  const body = slot.parentElement?.closest<HTMLElement>(BODY);
  return { path: [...(body ? pathOf(body) : []), slot.dataset.key ?? ''], index: Number(slot.dataset.sortIndex) };
}

/** `dragged` is the path of a field that is moved; it can't go into itself. */
export function dropTargetAt(point: Point, canvas: HTMLElement, dragged?: FieldPath): DropTarget | undefined {
  const under = document.elementFromPoint(point.x, point.y);
  const hit = under?.closest<HTMLElement>(`.${SLOT}, ${BODY}`) ?? (canvas.contains(under) ? rootOf(canvas) : null);
  if (!hit || !canvas.contains(hit)) return undefined;
  const isField = hit.classList.contains(SLOT);
  const body = isField ? hit.parentElement?.closest<HTMLElement>(BODY) : hit;
  if (!body) return undefined;
  const container = pathOf(body);
  if (dragged && isWithin(container, dragged)) return undefined;
  const index = isField
    ? indexOnField(toSlot(hit), point, isTable(body))
    : getSlotInsertIndex(slotElements(body).map(toSlot), point);
  return { container, index, body };
}

const rootOf = (canvas: HTMLElement) => canvas.querySelector<HTMLElement>(BODY);

/** All places that a field can go to, from top to bottom. */
export function allDropTargets(canvas: HTMLElement, dragged?: FieldPath): DropTarget[] {
  const targets: DropTarget[] = [];
  const collect = (body: HTMLElement) => {
    const container = pathOf(body);
    if (dragged && isWithin(container, dragged)) return;
    const slots = slotElements(body);
    for (const [index, slot] of slots.entries()) {
      targets.push({ container, index, body });
      const inside = slot.querySelector<HTMLElement>(BODY);
      if (inside) collect(inside);
    }
    targets.push({ container, index: slots.length, body });
  };
  const root = rootOf(canvas);
  if (root) collect(root);
  return targets;
}

export interface DropLine {
  left: number;
  top: number;
  width: number;
  height: number;
}

export const isSameLine = (one: DropLine | undefined, other: DropLine | undefined) =>
  one?.left === other?.left && one?.top === other?.top && one?.width === other?.width && one?.height === other?.height;

const THICKNESS = 3;

/** The line between two fields, or the inside of an empty container. */
export function dropLineOf({ body, index }: DropTarget): DropLine {
  const slots = slotElements(body);
  const [before, after] = [slots[index - 1], slots[index]].map((slot) => slot?.getBoundingClientRect());
  const next = after ?? before;
  if (!next) {
    const { left, top, width, height } = body.getBoundingClientRect();
    return { left, top, width, height };
  }
  const isSameRow = before && after && Math.abs(before.top - after.top) < 4;
  if (isTable(body) || isSameRow) {
    const left = (after ? after.left : next.right) - THICKNESS / 2;
    return { left, top: next.top, width: THICKNESS, height: next.height };
  }
  const top = (after ? after.top : next.bottom) - THICKNESS / 2;
  return { left: next.left, top, width: next.width, height: THICKNESS };
}
