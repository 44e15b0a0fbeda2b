import { useDraggable, useDroppable } from '@dnd-kit/core';
import { type CSSProperties, type RefObject, type SyntheticEvent, useRef } from 'react';
import { classes } from '../../../shell/ui/classes';
import { type FieldPath, getFieldAtPath } from '../lookups';
import { useBuilderActions, useBuilderContext, useBuilderStore } from '../store';
import { CanvasChildren } from './CanvasField';
import type { DragSource } from './DragArea';
import { fieldOfSlot, SLOT } from './dropTargets';
import './canvas.css';

const ROOT: FieldPath = [];

/** The form as its author sees it. */
export function Canvas({ ref }: { ref: RefObject<HTMLDivElement | null> }) {
  const schema = useBuilderStore((state) => state.schema);
  const { setSelectedPath } = useBuilderActions();
  const { setNodeRef: setTarget } = useDroppable({ id: 'canvas' });
  const [setSource, listeners] = useDraggableFields();
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: with the keyboard Escape leads to the form
    // biome-ignore lint/a11y/useKeyWithClickEvents: the same
    <div ref={ref} {...listeners} className="sb-canvas sb-canvas-drop-zone" onClick={() => setSelectedPath(null)}>
      <div
        // What is around it scrolls while a field is dragged to its edge.
        ref={(node) => {
          setTarget(node);
          setSource(node);
        }}
        className={classes('sb-canvas-page', schema.displayType === 'row' && 'is-beside')}
        style={{ '--sb-label-width': `${Number(schema.labelWidth) || 90}px` } as CSSProperties}
      >
        <CanvasChildren container={schema} path={ROOT} column={Number(schema.column) || 1} />
      </div>
    </div>
  );
}

/**
 * One source of drags for all fields: it looks which field has been taken. With one for each, hundreds of fields would be
 * drawn again whenever a drag begins.
 */
function useDraggableFields() {
  const store = useBuilderContext();
  const source = useRef({} as DragSource).current;
  const { setNodeRef, listeners = {} } = useDraggable({ id: 'field', data: source });
  const take = (slot: Element | null, event: SyntheticEvent) => {
    if (!(slot instanceof HTMLElement)) return;
    const placed = fieldOfSlot(slot);
    const widget = String(getFieldAtPath(store.getState().schema, placed.path)?.widget);
    Object.assign(source, { kind: 'FIELD', ...placed, widget, title: slot.getAttribute('aria-label') ?? '', slot });
    listeners[event.type === 'keydown' ? 'onKeyDown' : 'onPointerDown']?.(event);
  };
  const own = {
    onPointerDown: (event: SyntheticEvent) => take((event.target as Element).closest(`.${SLOT}`), event),
    // The buttons on a field have keys of their own.
    onKeyDown: (event: SyntheticEvent) =>
      take((event.target as Element).matches(`.${SLOT}`) ? (event.target as Element) : null, event),
  };
  return [setNodeRef, own] as const;
}
