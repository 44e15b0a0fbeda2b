/** The page moves its frameless window itself: it tells the host where the pointer has taken the title bar. */
import type { PointerEvent as ReactPointerEvent } from 'react';
import type { Bounds } from '../../../../bridge/records';
import { desktopBridge } from '../../core/bridge';

const CONTROLS = 'button, a, input, [role="button"], [data-no-drag]';

export function dragWindow(event: ReactPointerEvent<HTMLElement>): void {
  if (event.button !== 0 || (event.target as Element).closest(CONTROLS)) return;
  const left = window.screenX - event.screenX;
  const top = window.screenY - event.screenY;
  followPointer(event, (move) => ({ x: left + move.screenX, y: top + move.screenY }));
}

/** Sends the newest bounds, one request at a time, until the pointer is let go. */
export function followPointer(
  { currentTarget: handle, pointerId }: ReactPointerEvent<HTMLElement>,
  boundsAt: (move: PointerEvent) => Partial<Bounds>,
): void {
  const host = desktopBridge()?.window;
  if (!host) return;
  handle.setPointerCapture(pointerId);
  let next: Partial<Bounds> | undefined;
  let sending = false;

  const send = async () => {
    if (sending) return;
    sending = true;
    while (next) {
      const bounds = next;
      next = undefined;
      await host.setBounds(bounds).catch(() => {});
    }
    sending = false;
  };
  const move = (pointer: PointerEvent) => {
    next = boundsAt(pointer);
    void send();
  };
  const end = () => {
    handle.removeEventListener('pointermove', move);
    handle.removeEventListener('lostpointercapture', end);
  };
  handle.addEventListener('pointermove', move);
  handle.addEventListener('lostpointercapture', end);
}
