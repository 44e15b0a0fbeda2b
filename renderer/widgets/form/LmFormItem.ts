/*
 * Lays out one form row and keeps its value, its rules and the error on show. The row does not
 * read the owner's control: the owner puts that into `controlContainer` and passes values in
 * through `setValue`. `validate` runs the rules on the stored value and shows the first error, now
 * or when a promise settles. A turn counter, raised by each check, each new value and `destroy`,
 * keeps late answers off the row. A form, if given, supplies label settings and destroys its rows
 * along with itself.
 */
import type { ClassValue } from '../base/cls';
import { type Content, hasContent, renderContent } from '../base/content';
import { KitWidget } from '../base/KitWidget';
import { applyElementStyles, type StyleRecord } from '../base/styles';
import { labelPlace } from '../base/ValueWidget';
import type { LmForm } from './LmForm';
import { checkRules, type Rule } from './rules';

export interface FormItemOptions {
  label?: string;
  name?: string;
  rules?: readonly Rule[];
  initialValue?: unknown;
  tooltip?: string;
  /** A note under the control. */
  extra?: Content;
  colon?: boolean;
  labelAlign?: 'left' | 'right';
  labelWidth?: number | string;
  /**
   * The row registers here when built and takes label settings it lacks itself from this form.
   */
  form?: LmForm | null;
  className?: ClassValue;
  style?: StyleRecord | null;
}

/** One row of a form: a label, the place for the owner's control, and the line for its error. */
export class LmFormItem extends KitWidget<FormItemOptions> {
  readonly controlContainer: HTMLElement;
  private readonly _explain: HTMLElement;
  private _value: unknown;
  /** Counts up when an answer that is still on its way no longer matters. */
  private _turn = 0;

  constructor(container: Node, options?: FormItemOptions) {
    super({ label: '', name: '', rules: [] }, options);
    const { label, extra, initialValue, form, className, style } = this.options;
    this._value = initialValue;
    form?.registerItem(this);

    this._root = this._element('div', '-form-item', className);
    applyElementStyles(this._root, style);
    // Created before the label, which is tied to it in `_renderLabel`.
    this.controlContainer = this._element('div', '-form-item-control-input');
    if (label) this._root.append(this._renderLabel(label));
    const control = this._element('div', '-form-item-control');
    control.append(this.controlContainer);
    if (hasContent(extra)) {
      const note = this._element('div', '-form-item-extra');
      renderContent(note, extra);
      control.append(note);
    }
    this._explain = this._element('div', '-form-item-explain');
    this._explain.setAttribute('role', 'alert');
    control.append(this._explain);
    this._root.append(control);
    // Starts the row with its error line hidden. It needs `_explain` to be set.
    this._showError('');
    container.appendChild(this._root);
  }

  getValue(): unknown {
    return this._value;
  }

  /** Clears the error of the value before, and checks nothing. */
  setValue(value: unknown): void {
    this._value = value;
    // Makes an answer about the former value come too late to be shown.
    this._turn++;
    this._showError('');
  }

  reset(): void {
    this.setValue(this.options.initialValue);
  }

  /** The error texts, or nothing when the value passes; a promise of these when a rule needs one. */
  validate(): string[] | undefined | Promise<string[] | undefined> {
    const { rules, label, name } = this.options;
    // Two checks in a row get, say, turns 1 and 2. If the first answers last, it finds the counter
    // at 2 and shows nothing, but its caller still receives the errors.
    const turn = ++this._turn;
    const finish = (errors: string[]) => {
      if (turn === this._turn) this._showError(errors[0] ?? '');
      return errors.length > 0 ? errors : undefined;
    };
    const errors = checkRules(this._value, rules ?? [], label || name || '');
    // Rules that answer at once give a plain result, with the error already on show when
    // `validate` returns.
    return Array.isArray(errors) ? finish(errors) : errors.then(finish);
  }

  override destroy(): void {
    // An answer that arrives after this no longer touches the row.
    this._turn++;
    this.options.form?.unregisterItem(this);
    super.destroy();
  }

  private _renderLabel(text: string): HTMLElement {
    // The row's own `colon` comes first, then the form's, then true.
    const { form, rules, colon = form?.options.colon ?? true } = this.options;
    const isLeft = this.options.labelAlign === 'left' || form?.options.labelAlign === 'left';
    const box = this._element('div', ['-form-item-label', { '-form-item-label-left': isLeft }]);
    const width = this.options.labelWidth ?? form?.options.labelWidth;
    // A number means pixels, so 90 becomes "90px"; text is taken as a CSS width.
    if (width != null) box.style.width = typeof width === 'number' ? `${width}px` : width;

    const label = document.createElement('label');
    if (rules?.some((rule) => rule.required)) {
      const mark = this._element('span', '-form-item-required');
      mark.textContent = '*';
      // The star is for the eye only and is kept from screen readers.
      mark.ariaHidden = 'true';
      label.append(mark);
    }
    label.append(text);
    labelPlace(this.controlContainer, label);
    // Some labels bring their own.
    if (colon && !/[:：]\s*$/.test(text)) {
      const sign = this._element('span', '-form-item-colon');
      sign.textContent = ':';
      sign.ariaHidden = 'true';
      label.append(sign);
    }
    box.append(label);
    return box;
  }

  /**
   * An empty text means no error: the line is hidden and the error class goes.
   */
  private _showError(text: string): void {
    this._explain.textContent = text;
    this._explain.hidden = text === '';
    this._root?.classList.toggle(this._cls('-form-item-has-error'), text !== '');
  }
}
