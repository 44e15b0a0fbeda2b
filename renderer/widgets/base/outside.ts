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
 * Calls back for every press (or click) that lies in none of the elements, also in a page that is shown in a frame. It
 * looks at the event before any element sees it, so nobody can hide a press from it, and the click that starts the
 * watch does not count.
 */
export function clickOutside(
  inside: Inside | (() => Inside[]),
  callback: (target: Element, event: UIEvent) => void,
  type: 'pointerdown' | 'click' = 'pointerdown',
): Release {
  const elements = () => (typeof inside === 'function' ? inside() : [inside]);
  const check = (target: Element, event: UIEvent) => {
    if (!elements().some((element) => element && holds(element, target))) callback(target, event);
  };
  const releases = [
    listen(document, type, (event) => check(event.target as Element, event), { capture: true }),
    // A press in a frame is heard only there, but it takes the focus from this page.
    listen(window, 'blur', (event) => {
      const { activeElement } = document;
      if (activeElement instanceof HTMLIFrameElement) check(activeElement, event);
    }),
  ];
  return () => {
    for (const release of releases) release();
  };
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
