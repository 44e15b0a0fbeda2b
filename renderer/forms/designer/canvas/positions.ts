/** Where a field goes that is dropped at a point. All rectangles are those of the screen. */
export interface Point {
  x: number;
  y: number;
}

export type Box = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>;

export interface Slot {
  /** The place of the field in its container. */
  index: number;
  box: Box;
}

/** On a field: before it, or behind it when the point lies past its middle. Columns stand side by side. */
export function indexOnField({ index, box }: Slot, point: Point, isColumn: boolean): number {
  const isPast = isColumn ? point.x > (box.left + box.right) / 2 : point.y > (box.top + box.bottom) / 2;
  return isPast ? index + 1 : index;
}

/** Between the fields of a container. */
export function getSlotInsertIndex(slots: readonly Slot[], point: Point | undefined): number {
  if (!point) return 0;
  const ordered = slots.filter(({ index }) => Number.isFinite(index)).toSorted((one, other) => one.index - other.index);
  for (const { index, box } of ordered) {
    if (point.y < box.top) return index;
    if (point.y > box.bottom || point.x > box.right) continue;
    return point.x < (box.left + box.right) / 2 ? index : index + 1;
  }
  return ordered.length;
}

/** Moving a field within its container closes the gap that it leaves, so all places behind it count one less. */
export const indexAfterMove = (from: number, to: number): number => (to > from ? to - 1 : to);
