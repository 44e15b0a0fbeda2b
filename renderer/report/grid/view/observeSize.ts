import type { Release } from '../../../widgets/base/events';

/** Smaller changes come from the page's own rounding. */
const TOLERANCE = 2;

/** Calls back with the next frame after an element has changed its size. */
export function observeSize(element: HTMLElement, changed: () => void): Release {
  let last = { width: element.clientWidth, height: element.clientHeight };
  let frame = 0;
  const observer = new ResizeObserver((entries) => {
    const { width, height } = entries.at(-1)!.contentRect;
    const before = last;
    last = { width, height };
    if (Math.abs(before.width - width) <= TOLERANCE && Math.abs(before.height - height) <= TOLERANCE) return;
    frame ||= requestAnimationFrame(() => {
      frame = 0;
      changed();
    });
  });
  observer.observe(element);
  return () => {
    observer.disconnect();
    cancelAnimationFrame(frame);
  };
}
