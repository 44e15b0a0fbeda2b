import { listOf } from '../../../kernel/records';
import type { ElementWrapper } from '../../../widgets/base/h';

/** Adds classes at once, or removes them after a while in which an animation can end. */
export function setStateAnimation(
  element: ElementWrapper,
  type: string,
  classes: string | readonly string[],
  time = 200,
): void {
  for (const name of listOf(classes)) {
    if (type === 'add') element.addClass(name);
    else setTimeout(() => element.removeClass(name), time);
  }
}
