/*
 * Scrolls the view against the pointer, always reckoned from the scroll position at the press, so
 * moves don't add up errors.
 */
import type { Release } from '../../../widgets/base/events';
import { follow } from '../gestures/Drag';
import type { Stage } from './Stage';

/** The view follows the hand that has taken hold of the page. */
export function pan({ view, el }: Stage, press: PointerEvent): Release {
  const { scrollLeft, scrollTop } = view.el;
  const end = () => {
    el.removeClass('is-panning');
  };
  // Set before any movement, so a mere click must end it too.
  el.addClass('is-panning');
  press.preventDefault();
  return follow(press, {
    start() {},
    move({ clientX, clientY }) {
      view.el.scrollTo(scrollLeft + press.clientX - clientX, scrollTop + press.clientY - clientY);
    },
    drop: end,
    cancel: end,
    click: end,
  });
}
