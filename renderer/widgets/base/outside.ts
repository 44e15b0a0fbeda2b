import { listen, type Release } from './events';

/** For each popup the widget it belongs to: what happens in a popup happens inside its widget, wherever it hangs. */
const owners = new WeakMap<Node, Element>();

export function setPopupOwner(popup: Element, owner: Element): void {
  owners.set(popup, owner);
}

/** Whether a node lies in an element, or in a popup that was opened from there. */
export function holds(element: Element, node: Node | null): boolean {
  for (let current = node; current; current = owners.get(current) ?? current.parentNode) {
    if (current === element) return true;
  }
  return false;
}

type Inside = Element | null | undefined;

/**
 * Calls back for every press (or click) that lies in none of the elements. It looks at the event before any element
 * sees it, so nobody can hide a press from it, and the click that starts the watch does not count.
 */
export function clickOutside(
  inside: Inside | (() => Inside[]),
  callback: (event: MouseEvent) => void,
  type: 'mousedown' | 'click' = 'mousedown',
): Release {
  const elements = () => (typeof inside === 'function' ? inside() : [inside]);
  return listen(
    document,
    type,
    (event) => {
      const target = event.target as Node;
      if (!elements().some((element) => element && holds(element, target))) callback(event);
    },
    { capture: true },
  );
}

/** The time to get from a trigger to its popup, or back, in milliseconds. */
const LEAVE_DELAY = 150;

/** Calls back a while after the pointer has left an element and all popups that belong to it. */
export function whenPointerLeaves(element: Element, callback: () => void): Release {
  let timer = 0;
  const stop = listen(document, 'mouseover', (event) => {
    window.clearTimeout(timer);
    if (!holds(element, event.target as Node)) timer = window.setTimeout(callback, LEAVE_DELAY);
  });
  return () => {
    window.clearTimeout(timer);
    stop();
  };
}
