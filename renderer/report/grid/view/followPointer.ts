import { listen, type Release } from '../../../widgets/base/events';

/** Follows the pointer from a press on, wherever it goes, until the button is released. */
export function followPointer(move: (event: MouseEvent) => void, end?: (event: MouseEvent) => void): Release {
  const releases = [
    listen(document, 'mousemove', (event) => {
      // The button may have been released outside the window.
      if (event.buttons === 0) finish(event);
      else move(event);
    }),
    listen(document, 'mouseup', (event) => finish(event)),
  ];
  const stop = () => {
    for (const release of releases.splice(0)) release();
  };
  const finish = (event: MouseEvent) => {
    stop();
    end?.(event);
  };
  return stop;
}
