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
import { allDropTargets, type DropLine, type DropTarget, dropLineOf, dropTargetAt } from './dropTargets';
import { indexAfterMove, type Point } from './positions';

/** What is dragged: a widget of the palette, or a field that stands on the form. */
export type DragSource =
  | { kind: 'BOX'; item: PaletteItemRecord }
  | { kind: 'FIELD'; path: FieldPath; index: number; title: string; widget: string };

const sourceOf = (active: Active | null) => active?.data.current as DragSource | undefined;
const draggedPath = (source: DragSource | undefined) => (source?.kind === 'FIELD' ? source.path : undefined);

/** Enter belongs to the field or widget that has the focus. */
const KEYS = { start: ['Space'], end: ['Space', 'Enter'], cancel: ['Escape'] };

const STEPS: Record<string, number> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 };

/** The overlay is a small label beside the pointer, however large the field is. */
const besidePointer: Modifier = ({ activatorEvent, draggingNodeRect, transform }) => {
  if (!(activatorEvent instanceof PointerEvent) || !draggingNodeRect) return transform;
  const x = transform.x + activatorEvent.clientX - draggingNodeRect.left + 12;
  return { ...transform, x, y: transform.y + activatorEvent.clientY - draggingNodeRect.top + 8 };
};

/** Everything between which fields are dragged. A line shows where the field would go; it goes there when it is dropped. */
export function DragArea({ canvas, children }: { canvas: RefObject<HTMLElement | null>; children: ReactNode }) {
  const { t } = useTranslation('pages/formDesigner');
  const store = useBuilderContext();
  const [source, setSource] = useState<DragSource>();
  const [line, setLine] = useState<DropLine>();
  const target = useRef<DropTarget>(undefined);

  const aim = (next: DropTarget | undefined) => {
    target.current?.body.classList.remove('is-over');
    next?.body.classList.add('is-over');
    target.current = next;
    setLine(next && dropLineOf(next));
  };
  useEffect(() => {
    const area = canvas.current;
    if (!source || !area) return;
    let point: Point | undefined;
    let frame = 0;
    // While the canvas scrolls another field comes under a resting pointer; with the keyboard only the line moves.
    const update = () => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(() => aim(point ? dropTargetAt(point, area, draggedPath(source)) : target.current));
    };
    const follow = ({ clientX: x, clientY: y }: PointerEvent) => {
      point = { x, y };
      update();
    };
    window.addEventListener('pointermove', follow);
    area.addEventListener('scroll', update);
    return () => {
      cancelAnimationFrame(frame);
      window.removeEventListener('pointermove', follow);
      area.removeEventListener('scroll', update);
    };
  }, [source, canvas]);

  const steer: KeyboardCoordinateGetter = (event, { context }) => {
    const step = STEPS[event.code];
    if (!step || !canvas.current) return undefined;
    event.preventDefault();
    const places = allDropTargets(canvas.current, draggedPath(sourceOf(context.active)));
    const present = places.findIndex(
      ({ container, index }) => index === target.current?.index && isSamePath(container, target.current.container),
    );
    const next = places[present < 0 ? 0 : Math.min(places.length - 1, Math.max(0, present + step))];
    if (!next) return undefined;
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

  const end = () => {
    aim(undefined);
    setSource(undefined);
    store.setState({ isDragging: false });
  };
  const drop = () => {
    const { addElement, moveElement, schema } = store.getState();
    const place = target.current;
    if (place && source?.kind === 'BOX') addElement(source.item, place.container, place.index);
    if (place && source?.kind === 'FIELD' && getFieldAtPath(schema, source.path)) {
      const isSibling = isSamePath(place.container, splitFieldPath(source.path).parentPath);
      moveElement(source.path, place.container, isSibling ? indexAfterMove(source.index, place.index) : place.index);
    }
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
      onDragStart={({ active }) => {
        store.getState().endTyping();
        store.setState({ isDragging: true });
        setSource(sourceOf(active));
      }}
      onDragEnd={drop}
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
