/** The page moves and sizes its frameless window itself: it tells the host where the pointer has taken it. */
import type { PointerEvent as ReactPointerEvent } from 'react';
import type { Bounds } from '../../../../bridge/records';
import { desktopBridge } from '../../core/bridge';

type Press = ReactPointerEvent<HTMLElement>;

/**
 * A press on one of these, or on something inside it such as an icon, must stay a click.
 */
const CONTROLS = 'button, a, input, [role="button"]';
/** A click, or the first of two, is no drag. */
const DRAG_DISTANCE = 4;
const RESTORE_TIMEOUT_MS = 500;
/**
 * The smallest sizes that dragging an edge can reach; kinds other than `child` use those of
 * `main`.
 */
const MINIMUM = { main: { width: 1024, height: 700 }, child: { width: 480, height: 360 } };

export function moveWindow(press: Press, maximized: boolean): void {
  if (press.button !== 0 || (press.target as Element).closest(CONTROLS)) return;
  const { clientX, clientY } = press;
  // The place of the pointer as a part of the width. Pressed at 960 of 1920 it is 0.5; if the
  // restored window is 1200 wide, its left edge goes 600 to the left of the pointer.
  const share = clientX / window.outerWidth;
  followPointer(press, {
    // A maximised window takes its normal size first, and stays under the pointer.
    start: maximized ? restoreSize : undefined,
    boundsAt: ({ screenX, screenY }) => ({
      x: Math.round(screenX - (maximized ? share * window.outerWidth : clientX)),
      y: Math.round(screenY - clientY),
    }),
  });
}

async function restoreSize(): Promise<void> {
  // Listens before the request goes out, or a quick resize would be missed and the full timeout
  // waited.
  const resized = new Promise((resolve) => window.addEventListener('resize', resolve, { once: true }));
  await desktopBridge()?.window.maximize();
  // The system answers before the window has its size back.
  await Promise.race([resized, new Promise((resolve) => setTimeout(resolve, RESTORE_TIMEOUT_MS))]);
}

export type Edge = 'n' | 'ne' | 'e' | 'se' | 's' | 'sw' | 'w' | 'nw';

export function resizeWindow(press: Press, edge: Edge): void {
  if (press.button !== 0) return;
  const smallest = MINIMUM[desktopBridge()?.window.kind === 'child' ? 'child' : 'main'];
  // Sizes are computed from these values at the press and not from the last move, so rounding or
  // skipped moves don't add up.
  const { screenX: left, screenY: top, outerWidth: width, outerHeight: height } = window;
  followPointer(press, {
    boundsAt({ screenX, screenY }) {
      const right = screenX - press.screenX;
      const down = screenY - press.screenY;
      const bounds: Partial<Bounds> = {};
      if (edge.includes('e')) bounds.width = Math.max(smallest.width, width + right);
      if (edge.includes('s')) bounds.height = Math.max(smallest.height, height + down);
      // The right edge has to stay put. With left 100, width 800 and a pull of 400 to the right, a
      // child window stops at 480, and x becomes 100 + 800 - 480 = 420, so the right edge remains
      // at 900.
      if (edge.includes('w')) {
        bounds.width = Math.max(smallest.width, width - right);
        bounds.x = left + width - bounds.width;
      }
      if (edge.includes('n')) {
        bounds.height = Math.max(smallest.height, height - down);
        bounds.y = top + height - bounds.height;
      }
      return bounds;
    },
  });
}

interface Drag {
  start?(): Promise<void>;
  boundsAt(pointer: PointerEvent): Partial<Bounds>;
}

/** Sends the newest bounds, one request at a time, until the pointer is let go. */
function followPointer(press: Press, { start, boundsAt }: Drag): void {
  const host = desktopBridge()?.window;
  if (!host) return;
  const { currentTarget: handle, pointerId } = press;
  let next: Partial<Bounds> | undefined;
  let sending = false;
  let dragging = false;
  let ready: Promise<void> | undefined;

  // Moves that arrive during a request just overwrite `next`, and the loop then sends the latest.
  // A failed request is swallowed, or `sending` would stay true and block the rest of the drag.
  async function send(): Promise<void> {
    if (sending) return;
    sending = true;
    while (next) {
      const bounds = next;
      next = undefined;
      await host?.setBounds(bounds).catch(() => {});
    }
    sending = false;
  }

  async function move(pointer: PointerEvent): Promise<void> {
    if (!dragging) {
      const distance = Math.hypot(pointer.screenX - press.screenX, pointer.screenY - press.screenY);
      if (distance < DRAG_DISTANCE) return;
      // Set before `start` is called, so that later moves don't restore the window again but wait
      // for the same promise.
      dragging = true;
      ready = start?.();
    }
    await ready;
    next = boundsAt(pointer);
    await send();
  }

  // Capture is lost on release and on cancel alike. Handlers left behind would answer the next
  // drag with the values of this one.
  function end(): void {
    handle.removeEventListener('pointermove', move);
    handle.removeEventListener('lostpointercapture', end);
  }

  // With the capture, moves keep coming to the handle when the pointer has left it.
  handle.setPointerCapture(pointerId);
  handle.addEventListener('pointermove', move);
  handle.addEventListener('lostpointercapture', end);
}
