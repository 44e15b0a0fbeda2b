import { listen, type Release } from '../../../widgets/base/events';

/** So many pixels of the screen make a press a drag. */
const THRESHOLD = 3;

interface DragSteps {
  /** The pointer has left its place. */
  start(): void;
  move(event: PointerEvent): void;
  /** The drag has found its end. */
  drop(event: PointerEvent): void;
  /** Escape or the system took it back. */
  cancel(): void;
  /** The pointer was released where it was pressed. */
  click?(event: PointerEvent): void;
}

/** One drag from its press to its end, wherever on the screen it goes. The returned function takes it back. */
export function follow(press: PointerEvent, steps: DragSteps): Release {
  let isRunning = false;
  let last = press;
  const isOwn = (event: PointerEvent) => event.pointerId === press.pointerId;
  const options = { capture: true };
  const stop = () => {
    for (const release of releases.splice(0)) release();
  };
  const cancel = () => {
    if (releases.length === 0) return;
    stop();
    if (isRunning) steps.cancel();
  };
  const releases = [
    listen(
      window,
      'pointermove',
      (event) => {
        if (!isOwn(event)) return;
        const way = Math.hypot(event.clientX - press.clientX, event.clientY - press.clientY);
        if (!isRunning && way < THRESHOLD) return;
        if (!isRunning) steps.start();
        isRunning = true;
        last = event;
        steps.move(event);
      },
      options,
    ),
    listen(
      window,
      'pointerup',
      (event) => {
        if (!isOwn(event)) return;
        stop();
        if (isRunning) steps.drop(event);
        else steps.click?.(event);
      },
      options,
    ),
    // The page may be scrolled under the pointer.
    listen(window, 'scroll', () => isRunning && steps.move(last), options),
    listen(window, 'pointercancel', (event) => isOwn(event) && cancel(), options),
    listen(
      window,
      'keydown',
      (event) => {
        if (event.key !== 'Escape' || !isRunning) return;
        event.preventDefault();
        event.stopPropagation();
        cancel();
      },
      options,
    ),
  ];
  return cancel;
}
