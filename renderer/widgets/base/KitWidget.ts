import '../theme.css';
import './base.css';
import { type ClassValue, classNamesOf, cls } from './cls';
import { getPrefix } from './config';
import { listen, type Release } from './events';

/**
 * What all widgets share: the caller's options over the defaults, the class prefix, one root element, and an end
 * that runs once and takes back everything that the widget has added to the page.
 */
export abstract class KitWidget<Options extends object> {
  readonly options: Options;
  protected readonly _prefix = getPrefix();
  protected _root: HTMLElement | null = null;
  protected _destroyed = false;
  private readonly _owned: Release[] = [];

  protected constructor(defaults: Partial<Options>, options: Options | undefined) {
    this.options = { ...defaults, ...options } as Options;
  }

  get rootElement(): HTMLElement {
    return this._root!;
  }

  get nativeElement(): HTMLElement {
    return this._root!;
  }

  destroy(): void {
    if (this._destroyed) return;
    this._destroyed = true;
    this._unbindEvents();
    // News may still arrive: the setters go on writing into elements that nobody sees.
    this._root?.remove();
  }

  /** Calls the function when the widget is destroyed, or at once when that has happened. */
  protected own(release: Release): Release {
    if (this._destroyed) release();
    else this._owned.push(release);
    return release;
  }

  protected listen: typeof listen = (target, type, handler, options) =>
    this.own(listen(target, type, handler, options));

  protected _unbindEvents(): void {
    for (const release of this._owned.splice(0).reverse()) release();
  }

  /** The class names of suffixes such as "-btn" and { "-btn-sm": small }, each with the prefix. */
  protected _cls(...suffixes: ClassValue[]): string {
    return classNamesOf(...suffixes)
      .map((suffix) => this._prefix + suffix)
      .join(' ');
  }

  protected _addClasses(element: Element, ...names: ClassValue[]): void {
    element.classList.add(...classNamesOf(...names));
  }

  /** A new element with the prefixed class suffixes. */
  protected _element<Tag extends keyof HTMLElementTagNameMap>(
    tag: Tag,
    suffixes: ClassValue,
    extra?: ClassValue,
  ): HTMLElementTagNameMap[Tag] {
    const element = document.createElement(tag);
    const names = cls(this._cls(suffixes), extra);
    if (names) element.className = names;
    return element;
  }
}
