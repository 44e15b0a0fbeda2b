import type { Release } from './events';

/**
 * Keeps a mark, such as the line under the active tab, on the element that it marks, also when the parent is shown
 * for the first time or changes its size. `place` is called at once and again on each change.
 */
export function keepMarked(parent: HTMLElement, place: () => void): Release {
  const observer = new ResizeObserver(place);
  observer.observe(parent);
  return () => observer.disconnect();
}
