import { getConfigValue } from './config';
import { hasContent } from './content';
import type { FieldStatus } from './field';
import { FOCUSABLE } from './focusable';
import { markValueField } from './focusReturn';
import { uniqueId } from './ids';
import { KitWidget } from './KitWidget';

export interface ValueOptions {
  /** Names the field: a text for screen readers, or the element that shows it, which then leads to the field. */
  label?: string | number | Element | null;
  disabled?: boolean;
  status?: FieldStatus | (string & {}) | null;
}

const isMark = (status: unknown): status is 'error' | 'warning' => status === 'error' || status === 'warning';

/** The labels that stand beside a place for fields. */
const labels = new WeakMap<Node, Element>();

/** Lets all fields that are built in a place take its label, unless they are given one of their own. */
export function labelPlace(place: Node, label: Element): void {
  labels.set(place, label);
}

const isNamed = (field: HTMLElement): boolean =>
  field.hasAttribute('aria-label') ||
  field.hasAttribute('aria-labelledby') ||
  field.closest('label') !== null ||
  (field.matches('button, a') && hasContent(field.textContent));

/** Lets what has been built elsewhere take the label of its place: fields without a name, and several of them together. */
export function labelContent(place: HTMLElement, label: Element): void {
  if (!hasContent(label.textContent)) return;
  const fields = [...place.querySelectorAll<HTMLElement>(FOCUSABLE)];
  label.id ||= uniqueId('label');
  if (fields.length > 1) place.role = 'group';
  for (const field of [...fields.filter((one) => !isNamed(one)), ...(fields.length > 1 ? [place] : [])]) {
    field.setAttribute('aria-labelledby', label.id);
  }
}

function labelBeside(container: Node): Element | undefined {
  for (let node: Node | null = container; node; node = node.parentNode) {
    const label = labels.get(node);
    if (label) return label;
  }
  return undefined;
}

/**
 * A widget that holds a value. Its setters may be called whenever there is news: they call nobody back, an open popup
 * stays open with the reader's place in it, and after `destroy` they do no harm.
 */
export abstract class ValueWidget<Value, Options extends ValueOptions> extends KitWidget<Options> {
  /** What the keyboard reaches, the first one first. */
  #fields: readonly HTMLElement[] = [];

  protected constructor(defaults: Partial<Options>, options: Options | undefined) {
    super({ disabled: getConfigValue('disabled') ?? false, ...defaults } as Partial<Options>, options);
  }

  abstract getValue(): Value;

  /** Shows a value; null and nothing empty the widget. */
  abstract setValue(value: Value | null | undefined): void;

  abstract setDisabled(disabled: boolean): void;

  /** "error" and "warning" mark the widget; any other value takes the mark away. */
  setStatus(status: FieldStatus | (string & {}) | null | undefined): void {
    this.options.status = status ?? '';
    const known = isMark(status) ? status : '';
    for (const field of this.#fields) {
      if (known === 'error') field.setAttribute('aria-invalid', 'true');
      else field.removeAttribute('aria-invalid');
    }
    this._showStatus(known);
  }

  focus(): void {
    this.#fields[0]?.focus();
  }

  protected _showStatus(status: FieldStatus): void {
    if (status) this.rootElement.dataset.status = status;
    else delete this.rootElement.dataset.status;
  }

  /** The class that a marked widget gives one of its parts, "lm-input-status-error". */
  protected _markStatus(element: Element | null, suffix: string, status: FieldStatus): void {
    for (const name of ['error', 'warning']) element?.classList.toggle(this._cls(`${suffix}-${name}`), status === name);
  }

  /**
   * Tells what the keyboard reaches, and names it by the label given or found beside the container. Of several fields
   * each adds what it stands for itself. Without a container they name themselves.
   */
  protected _setFields(container: Node | null, ...fields: HTMLElement[]): void {
    this.#fields = fields;
    for (const field of fields) markValueField(field);
    if (!container) return;
    const { placeholder } = this.options as { placeholder?: unknown };
    const label = this.options.label ?? labelBeside(container) ?? (typeof placeholder === 'string' ? placeholder : '');
    if (!hasContent(label)) return;
    for (const field of fields) {
      const own = fields.length > 1 ? (field.getAttribute('placeholder') ?? '') : '';
      if (label instanceof Element) {
        label.id ||= uniqueId('label');
        field.id ||= uniqueId('field');
        if (own) field.setAttribute('aria-label', own);
        field.setAttribute('aria-labelledby', own ? `${label.id} ${field.id}` : label.id);
      } else field.setAttribute('aria-label', `${label} ${own}`.trim());
    }
    if (!(label instanceof Element)) return;
    this.listen(label as HTMLElement, 'click', (event) => {
      // Of several fields beside one label the first one takes the focus.
      if (event.defaultPrevented) return;
      event.preventDefault();
      this.focus();
    });
  }

  /** A panel that stays open while the widget is disabled takes no input. */
  protected _guard(panel: HTMLElement): void {
    const refuse = (event: Event) => {
      if (!this.options.disabled) return;
      event.stopPropagation();
      // The keys that leave the panel and the press that keeps the focus in it go on working.
      if (event.type === 'click' || event.type === 'beforeinput') event.preventDefault();
    };
    for (const type of ['pointerdown', 'click', 'keydown', 'beforeinput'] as const) {
      this.listen(panel, type, refuse, { capture: true });
    }
  }
}
