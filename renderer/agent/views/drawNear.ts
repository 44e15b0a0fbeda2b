import type { RefObject } from 'react';

/** The browser lays out no part further away than that. */
const MARGIN = '1500px 0px';

/**
 * Has what comes near the visible part of `scroller` drawn: one element after the other between the frames, so that
 * scrolling stays smooth, and the nearest first, so that after a long way nobody waits for what was passed on it.
 */
export class NearElements {
  readonly #waiting = new Map<Element, () => void>();
  readonly #near = new Set<Element>();
  #observer?: IntersectionObserver;
  #drawing?: Element;
  #frame = 0;

  constructor(private readonly scroller: RefObject<HTMLElement | null>) {}

  /** Calls `draw` once when `element` is near. The function returned is for when it is drawn, or gone. */
  readonly watch = (element: Element, draw: () => void): (() => void) => {
    this.#observer ??= new IntersectionObserver(this.#hear, { root: this.scroller.current, rootMargin: MARGIN });
    this.#observer.observe(element);
    this.#waiting.set(element, draw);
    return () => {
      this.#observer?.unobserve(element);
      this.#waiting.delete(element);
      this.#near.delete(element);
      if (this.#drawing === element) this.#drawing = undefined;
    };
  };

  readonly #hear = (entries: IntersectionObserverEntry[]) => {
    for (const { isIntersecting, target } of entries) {
      if (isIntersecting && this.#waiting.has(target)) this.#near.add(target);
      else this.#near.delete(target);
    }
    this.#goOn();
  };

  #goOn(): void {
    if (this.#near.size && !this.#frame) this.#frame = requestAnimationFrame(this.#drawNext);
  }

  readonly #drawNext = () => {
    this.#frame = 0;
    if (!this.#drawing) {
      this.#drawing = this.#nearest();
      if (this.#drawing) this.#waiting.get(this.#drawing)?.();
    }
    this.#goOn();
  };

  #nearest(): Element | undefined {
    const view = this.scroller.current?.getBoundingClientRect();
    if (!view) return undefined;
    const distance = (element: Element) => {
      const { top, bottom } = element.getBoundingClientRect();
      return Math.max(top - view.bottom, view.top - bottom, 0);
    };
    const found = Array.from(this.#near, (element) => ({ element, distance: distance(element) }));
    return found.sort((one, other) => one.distance - other.distance)[0]?.element;
  }
}
