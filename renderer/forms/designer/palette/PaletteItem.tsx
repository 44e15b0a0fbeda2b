/*
 * Makes one palette entry both draggable and clickable. Dragging hands the item to the drag
 * context as data, while a click adds it to the store directly.
 */
import { useDraggable } from '@dnd-kit/core';
import { memo } from 'react';
import { classes } from '../../../shell/ui/classes';
import type { DragSource } from '../canvas/DragArea';
import { type PaletteItemRecord, useBuilderContext } from '../store';
import { getPaletteInsertPosition } from './groups';

/** A widget to drag onto the form, or to click: then it goes beside the selected field, or into it. */
export const PaletteItem = memo(({ item, isStop }: { item: PaletteItemRecord; isStop: boolean }) => {
  const store = useBuilderContext();
  const source: DragSource = { kind: 'BOX', item };
  const { setNodeRef, attributes, listeners, isDragging } = useDraggable({ id: `box:${item.widget}`, data: source });
  function insert() {
    // Read at the click, so the memoised entries needn't render again whenever the selection or
    // the schema changes.
    const { schema, selectedPath, addElement } = store.getState();
    const { parentPath, index } = getPaletteInsertPosition(schema, selectedPath);
    addElement(item, parentPath, index);
  }
  // `tabIndex` has to come after the spread attributes, which bring one of their own that would
  // otherwise win.
  return (
    <button
      {...attributes}
      {...listeners}
      ref={setNodeRef}
      type="button"
      tabIndex={isStop ? 0 : -1}
      className={classes('sb-palette-item', isDragging && 'is-dragging')}
      onClick={insert}
    >
      <span aria-hidden>{item.icon}</span>
      <span>{item.title}</span>
    </button>
  );
});
