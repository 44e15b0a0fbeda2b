/** How large an element is on the screen beside its layout: below 1 in a canvas that was made smaller. */
export const scaleOf = (element: HTMLElement): number =>
  element.getBoundingClientRect().width / element.offsetWidth || 1;
