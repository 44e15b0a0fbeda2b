import { type PointerEvent as ReactPointerEvent, useState } from 'react';
import { minTableColumnWidth } from '../store';

/** The width of a table's column while its edge is dragged, and before. `onResize` gets the width once, at the end. */
export function useColumnResize(width: unknown, onResize: (width: number) => void) {
  const [dragged, setDragged] = useState<number>();
  const kept = typeof width === 'number' && width > 0 ? width : minTableColumnWidth;

  const startResize = (event: ReactPointerEvent<HTMLElement>) => {
    event.preventDefault();
    event.stopPropagation();
    const handle = event.currentTarget;
    const start = Math.max(minTableColumnWidth, Math.round(handle.parentElement?.offsetWidth ?? kept));
    let latest = start;
    const from = event.clientX;
    // The handle gets all events until the button is up, wherever the pointer goes.
    handle.setPointerCapture(event.pointerId);
    const ending = new AbortController();
    const { signal } = ending;
    handle.addEventListener(
      'pointermove',
      (move: PointerEvent) => {
        latest = Math.max(minTableColumnWidth, Math.round(start + move.clientX - from));
        setDragged(latest);
      },
      { signal },
    );
    handle.addEventListener(
      'lostpointercapture',
      () => {
        ending.abort();
        setDragged(undefined);
        if (handle.isConnected) onResize(latest);
      },
      { signal },
    );
  };
  return { currentTableWidth: Math.max(minTableColumnWidth, dragged ?? kept), startResize };
}
