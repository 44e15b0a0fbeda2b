/*
 * Carries fields and chips through the browser's drag data and works out where a drop lands. The
 * writers run when a drag starts and the readers on the drop, since browsers hide the data while
 * something is only held over a target. Fields and chips have types of their own, so a reader can
 * tell them apart.
 */
import type { DragEvent } from 'react';
import { isRecord, recordsIn } from '../../../../kernel/records';
import type { ShelfKey } from '../../query/aggregations';
import type { AnyField } from '../../query/fields';
import type { Placement, ShelfPlace } from './shelves/rules';

/** Fields of the data panel, and chips that stand on a shelf. */
export const FIELD_DRAG_DATA_TYPE = 'application/x-adhoc-fields';
export const SHELF_DRAG_DATA_TYPE = 'application/x-adhoc-chip';

export function writeDraggedFields({ dataTransfer }: DragEvent, fields: readonly AnyField[], names: string): void {
  // One field is written as an object, several as a list; readDraggedFields takes both.
  const text = JSON.stringify(fields.length === 1 ? fields[0] : fields);
  dataTransfer.setData(FIELD_DRAG_DATA_TYPE, text);
  dataTransfer.setData('application/json', text);
  dataTransfer.setData('text/plain', names);
  // A target must set a matching dropEffect, or the browser refuses the drop.
  dataTransfer.effectAllowed = 'copy';
}

export function writeDraggedChip({ dataTransfer }: DragEvent, place: ShelfPlace, name: string): void {
  dataTransfer.setData(SHELF_DRAG_DATA_TYPE, JSON.stringify(place));
  dataTransfer.setData('text/plain', name);
  dataTransfer.effectAllowed = 'move';
}

const read = (event: DragEvent, type: string): unknown => {
  try {
    // A type that wasn't written gives empty text, which is read as null; broken JSON ends in null
    // too.
    return JSON.parse(event.dataTransfer?.getData(type) || 'null');
  } catch {
    return null;
  }
};

/** The dropped fields; none where something else was dropped. */
export function readDraggedFields(event: DragEvent): AnyField[] {
  const dragged = read(event, FIELD_DRAG_DATA_TYPE) ?? read(event, 'application/json');
  return (isRecord(dragged) ? [dragged] : recordsIn(dragged)) as AnyField[];
}

const SHELVES: readonly string[] = ['rows', 'columns', 'measures', 'filters'] satisfies ShelfKey[];

/** Where a dropped chip stood. */
export function readDraggedChip(event: DragEvent): ShelfPlace | undefined {
  const place = read(event, SHELF_DRAG_DATA_TYPE);
  // An index such as "1" or 1.5 is turned down, as is an unknown shelf.
  if (!isRecord(place) || !SHELVES.includes(String(place.queryKey)) || !Number.isInteger(place.index)) return undefined;
  return place as unknown as ShelfPlace;
}

/** On which side of an element the pointer is, and whether it is well inside. */
export function placeIn({ clientX, currentTarget }: DragEvent): { placement: Placement; isInside: boolean } {
  const { left, width } = currentTarget.getBoundingClientRect();
  // With left 100 and width 200, a pointer at 180 gives 0.4: before, and inside. At 140 it gives
  // 0.2: before, but not inside.
  const share = (clientX - left) / width;
  return { placement: share < 0.5 ? 'before' : 'after', isInside: share > 0.25 && share < 0.75 };
}
