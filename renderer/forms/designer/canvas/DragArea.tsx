/*
 * Turns a drag by pointer or keys into a place among the fields of the canvas, and changes the
 * form in the store when the drag ends in a drop. The place aimed at is kept in the `target` ref;
 * `aim` sets it, marks its container and moves the line, while the schema stays as it is. Pointer
 * and scroll events get there through `aimAtPointer`, arrow keys through `steer`. `drop` reads the
 * ref and calls the store, and `end` clears up after a drop as after a cancel.
 */
import {
  type Active,
  DndContext,
  DragOverlay,
  type KeyboardCoordinateGetter,
  KeyboardSensor,
  type Modifier,
  PointerSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type FieldPath, getFieldAtPath, isSamePath, splitFieldPath } from '../lookups';
import { widgetIcon } from '../palette/builtInWidgets';
import { type PaletteItemRecord, useBuilderContext } from '../store';
import { allDropTargets, type DropLine, type DropTarget, dropLineOf, dropTargetAt, isSameLine } from './dropTargets';
import { indexAfterMove, type Point } from './positions';

/** What is dragged: a widget of the palette, or a field that stands on the form. */
export type DragSource =
  | { kind: 'BOX'; item: PaletteItemRecord }
  | { kind: 'FIELD'; path: FieldPath; index: number; title: string; widget: string; slot: HTMLElement };

const sourceOf = (active: Active | null) => active?.data.current as DragSource | undefined;
const draggedPath = (source: DragSource | undefined) => (source?.kind === 'FIELD' ? source.path : undefined);

/** Enter belongs to the field or widget that has the focus. */
const KEYS = { start: ['Space'], end: ['Space', 'Enter'], cancel: ['Escape'] };

type Place = Pick<DropTarget, 'container' | 'index'>;

const STEPS: Record<string, number> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 };

/** The overlay is a small label beside the pointer, however large the field is. */
const besidePointer: Modifier = ({ activatorEvent, draggingNodeRect, transform }) => {
  // A drag begun with the keyboard has no press point to measure from, so the label keeps the
  // plain transform.
  if (!(activatorEvent instanceof PointerEvent) || !draggingNodeRect) return transform;
  // The transform counts from the node's corner, so the press point within the node is added. With
  // the left edge at 100, a press at 250 and a move of 30, x is 30 + 250 - 100 + 12 = 192: the
  // label stands at 292, 12 right of the pointer.
  const x = transform.x + activatorEvent.clientX - draggingNodeRect.left + 12;
  return { ...transform, x, y: transform.y + activatorEvent.clientY - draggingNodeRect.top + 8 };
};

/** Everything between which fields are dragged. A line shows where the field would go; it goes there when it is dropped. */
export function DragArea({ canvas, children }: { canvas: RefObject<HTMLElement | null>; children: ReactNode }) {
  const { t } = useTranslation('pages/formDesigner');
  const store = useBuilderContext();
  const [source, setSource] = useState<DragSource>();
  const [line, setLine] = useState<DropLine>();
  // A ref and not a state: `drop`, `steer` and the announcements need the newest place at once,
  // without waiting for a render.
  const target = useRef<DropTarget>(undefined);

  const aim = (next: DropTarget | undefined) => {
    // Containers are compared by their element, so the class stays put while just the index
    // changes within one.
    if (next?.body !== target.current?.body) {
      target.current?.body.classList.remove('is-over');
      next?.body.classList.add('is-over');
    }
    target.current = next;
    const moved = next && dropLineOf(next);
    // Most steps of the pointer leave the line where it is: nothing is drawn again then.
    setLine((shown) => (isSameLine(shown, moved) ? shown : moved));
  };
  const pointer = usePointer();
  const aimAtPointer = (dragged: DragSource | undefined) => {
    const point = pointer.current;
    if (point && canvas.current) aim(dropTargetAt(point, canvas.current, draggedPath(dragged)));
  };
  // Runs while something is dragged. `aimAtPointer` and `aim` may come from the render that began
  // the drag, since they work through refs and a state setter.
  useEffect(() => {
    const area = canvas.current;
    if (!source || !area) return;
    let frame = 0;
    // While the canvas scrolls another field comes under a resting pointer; with the keyboard only the line moves.
    const update = () => {
      // Many events can come within one frame; dropping the request before keeps it at one
      // measurement of the page per frame.
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(() => (pointer.current ? aimAtPointer(source) : aim(target.current)));
    };
    window.addEventListener('pointermove', update);
    area.addEventListener('scroll', update);
    return () => {
      cancelAnimationFrame(frame);
      window.removeEventListener('pointermove', update);
      area.removeEventListener('scroll', update);
    };
  }, [source, canvas]);

  const steer: KeyboardCoordinateGetter = (event, { context }) => {
    const step = STEPS[event.code];
    const dragged = sourceOf(context.active);
    if (!step || !dragged || !canvas.current) return undefined;
    event.preventDefault();
    // Before the first arrow key there is no target, so a field counts from its own place; a
    // palette widget has none and starts at the top.
    const own =
      dragged.kind === 'FIELD' ? { ...dragged, container: splitFieldPath(dragged.path).parentPath } : undefined;
    const isAt = (place: Place, container: FieldPath, index: number) =>
      place.index === index && isSamePath(place.container, container);
    // Right behind itself is where the field is already.
    const places = allDropTargets(canvas.current, draggedPath(dragged)).filter(
      (place) => !own || !isAt(place, own.container, own.index + 1),
    );
    const from = target.current ?? own;
    const present = from ? places.findIndex((place) => isAt(place, from.container, from.index)) : -1;
    // Kept within the list: at the last place ArrowDown stays there, and an unknown place (-1)
    // leads to the first with either direction. An empty list gives undefined. Among plain fields,
    // one at index 2 goes down to 4, as 3 was filtered out above.
    const next = places[Math.min(places.length - 1, Math.max(0, present + step))];
    if (!next) return undefined;
    // Scrolling has to come before `aim`, because the line is measured in screen coordinates.
    // Behind the last field there is no child to show, so the container itself is taken.
    (next.body.children[next.index] ?? next.body).scrollIntoView({ block: 'nearest' });
    aim(next);
    const { left: x, top: y } = dropLineOf(next);
    return { x, y };
  };
  const sensors = useSensors(
    // A click isn't a short drag.
    useSensor(PointerSensor, { activationConstraint: { distance: 6 } }),
    useSensor(KeyboardSensor, { coordinateGetter: steer, keyboardCodes: KEYS }),
  );

  // The classes were put on the elements by hand, outside of React, so they must be taken off by
  // hand too.
  const end = () => {
    canvas.current?.querySelector('.is-dragging')?.classList.remove('is-dragging');
    aim(undefined);
    setSource(undefined);
    store.setState({ isDragging: false });
  };
  const drop = (dragged: DragSource | undefined) => {
    const { addElement, moveElement, schema } = store.getState();
    aimAtPointer(dragged); // a quick hand is ahead of the line
    const place = target.current;
    if (place && dragged?.kind === 'BOX') addElement(dragged.item, place.container, place.index);
    // The field may have gone from the schema during the drag; then nothing is moved.
    if (place && dragged?.kind === 'FIELD' && getFieldAtPath(schema, dragged.path)) {
      // The place was counted with the field still standing there. Within one container, index 1
      // dropped at place 4 becomes 3; in another container nothing shifts.
      const isSibling = isSamePath(place.container, splitFieldPath(dragged.path).parentPath);
      moveElement(dragged.path, place.container, isSibling ? indexAfterMove(dragged.index, place.index) : place.index);
    }
    // Has to be last, as it empties `target`.
    end();
  };
  const titleOf = (active: Active) => {
    const dragged = sourceOf(active);
    return dragged?.kind === 'BOX' ? dragged.item.title : dragged?.title;
  };

  return (
    <DndContext
      sensors={sensors}
      accessibility={{
        screenReaderInstructions: { draggable: t('drag.how') },
        announcements: {
          onDragStart: ({ active }) => t('drag.start', { title: titleOf(active) }),
          onDragOver: () => undefined,
          onDragMove: () => target.current && t('drag.over', { place: target.current.index + 1 }),
          onDragEnd: ({ active }) => t('drag.end', { title: titleOf(active) }),
          onDragCancel: () => t('drag.cancel'),
        },
      }}
      onDragStart={({ active, activatorEvent }) => {
        // A position left over from the mouse would otherwise beat the place chosen with the arrow
        // keys, since `drop` aims at the pointer first.
        if (activatorEvent instanceof KeyboardEvent) pointer.current = undefined;
        store.getState().endTyping();
        store.setState({ isDragging: true });
        const taken = sourceOf(active);
        if (taken?.kind === 'FIELD') taken.slot.classList.add('is-dragging');
        setSource(taken && { ...taken });
      }}
      onDragEnd={({ active }) => drop(sourceOf(active))}
      onDragCancel={end}
    >
      {children}
      {line && <div className="sb-drop-line" style={line} />}
      <DragOverlay dropAnimation={null} modifiers={[besidePointer]} className="sb-drag-overlay">
        {source && (
          <span className="sb-drag-label">
            {source.kind === 'BOX' ? source.item.icon : widgetIcon(source.widget)}
            {source.kind === 'BOX' ? source.item.title : source.title}
          </span>
        )}
      </DragOverlay>
    </DndContext>
  );
}

/** Where the pointer is; nowhere once the keyboard has taken over. */
function usePointer() {
  const pointer = useRef<Point>(undefined);
  useEffect(() => {
    const follow = ({ clientX: x, clientY: y }: PointerEvent) => {
      pointer.current = { x, y };
    };
    const names = ['pointerdown', 'pointermove', 'pointerup'] as const;
    // Capturing on the window comes before handlers further in: the position of a pointerup is
    // known when the drop is worked out, even if one of them stops the event.
    for (const name of names) window.addEventListener(name, follow, true);
    return () => {
      for (const name of names) window.removeEventListener(name, follow, true);
    };
  }, []);
  return pointer;
}
