import { listen, type Release } from './events';

interface DragHandlers {
  /** May refuse the drag with false. */
  start?: (event: PointerEvent) => unknown;
  move: (event: PointerEvent) => void;
  end?: () => void;
}

/**
 * Follows a pointer from its press on an element, wherever on the page it goes, until it is released. Mouse, finger and
 * pen alike. The returned function ends it all; `stop` ends a running drag early.
 */
export function listenDrag(target: HTMLElement, { start, move, end }: DragHandlers): Release & { stop: Release } {
  let running: Release[] = [];
  const stop = () => {
    for (const release of running.splice(0)) release();
  };
  const finish = () => {
    stop();
    end?.();
  };
  const releases = [
    listen(target, 'pointerdown', (event) => {
      if (event.button !== 0 || start?.(event) === false) return;
      stop();
      running = [
        listen(document, 'pointermove', move),
        listen(document, 'pointerup', finish),
        listen(document, 'pointercancel', finish),
      ];
    }),
    // Neither a text selection nor a new focus comes of it.
    listen(target, 'mousedown', (event) => event.preventDefault()),
  ];
  return Object.assign(
    () => {
      stop();
      for (const release of releases) release();
    },
    { stop },
  );
}
