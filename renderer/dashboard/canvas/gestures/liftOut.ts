import type { Release } from '../../../widgets/base/events';

/** Above all widgets of the page. */
const TOP = '1000000';

/** Containers cut off what lies beyond their edge. While a widget is dragged out of them, they let it be seen. */
export function liftOut(element: HTMLElement, page: HTMLElement): Release {
  const changed: { style: CSSStyleDeclaration; before: string }[] = [];
  for (let above = element.parentElement; above && above !== page; above = above.parentElement) {
    // One that is scrolled would jump.
    if (above.scrollTop || above.scrollLeft) continue;
    const { style } = above;
    changed.push({ style, before: style.cssText });
    style.setProperty('overflow', 'visible', 'important');
    if (style.zIndex) style.zIndex = TOP;
  }
  return () => {
    for (const { style, before } of changed) style.cssText = before;
  };
}
