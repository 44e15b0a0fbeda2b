import { inNextTask } from '../base/nextTask';

/** What waits to be drawn, by the element that shows it. */
const waiting = new Map<Element, () => void>();
let isBusy = false;

function isInView(element: Element): boolean {
  const { top, left, bottom, right, width } = element.getBoundingClientRect();
  return width > 0 && bottom > 0 && right > 0 && top < innerHeight && left < innerWidth;
}

/**
 * Draws in a task of its own, one element after the other and those in view first. A later call for the same element
 * takes the place of the earlier one: however fast they come, each element has its turn. Returns what calls it off.
 */
export function drawInTurn(element: Element, draw: () => void): () => void {
  waiting.set(element, draw);
  if (!isBusy) next();
  return () => {
    if (waiting.get(element) === draw) waiting.delete(element);
  };
}

function next(): void {
  isBusy = waiting.size > 0;
  if (!isBusy) return;
  inNextTask(() => {
    const elements = [...waiting.keys()];
    const element = elements.find(isInView) ?? elements[0];
    const draw = element && waiting.get(element);
    if (element) waiting.delete(element);
    try {
      draw?.();
    } finally {
      next();
    }
  });
}
