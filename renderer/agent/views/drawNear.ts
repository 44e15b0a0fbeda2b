import {
  createContext,
  type RefObject,
  startTransition,
  useContext,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import { atNextFrame } from './useChatState';

/** The browser lays out no part further away than that. */
const MARGIN = '1500px 0px';

/** So many elements of a conversation are drawn ahead at most: each one takes memory. */
const AHEAD = 1000;

/** What a frame must have left for an element that nobody waits for. */
const SPARE_MS = 9;

/**
 * Has what comes near the visible part of `scroller` drawn: one element after the other between the frames, so that
 * scrolling stays smooth, and the nearest first, so that after a long way nobody waits for what was passed on it.
 * While the page has nothing to do, the others follow from the end back, so that scrolling meets them drawn.
 */
export class NearElements {
  readonly #waiting = new Map<Element, () => void>();
  /** Those of them that are drawn ahead. */
  readonly #early = new Set<Element>();
  readonly #near = new Set<Element>();
  #observer?: IntersectionObserver;
  #drawing?: Element;
  #frame = 0;
  #idle = 0;
  #ahead = 0;
  /** Where an element was drawn ahead: it has no layout yet. */
  #rough?: Element | null;

  constructor(private readonly scroller: RefObject<HTMLElement | null>) {}

  /**
   * Calls `draw` once when `element` is near, or before that if it `isEarly`. The function returned is for when it is drawn,
   * or gone.
   */
  readonly watch = (element: Element, draw: () => void, isEarly = true): (() => void) => {
    const root = this.scroller.current;
    this.#observer ??= new IntersectionObserver(this.#hear, { root, rootMargin: MARGIN, scrollMargin: MARGIN });
    this.#observer.observe(element);
    if (!this.#waiting.size) this.#ahead = 0; // another conversation
    this.#waiting.set(element, draw);
    if (isEarly) this.#early.add(element);
    this.#goOn();
    return () => {
      this.#observer?.unobserve(element);
      this.#waiting.delete(element);
      this.#early.delete(element);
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
    if (this.#near.size) this.#frame ||= requestAnimationFrame(this.#drawNext);
    else if (this.#early.size && this.#ahead < AHEAD) this.#idle ||= requestIdleCallback(this.#drawAhead);
  }

  readonly #drawNext = () => {
    this.#frame = 0;
    if (!this.#drawing) {
      this.#drawing = this.#nearest();
      if (this.#drawing) this.#waiting.get(this.#drawing)?.();
    }
    this.#goOn();
  };

  readonly #drawAhead = (idle: IdleDeadline) => {
    this.#idle = 0;
    if (!this.#drawing && !this.#near.size && idle.timeRemaining() > SPARE_MS) {
      // The browser lays out what is out of sight when it is asked where that is.
      this.#rough?.firstElementChild?.getBoundingClientRect();
      const element = [...this.#early].at(-1);
      this.#drawing = element;
      this.#rough = element?.parentElement;
      this.#ahead += 1;
      if (element) this.#waiting.get(element)?.();
    }
    this.#goOn();
  };

  #nearest(): Element | undefined {
    const view = this.scroller.current?.getBoundingClientRect() ?? new DOMRect(0, 0, innerWidth, innerHeight);
    const distance = (element: Element) => {
      const { top, bottom } = element.getBoundingClientRect();
      return Math.max(top - view.bottom, view.top - bottom, 0);
    };
    const found = Array.from(this.#near, (element) => ({ element, distance: distance(element) }));
    return found.sort((one, other) => one.distance - other.distance)[0]?.element;
  }
}

/** Of the conversation around it, or of the whole page. */
export const NearContext = createContext(new NearElements({ current: null }).watch);

interface DrawnNear {
  place: RefObject<HTMLDivElement | null>;
  isDrawn: boolean;
}

/** What is not drawn from the beginning has its place held, by the element of `place`, until that comes near. */
export function useDrawnNear(isEager: boolean, { isEarly = true } = {}): DrawnNear {
  const watch = useContext(NearContext);
  const place = useRef<HTMLDivElement>(null);
  const [isDrawn, setDrawn] = useState(isEager);
  useEffect(() => {
    const draw = () => startTransition(() => setDrawn(true));
    return isDrawn || !place.current ? undefined : watch(place.current, draw, isEarly);
  }, [isDrawn, watch, isEarly]);
  return { place, isDrawn };
}

/** Gives what takes long a task of its own: false until so many frames have begun. */
export function useLater(frames: number): boolean {
  const [left, setLeft] = useState(frames);
  useLayoutEffect(() => (left ? atNextFrame(() => flushSync(() => setLeft(left - 1))) : undefined), [left]);
  return left === 0;
}
