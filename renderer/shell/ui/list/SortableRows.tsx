/*
 * Lets the user reorder rows by dragging their handles, and reports the new order without storing
 * it. Rows are known to the drag library by their keys; positions are looked up in `keys`, which
 * is built anew with each render in the order of `rows`. When a drag ends, the owner gets a
 * reordered copy and must pass it back as `rows`, or the old order returns. Each step of a drag is
 * also announced in words.
 */
import { HolderOutlined } from '@ant-design/icons';
import {
  type Announcements,
  closestCenter,
  DndContext,
  KeyboardSensor,
  PointerSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import {
  arrayMove,
  SortableContext,
  sortableKeyboardCoordinates,
  useSortable,
  verticalListSortingStrategy,
} from '@dnd-kit/sortable';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import './sortableRows.css';

interface SortableRowsProps<Row> {
  rows: readonly Row[];
  /**
   * Must be unique and stay with its row: positions are found by the first match, and React uses
   * it as the key.
   */
  keyOf(row: Row): string;
  /** The row's name for those who hear it. */
  nameOf(row: Row): string;
  onChange(rows: Row[]): void;
  children(row: Row, place: number): ReactNode;
}

/** A list whose rows are put in order by their handles, with the mouse or the keyboard. */
export function SortableRows<Row>({ rows, keyOf, nameOf, onChange, children }: SortableRowsProps<Row>) {
  const { t } = useTranslation('components/sortable');
  // The pointer has to move 4 pixels before a drag begins, so a plain click on a handle moves
  // nothing.
  const sensors = useSensors(
    useSensor(PointerSensor, { activationConstraint: { distance: 4 } }),
    useSensor(KeyboardSensor, { coordinateGetter: sortableKeyboardCoordinates }),
  );
  const keys = rows.map(keyOf);
  // Makes the announcement for one step. Places are counted from 1: with keys a, b, c, dragging a
  // over c says place 3. Without a target, the row's own place is told.
  const tell =
    (text: 'start' | 'over' | 'end' | 'cancel'): NonNullable<Announcements['onDragOver']> =>
    ({ active, over }) => {
      const row = rows[keys.indexOf(String(active.id))];
      return t(text, { name: row && nameOf(row), place: keys.indexOf(String((over ?? active).id)) + 1 });
    };
  return (
    <DndContext
      sensors={sensors}
      collisionDetection={closestCenter}
      accessibility={{
        screenReaderInstructions: { draggable: t('how') },
        announcements: {
          // The start event has no `over`, so null is filled in and the row's present place is
          // announced.
          onDragStart: ({ active }) => tell('start')({ active, over: null }),
          onDragOver: tell('over'),
          onDragEnd: tell('end'),
          onDragCancel: tell('cancel'),
        },
      }}
      onDragEnd={({ active, over }) => {
        // A drop outside the rows has no `over`; its place becomes -1 and the order stays.
        // Otherwise a, b, c with `from` 0 and `to` 2 becomes b, c, a.
        const [from, to] = [keys.indexOf(String(active.id)), keys.indexOf(String(over?.id))];
        if (from >= 0 && to >= 0 && from !== to) onChange(arrayMove([...rows], from, to));
      }}
    >
      <SortableContext items={keys} strategy={verticalListSortingStrategy}>
        <ul className="yqt-sortable">
          {rows.map((row, place) => (
            <SortableRow key={keys[place]} id={keys[place]!} name={nameOf(row)}>
              {children(row, place)}
            </SortableRow>
          ))}
        </ul>
      </SortableContext>
    </DndContext>
  );
}

/**
 * The listeners sit on the handle, not on the row, so that controls inside the row can be used
 * without starting a drag. Only the vertical part of the movement is applied.
 */
function SortableRow({ id, name, children }: { id: string; name: string; children: ReactNode }) {
  const { t } = useTranslation('components/sortable');
  const { setNodeRef, setActivatorNodeRef, attributes, listeners, transform, transition, isDragging } = useSortable({
    id,
  });
  const text = t('move', { name });
  return (
    <li
      ref={setNodeRef}
      data-dragging={isDragging || undefined}
      style={{ transform: transform ? `translateY(${transform.y}px)` : undefined, transition }}
    >
      <button ref={setActivatorNodeRef} type="button" title={text} aria-label={text} {...attributes} {...listeners}>
        <HolderOutlined />
      </button>
      {children}
    </li>
  );
}
