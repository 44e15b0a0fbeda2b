/*
 * Lets the pointer or the arrow keys set a panel's width, with a lower bound only. Pressing the
 * handle stores the origin, which makes the effect listen on the document until the pointer is
 * released. Moves are measured from that origin, not from the previous move.
 */
import { type KeyboardEvent, type PointerEvent, useEffect, useRef, useState } from 'react';

interface DragWidthOptions {
  /** The width in px at first. */
  start: number;
  least: number;
  /** Names the handle. */
  label: string;
}

const STEP = 24;

/** The width of a panel at the right, with the properties of the handle at its left edge. */
export function useDragWidth({ start, least, label }: DragWidthOptions) {
  const [width, setWidth] = useState(start);
  const [origin, setOrigin] = useState<{ x: number; width: number }>();
  const stop = useRef<() => void>(undefined);
  const resize = (next: number) => setWidth(Math.max(least, next));

  useEffect(() => {
    if (!origin) return;
    const { style } = document.body;
    // Moving left widens: from x 900 and width 520, a pointer at 860 gives 520 + 900 - 860 = 560.
    const move = ({ clientX }: MouseEvent) => resize(origin.width + origin.x - clientX);
    const end = () => {
      stop.current = undefined;
      style.cursor = 'default';
      style.userSelect = '';
      document.removeEventListener('pointermove', move);
      document.removeEventListener('pointerup', end);
      setOrigin(undefined);
    };
    stop.current = end;
    style.cursor = 'col-resize';
    style.userSelect = 'none';
    document.addEventListener('pointermove', move);
    document.addEventListener('pointerup', end);
    // Unmounting during a drag must also remove the listeners and restore the body's styles. After
    // a normal end, stop is already empty.
    return () => stop.current?.();
  }, [origin]);

  const handle = {
    role: 'separator',
    'aria-label': label,
    'aria-orientation': 'vertical',
    'aria-valuenow': width,
    'aria-valuemin': least,
    tabIndex: 0,
    onPointerDown(event: PointerEvent<HTMLElement>) {
      event.preventDefault();
      // The handle must be a direct child of the panel, whose drawn width may differ from the
      // state.
      const panel = event.currentTarget.parentElement;
      setOrigin({ x: event.clientX, width: panel?.getBoundingClientRect().width ?? width });
    },
    onKeyDown({ key }: KeyboardEvent) {
      if (key === 'ArrowLeft') resize(width + STEP);
      if (key === 'ArrowRight') resize(width - STEP);
    },
  } as const;
  return { width, handle, isDragging: Boolean(origin) };
}
