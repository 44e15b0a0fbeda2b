import { type KeyboardEvent, type PointerEvent, useRef, useState } from 'react';
import { classes } from '../../../../shell/ui/classes';

const STEP = 10;

interface ResizeHandleProps {
  label: string;
  /** What grows: a height below or above the handle, or a width on its left. */
  edge: 'bottom' | 'top' | 'right';
  size: number;
  min: number;
  /** Asked when somebody takes hold of it, as the surroundings may have changed. */
  maxOf(handle: HTMLElement): number;
  onResize(size: number): void;
}

/** The keys that make a panel larger, and those that make it smaller. */
const KEYS = {
  bottom: ['ArrowDown', 'ArrowUp'],
  top: ['ArrowUp', 'ArrowDown'],
  right: ['ArrowRight', 'ArrowLeft'],
} as const;

/** The edge of a panel, which mouse and keys move. It follows the pointer that has taken hold of it, and no other. */
export function ResizeHandle({ label, edge, size, min, maxOf, onResize }: ResizeHandleProps) {
  const drag = useRef<{ pointerId: number; start: number; size: number; max: number }>(undefined);
  const [isActive, setActive] = useState(false);
  const placeOf = ({ clientX, clientY }: PointerEvent) => (edge === 'right' ? clientX : clientY);
  const resize = (next: number, max: number) => onResize(Math.max(min, Math.min(next, max)));

  const pressed = (event: KeyboardEvent<HTMLElement>) => {
    const [more, less] = KEYS[edge];
    if (event.key !== more && event.key !== less) return;
    event.preventDefault();
    resize(size + (event.key === more ? STEP : -STEP), maxOf(event.currentTarget));
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a line can't be moved
    <div
      role="separator"
      aria-label={label}
      aria-orientation={edge === 'right' ? 'vertical' : 'horizontal'}
      aria-valuenow={Math.round(size)}
      tabIndex={0}
      className={classes('yqt-adhoc-handle', `is-${edge}`, isActive && 'is-active')}
      onPointerDown={(event) => {
        event.preventDefault();
        const { currentTarget, pointerId } = event;
        currentTarget.setPointerCapture(pointerId);
        drag.current = { pointerId, start: placeOf(event), size, max: maxOf(currentTarget) };
        setActive(true);
      }}
      onPointerMove={(event) => {
        const { current } = drag;
        if (current?.pointerId !== event.pointerId) return;
        const moved = placeOf(event) - current.start;
        resize(current.size + (edge === 'top' ? -moved : moved), current.max);
      }}
      onLostPointerCapture={() => {
        drag.current = undefined;
        setActive(false);
      }}
      onKeyDown={pressed}
    />
  );
}
