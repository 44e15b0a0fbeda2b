import { listen, type Release } from './events';

/**
 * The Tab key passes over all that lies in an element, and leads out of it whoever got in by a click: the controls on a page
 * that is being laid out belong to its readers, and would stand between the author and his tools.
 */
export function passOver(content: HTMLElement): Release {
  return listen(window, 'keydown', (event) => {
    // An editor on the page may have use for the key.
    if (event.key !== 'Tab' || event.defaultPrevented || content.inert) return;
    content.inert = true; // until the browser has found the next stop
    setTimeout(() => {
      content.inert = false;
    });
  });
}

/** How far a choice lies from another one in a direction, rows first; nothing where it lies elsewhere. */
const DISTANCES: Record<string, ((from: DOMRect, to: DOMRect) => number) | undefined> = {
  ArrowRight: (from, to) => (to.top - from.top) * 1e4 + to.left - from.left,
  ArrowLeft: (from, to) => (from.top - to.top) * 1e4 + from.left - to.left,
  ArrowDown: (from, to) => (to.top < from.bottom ? 0 : (to.top - from.top) * 1e4 + Math.abs(to.left - from.left)),
  ArrowUp: (from, to) => (to.bottom > from.top ? 0 : (from.top - to.top) * 1e4 + Math.abs(to.left - from.left)),
};

/**
 * Lets the arrow keys choose among many buttons as they lie on the page. One of them has `tabindex="0"` and the others -1, so
 * that the Tab key needs no dozens of steps to get past them.
 */
export function moveByArrows(event: Pick<KeyboardEvent, 'key' | 'preventDefault'>, group: HTMLElement): void {
  const distance = DISTANCES[event.key];
  const from = document.activeElement;
  if (!distance || !from?.matches('button') || !group.contains(from)) return;
  event.preventDefault();
  const start = from.getBoundingClientRect();
  const [nearest] = [...group.querySelectorAll<HTMLElement>('button:enabled')]
    .map((button) => ({ button, far: distance(start, button.getBoundingClientRect()) }))
    .filter(({ far }) => far > 0)
    .toSorted((a, b) => a.far - b.far);
  nearest?.button.focus();
}
