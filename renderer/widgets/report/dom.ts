import { listen, type Release } from '../base/events';
import type { ElementWrapper } from '../base/h';
import { clickOutside } from '../base/outside';

/** The class prefix of the report grid's own elements. */
export const REPORT_PREFIX = 'lm-report';

/** The class of popups that belong to the report sheet. */
export const SHEET_UI_POPUP_CLS = 'lm-report-sheet-popup';

type Watched = Pick<ElementWrapper, 'el' | 'hide'> & { xclickoutside?: Release };

const LINE_PICKERS = [`${REPORT_PREFIX}-icon-img-line-color`, `${REPORT_PREFIX}-icon-img-line-type`];

/**
 * Reports clicks outside an element of the report grid, or hides the element on the first one when there is no
 * callback. With the flag "tooltipMenu" clicks on the sheet do not count either.
 */
export function bindClickoutside(
  element: Watched,
  callback?: ((element: Watched) => void) | null,
  flag?: unknown,
  sheet?: Element | null,
): void {
  unbindClickoutside(element);
  const watch = (target: Element, event: UIEvent) => {
    if (flag === 'tooltipMenu' && sheet?.contains(target)) return;
    if (event.detail === 2 || LINE_PICKERS.includes(target.getAttribute('class') ?? '')) return;
    if (callback) {
      callback(element);
    } else {
      element.hide();
      unbindClickoutside(element);
    }
  };
  element.xclickoutside = clickOutside(element.el, watch, 'click');
}

export function unbindClickoutside(element: Watched): void {
  element.xclickoutside?.();
  delete element.xclickoutside;
}

export type TouchDirection = 'left' | 'right' | 'up' | 'down';

type TouchHandler = (direction: TouchDirection, distance: number, event: TouchEvent) => void;

/** A finger's way from one report to the next, in page pixels. */
const TOUCH_STEP = 10;

function reportStep(x: number, y: number, event: TouchEvent, handler: TouchHandler): void {
  if (Math.abs(x) > Math.abs(y)) handler(x > 0 ? 'right' : 'left', Math.abs(x), event);
  else handler(y > 0 ? 'down' : 'up', Math.abs(y), event);
}

/** Reports the movements of a finger on an element as steps in one direction. */
export function bindTouch(target: HTMLElement, { move, end }: { move?: TouchHandler; end?: TouchHandler }): Release {
  let start = { x: 0, y: 0 };
  const place = (touch: Touch | undefined) => ({ x: touch?.pageX ?? start.x, y: touch?.pageY ?? start.y });
  const releases = [
    listen(target, 'touchstart', (event) => {
      start = place(event.touches[0]);
    }),
    listen(
      target,
      'touchmove',
      (event) => {
        if (!move) return;
        event.preventDefault();
        const now = place(event.changedTouches[0]);
        const [x, y] = [now.x - start.x, now.y - start.y];
        if (Math.abs(x) <= TOUCH_STEP && Math.abs(y) <= TOUCH_STEP) return;
        reportStep(x, y, event, move);
        start = now;
      },
      { passive: false },
    ),
    listen(target, 'touchend', (event) => {
      if (!end) return;
      const now = place(event.changedTouches[0]);
      reportStep(now.x - start.x, now.y - start.y, event, end);
    }),
  ];
  return () => {
    for (const release of releases) release();
  };
}
