/*
 * Wraps one page element so that building, styling and wiring it reads as a single chain. Setters
 * change the element at once and return the same wrapper, while reads, such as `val()` or
 * `offset()` without arguments, return a value and end the chain. The wrapper keeps no state
 * besides `el`, so several wrappers around one element agree with each other.
 */
import type { CleanHtml } from '../../kernel/html/markup';
import { classNamesOf } from './cls';
import { applyElementStyles, type StyleRecord } from './styles';

export interface Offset {
  left?: number;
  top?: number;
  width?: number;
  height?: number;
}

type Child = ElementWrapper | Node | string | number | null | undefined;
type AttributeValue = string | number | boolean | null | undefined;

const nodeOf = (child: Exclude<Child, null | undefined>): Node | string =>
  child instanceof ElementWrapper ? child.el : child instanceof Node ? child : String(child);

/** A chainable wrapper of one page element. */
export class ElementWrapper<ElementType extends HTMLElement = HTMLElement> {
  readonly el: ElementType;

  /**
   * A given element is wrapped as it is, not copied, and keeps the classes it already has.
   */
  constructor(tag: string | ElementType, className = '') {
    this.el = typeof tag === 'string' ? (document.createElement(tag) as ElementType) : tag;
    if (className) this.el.classList.add(...classNamesOf(className));
  }

  css(styles: StyleRecord): this;
  css(name: string, value: string | number | null | undefined): this;
  css(styles: StyleRecord | string, value?: string | number | null): this {
    applyElementStyles(this.el, typeof styles === 'string' ? { [styles]: value } : styles);
    return this;
  }

  cssRemoveKeys(...names: string[]): this {
    return this.css(Object.fromEntries(names.map((name) => [name, ''])));
  }

  /** Sets attributes; an absent value removes one. With a name alone it reads. */
  attr(attributes: Record<string, AttributeValue>): this;
  attr(name: string, value: AttributeValue): this;
  attr(name: string): string | null;
  /**
   * The rest parameter tells a missing value from an undefined one: `attr('title')` reads, but
   * `attr('title', undefined)` has a value list of length 1 and removes the attribute.
   */
  attr(attributes: Record<string, AttributeValue> | string, ...value: [AttributeValue?]): this | string | null {
    if (typeof attributes === 'string') {
      if (value.length === 0) return this.el.getAttribute(attributes);
      return this.attr({ [attributes]: value[0] });
    }
    for (const [name, entry] of Object.entries(attributes)) {
      // Only null and undefined remove. False is written as the text "false", and an attribute
      // such as `disabled` counts as set by its mere presence; `disabled(false)` takes it away.
      if (entry == null) this.el.removeAttribute(name);
      else this.el.setAttribute(name, String(entry));
    }
    return this;
  }

  /** Adds a listener. "click.stop" also keeps the event from the elements above. */
  on<Type extends keyof HTMLElementEventMap>(
    type: Type | `${Type}.stop`,
    handler: (event: HTMLElementEventMap[Type]) => void,
  ): this;
  on(type: string, handler: (event: Event) => void): this;
  on(type: string, handler: (event: never) => void): this {
    // "click.stop" gives the name "click" and the modifiers ["stop"], so an event whose own name
    // has a dot can't be listened to here.
    const [name = type, ...modifiers] = type.split('.');
    this.el.addEventListener(name, (event) => {
      // Comes before the handler, so the event stays here even if the handler throws. Other
      // listeners on this same element still run.
      if (modifiers.includes('stop')) event.stopPropagation();
      handler(event as never);
    });
    return this;
  }

  child(child: Child): this {
    return this.children(child);
  }

  children(...children: Child[]): this {
    // Tests for null and '' rather than for falsy values, so that the number 0 is shown.
    this.el.append(...children.filter((child) => child != null && child !== '').map((child) => nodeOf(child!)));
    return this;
  }

  removeChild(child: ElementWrapper | Node): this {
    // Throws when the node isn't a direct child of this element.
    this.el.removeChild(nodeOf(child) as Node);
    return this;
  }

  /** Sets markup that is known to be clean. All other texts go through `innerText`. */
  html(markup: CleanHtml): this {
    this.el.innerHTML = markup;
    return this;
  }

  innerHTML(markup: CleanHtml): this {
    return this.html(markup);
  }

  innerText(text: string | number): this {
    // Replaces all children, so it has to come before `child` or `children` in a chain.
    this.el.textContent = String(text);
    return this;
  }

  val(): string;
  val(value: string | number): this;
  val(value?: string | number): this | string {
    const field = this.el as unknown as HTMLInputElement;
    // An undefined value reads instead of emptying the field; that takes `val('')`.
    if (value === undefined) return field.value;
    field.value = String(value);
    return this;
  }

  hide(): this {
    this.el.style.display = 'none';
    return this;
  }

  show(): this {
    // Clears only the inline value, so the style sheet decides again how the element is displayed.
    this.el.style.display = '';
    return this;
  }

  is_show(shown: unknown): this {
    return shown ? this.show() : this.hide();
  }

  addClass(name: string): this {
    this.el.classList.add(...classNamesOf(name));
    return this;
  }

  removeClass(name: string): this {
    this.el.classList.remove(...classNamesOf(name));
    return this;
  }

  hasClass(name: string): boolean {
    return this.el.classList.contains(name);
  }

  toggle(name = 'active'): this {
    this.el.classList.toggle(name);
    return this;
  }

  className(name: string): this {
    // Drops every earlier class, those from the constructor included; `addClass` keeps them.
    this.el.className = name;
    return this;
  }

  active(flag = true, name = 'active'): this {
    this.el.classList.toggle(name, flag);
    return this;
  }

  disabled(flag = true): this {
    this.el.toggleAttribute('disabled', flag);
    // The attribute means nothing on elements such as a div, where the class alone can show the
    // state.
    this.el.classList.toggle('disabled', flag);
    return this;
  }

  contains(node: ElementWrapper | Node | null): boolean {
    return this.el.contains(node instanceof ElementWrapper ? node.el : node);
  }

  parent(): ElementWrapper | null {
    // Makes a new wrapper on each call, so compare the `el` of two parents, not the wrappers.
    return this.el.parentElement && new ElementWrapper(this.el.parentElement);
  }

  /** Reads the box within the offset parent, or places the element at the given pixels. */
  offset(): Required<Offset>;
  offset(box: Offset): this;
  offset(box?: Offset): this | Required<Offset> {
    if (box) {
      return this.css(Object.fromEntries(Object.entries(box).map(([name, value]) => [name, `${value}px`])));
    }
    // These are whole pixels that ignore transforms, unlike the values of `box`.
    const { offsetLeft, offsetTop, offsetWidth, offsetHeight } = this.el;
    return { left: offsetLeft, top: offsetTop, width: offsetWidth, height: offsetHeight };
  }

  /** The box in the viewport. */
  box(): DOMRect {
    return this.el.getBoundingClientRect();
  }
}

export function h<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  className?: string,
): ElementWrapper<HTMLElementTagNameMap[Tag]>;
export function h<ElementType extends HTMLElement>(tag: ElementType, className?: string): ElementWrapper<ElementType>;
export function h(tag: string | HTMLElement, className?: string): ElementWrapper;
export function h(tag: string | HTMLElement, className = ''): ElementWrapper {
  return new ElementWrapper(tag, className);
}
