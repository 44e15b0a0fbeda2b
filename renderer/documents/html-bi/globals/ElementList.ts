/*
 * Gives scripts of pages a list of elements on which calls can be chained. `findElements` is the
 * way in, and `elementsOf` turns a selector, markup, a node or another list into elements for the
 * constructor. Moves through the tree go by `#around` to a new list, while writes go by `each` and
 * return the same one, so a chain can go on; reads hand out a plain value and end it. `on` and
 * `off` share `listeners`, by which a handler leads back to what was really added.
 */
import { h } from '../../../widgets/base/h';
import { applyElementStyles, type StyleRecord } from '../../../widgets/base/styles';
import { pageElements } from '../../../widgets/frame/pageMarkup';

type Handler = (this: HTMLElement, event: Event) => unknown;
export type Source = string | Node | ArrayLike<Node>;

/**
 * Empty pieces have to go, as classList throws on an empty name: ' b  c ' gives ['b', 'c'], and ''
 * gives no names at all.
 */
const wordsIn = (names: string): string[] => names.split(/\s+/).filter(Boolean);

function elementsOf(source: Source): HTMLElement[] {
  if (typeof source !== 'string') {
    const nodes = source instanceof Node ? [source] : Array.from(source);
    // Text nodes, comments and the document itself are nodes but no HTMLElements, so they drop out
    // here.
    return nodes.filter((node) => node instanceof HTMLElement);
  }
  // What begins with < and ends with > is markup, even over several lines; other strings are
  // selectors. Only top-level elements are taken, so text between them is lost.
  if (/^\s*<.*>\s*$/s.test(source)) return [...pageElements(source).children] as HTMLElement[];
  return [...document.querySelectorAll<HTMLElement>(source)];
}

/** What `on` has made of a handler. */
const listeners = new WeakMap<Handler, (event: Event) => void>();

/** What scripts of pages find, make and change there. What reads tells of the first element, what writes goes to all. */
export class ElementList {
  /**
   * The length and the numbered places make the list array-like: Array.from can read it, and it
   * can be the source of another list.
   */
  readonly length: number;
  readonly [place: number]: HTMLElement;

  constructor(source: Source) {
    // The Set keeps the first of each element, in order. Three entries of one list have one parent
    // between them, not three.
    const elements = [...new Set(elementsOf(source))];
    this.length = elements.length;
    Object.assign(this, elements);
  }

  /**
   * Goes over a copy of the list, with the element as `this`. A `run` that returns false ends the
   * loop, so callbacks whose result means something else must hide it with `void`.
   */
  each(run: (this: HTMLElement, place: number, element: HTMLElement) => unknown): this {
    for (const [place, element] of Array.from(this).entries()) if (run.call(element, place, element) === false) break;
    return this;
  }

  /**
   * Collects what `other` finds from each element, drops the nulls of those without such a
   * neighbour, and keeps what fits the selector. An undefined selector becomes '*', which fits
   * all.
   */
  #around(other: (element: HTMLElement) => Iterable<Element | null>, selector = '*'): ElementList {
    const found = Array.from(this).flatMap((element) => [...other(element)]);
    return new ElementList(found.filter((element) => element !== null).filter((element) => element.matches(selector)));
  }

  find(selector: string) {
    return this.#around((element) => element.querySelectorAll(selector));
  }

  children(selector?: string) {
    return this.#around(({ children }) => children, selector);
  }

  parent(selector?: string) {
    return this.#around(({ parentElement }) => [parentElement], selector);
  }

  /**
   * The search begins with the element itself, so one that fits is its own closest.
   */
  closest(selector: string) {
    return this.#around((element) => [element.closest(selector)]);
  }

  next(selector?: string) {
    return this.#around(({ nextElementSibling }) => [nextElementSibling], selector);
  }

  prev(selector?: string) {
    return this.#around(({ previousElementSibling }) => [previousElementSibling], selector);
  }

  /**
   * Negative places count from the end. For -1 the end of the slice would be 0 and leave nothing,
   * so it becomes undefined: slice(-1) is the last element. A place beyond the list gives an empty
   * one.
   */
  eq(place: number) {
    return new ElementList(Array.from(this).slice(place, place + 1 || undefined));
  }

  is(selector: string): boolean {
    return Array.from(this).some((element) => element.matches(selector));
  }

  /**
   * Reads or writes, depending on whether a value was given. Only undefined means reading, so '',
   * 0 and null are written. Reading from an empty list gives undefined.
   */
  #value<Value>(
    value: Value | undefined,
    read: (first: HTMLElement) => unknown,
    write: (element: HTMLElement, value: Value) => unknown,
  ): unknown {
    if (value === undefined) return this[0] && read(this[0]);
    return this.each((_, element) => void write(element, value));
  }

  text(text?: string | number) {
    return this.#value(
      text,
      ({ textContent }) => textContent,
      (element, own) => h(element).innerText(own),
    );
  }

  /**
   * The markup is made into nodes once for each element, since a node can stand in only one place.
   */
  html(markup?: string) {
    return this.#value(
      markup,
      ({ innerHTML }) => innerHTML,
      (element, own) => element.replaceChildren(pageElements(own)),
    );
  }

  val(value?: string | number) {
    return this.#value(
      value,
      (element) => h(element).val(),
      (element, own) => h(element).val(own),
    );
  }

  attr(name: string, value?: string | number | null) {
    return this.#value(
      value,
      (element) => element.getAttribute(name),
      (element, own) => h(element).attr(name, own),
    );
  }

  /**
   * A record of styles is written to all elements; a name alone reads the computed value of the
   * first, so rules of style sheets count too.
   */
  css(styles: string | StyleRecord, value?: string | number): unknown {
    if (typeof styles !== 'string') return this.each((_, element) => applyElementStyles(element, styles));
    return this.#value(
      value,
      (element) => getComputedStyle(element).getPropertyValue(styles),
      (element, own) => applyElementStyles(element, { [styles]: own }),
    );
  }

  addClass(names: string) {
    return this.each((_, { classList }) => classList.add(...wordsIn(names)));
  }

  removeClass(names: string) {
    return this.each((_, { classList }) => classList.remove(...wordsIn(names)));
  }

  /**
   * Without `isOn` each element flips for itself; true only adds and false only removes. `toggle`
   * returns false where the class is gone, which would stop `each` but for the `void`.
   */
  toggleClass(name: string, isOn?: boolean) {
    return this.each((_, { classList }) => void classList.toggle(name, isOn));
  }

  hasClass(name: string): boolean {
    return Array.from(this).some(({ classList }) => classList.contains(name));
  }

  show() {
    return this.css({ display: '' });
  }

  hide() {
    return this.css({ display: 'none' });
  }

  /**
   * Markup is parsed anew for each element, so each gets its own copy. A node that exists already
   * is moved from one to the next and ends up in the last.
   */
  append(source: Source) {
    return this.each((_, element) => element.append(...elementsOf(source)));
  }

  prepend(source: Source) {
    return this.each((_, element) => element.prepend(...elementsOf(source)));
  }

  empty() {
    return this.each((_, element) => element.replaceChildren());
  }

  remove() {
    return this.each((_, element) => element.remove());
  }

  /** With a selector it hears of the elements within that fit, also of those that come later. */
  on(types: string, selector: string | Handler, handler?: Handler) {
    const own = typeof selector === 'string' ? handler! : selector;
    const listener = (event: Event) => {
      const { target, currentTarget } = event;
      // The selector is tried when the event arrives, from its target upwards, so a click on
      // something inside an entry still finds the entry. Without a selector it is the element that
      // listens.
      const at = typeof selector === 'string' ? (target as Element).closest<HTMLElement>(selector) : currentTarget;
      // The handler gets the found element as `this`. Returning false stops what the browser would
      // do, but the event goes on to other listeners.
      if (at && own.call(at as HTMLElement, event) === false) event.preventDefault();
    };
    listeners.set(own, listener);
    return this.each((_, element) => {
      for (const type of wordsIn(types)) element.addEventListener(type, listener);
    });
  }

  off(types: string, handler: Handler) {
    // The elements were given the wrapper that `on` made, and removeEventListener needs that same
    // function. A handler that `on` has never had is tried as it is.
    const listener = listeners.get(handler) ?? handler;
    return this.each((_, element) => {
      for (const type of wordsIn(types)) element.removeEventListener(type, listener);
    });
  }
}

/** A function runs at once: the page stands there already. */
export function findElements(source: Source | (() => void)): ElementList {
  if (typeof source !== 'function') return new ElementList(source);
  source();
  return new ElementList(document);
}
