import type { PointerEvent, ThHTMLAttributes } from 'react';

export interface ResizableTitleCellProps extends ThHTMLAttributes<HTMLTableCellElement> {
  width?: number;
  /** Gets the new width in px while the user drags. */
  onResizeWidth?(width: number): void;
}

const LEAST_WIDTH = 60;

/** A column's header with an edge to drag. */
export function ResizableTitleCell({ width, onResizeWidth, children, ...cell }: ResizableTitleCellProps) {
  if (!width || !onResizeWidth) return <th {...cell}>{children}</th>;

  function drag(event: PointerEvent<HTMLSpanElement>): void {
    const handle = event.currentTarget;
    const startX = event.clientX;
    // What is drawn may be wider than what is set, when the columns fill a wide table.
    const startWidth = handle.parentElement?.getBoundingClientRect().width ?? width ?? 0;
    handle.setPointerCapture(event.pointerId);
    handle.onpointermove = (move) =>
      onResizeWidth?.(Math.max(LEAST_WIDTH, Math.round(startWidth + move.clientX - startX)));
    handle.onlostpointercapture = () => {
      handle.onpointermove = null;
    };
    event.preventDefault();
  }

  return (
    <th {...cell}>
      {children}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: sizing by pointer only; the column chooser serves the keyboard */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the click is stopped, so that it doesn't sort */}
      <span className="yqt-column-edge" onPointerDown={drag} onClick={(event) => event.stopPropagation()} />
    </th>
  );
}
