/*
 * A number field that keeps text and value apart while the user types. Each input event parses and
 * clamps the text: a number that clamping leaves alone is stored at once unless `lazy` is set, and
 * others wait for a commit by change, blur, Enter or a step. A commit rewrites the text through
 * `_setValue`. Both ways end in `_store`, which alone replaces the value, refreshes the ARIA state
 * and the handlers and reports a change. Values from the owner go the same way without a report.
 */
import type { CleanHtml } from '../../kernel/html/markup';
import './input-number.css';
import { decimalsOf, typedNumber } from '../../kernel/numbers';
import type { ClassValue } from '../base/cls';
import { type Content, hasContent, renderContent } from '../base/content';
import { listenText } from '../base/events';
import { applyFieldLook, type FieldLook, type FieldStatus } from '../base/field';
import { DOWN_OUTLINED_SVG, icon, UP_OUTLINED_SVG } from '../base/icons';
import { applyElementStyles, type StyleRecord } from '../base/styles';
import { type ValueOptions, ValueWidget } from '../base/ValueWidget';

/**
 * Null stands for an empty field. NaN does not get in, since `_clamp` answers it with the present
 * value.
 */
type NumberValue = number | null;

export interface InputNumberOptions extends FieldLook, ValueOptions {
  min?: number | null;
  max?: number | null;
  step?: number;
  /** Number of decimals; without it a typed number is not rounded. */
  precision?: number | null;
  /** The buttons that step up and down. */
  controls?: boolean;
  value?: NumberValue | string;
  defaultValue?: NumberValue | string;
  placeholder?: string;
  prefix?: Content;
  /** The shown text of a value. */
  formatter?: ((value: NumberValue) => string) | null;
  /** The value of a typed text. */
  parser?: ((text: string) => number | string | null | undefined) | null;
  readOnly?: boolean;
  /** A typed number counts only when the user has finished it. */
  lazy?: boolean;
  className?: ClassValue;
  style?: StyleRecord;
  onChange?: ((value: NumberValue) => void) | null;
  /** The value while it is typed. */
  onInput?: ((value: NumberValue) => void) | null;
  /**
   * Called after `onChange`. The offset is the step without the direction: going down by 5 gives
   * offset 5 and type "down".
   */
  onStep?: ((value: number, info: { offset: number; type: 'up' | 'down' }) => void) | null;
  onBlur?: ((event: FocusEvent) => void) | null;
  onPressEnter?: ((event: KeyboardEvent) => void) | null;
}

export class LmInputNumber extends ValueWidget<NumberValue, InputNumberOptions> {
  private _value: NumberValue = null;
  private _input!: HTMLInputElement;
  private _up: HTMLElement | null = null;
  private _down: HTMLElement | null = null;
  /**
   * True from an input event until `_setValue` writes the text. While it is false `_commit` does
   * nothing, so leaving an untouched field does not rewrite it.
   */
  private _typing = false;
  /**
   * True while the error look is the widget's own, so that `_setValue` knows to bring back the
   * owner's status.
   */
  private _isMarked = false;

  constructor(container: Node, options?: InputNumberOptions) {
    super({ step: 1, controls: true, size: 'middle', variant: 'outlined' }, options);
    // This has to wait for `super` to return: the field initialisers run then and would set `_up`
    // and `_down` back to null. `_bindEvents` in turn needs the elements made here.
    this._render(container);
    container.appendChild(this.rootElement);
    this._bindEvents();
  }

  /** The text field itself; `rootElement` is the box around it. */
  override get nativeElement(): HTMLInputElement {
    return this._input;
  }

  getValue(): NumberValue {
    return this._value;
  }

  setValue(value: NumberValue | string | undefined): void {
    const next = this._clamp(value);
    // What is being typed, such as "-0" on the way to "-0.5", stays when the owner gives back what it has heard of.
    if (!this._typing || this._isMarked || next !== this._value) this._setValue(next, false);
  }

  /** Takes other bounds. The value stays as it is until it is changed. */
  setBounds(bounds: Pick<InputNumberOptions, 'min' | 'max' | 'step'>): void {
    // Only keys that are present are copied: `{ max: 5 }` keeps the old minimum, and `{}` merely
    // writes the ARIA bounds from the options.
    Object.assign(this.options, bounds);
    const { min, max } = this.options;
    this._input.ariaValueMin = min == null ? null : String(min);
    this._input.ariaValueMax = max == null ? null : String(max);
    this._updateHandlerState();
  }

  setDisabled(disabled: boolean): void {
    // `_step` reads this option. The handlers are spans, which take clicks even when the input is
    // disabled.
    this.options.disabled = disabled;
    this._input.disabled = disabled;
    this.rootElement.classList.toggle(this._cls('-input-number-disabled'), disabled);
    applyFieldLook(this.rootElement, { disabled });
  }

  blur(): void {
    this._input.blur();
  }

  select(): void {
    this._input.select();
  }

  protected override _showStatus(status: FieldStatus): void {
    this._markStatus(this.rootElement, '-input-number-status', status);
    applyFieldLook(this.rootElement, { status });
  }

  private _render(container: Node): void {
    const { size, variant, controls, placeholder, readOnly, prefix, value, defaultValue } = this.options;
    const modifiers = { '-input-number-sm': size === 'small', '-input-number-lg': size === 'large' };
    this._root = this._element('div', ['-input-number', modifiers], this.options.className);
    applyFieldLook(this._root, { size, variant });
    applyElementStyles(this._root, this.options.style);

    if (hasContent(prefix)) {
      const holder = this._element('span', '-input-number-prefix');
      renderContent(holder, prefix);
      this._root.append(holder);
    }
    this._input = this._element('input', ['-input-number-input', '-field-text']);
    this._input.autocomplete = 'off';
    this._input.inputMode = 'decimal';
    this._input.placeholder = placeholder ?? '';
    this._input.readOnly = Boolean(readOnly);
    this._input.setAttribute('role', 'spinbutton');
    this._root.append(this._input);

    if (controls) {
      const handlers = this._element('div', '-input-number-handler-wrap');
      this._up = this._renderHandler('-input-number-handler-up', UP_OUTLINED_SVG);
      this._down = this._renderHandler('-input-number-handler-down', DOWN_OUTLINED_SVG);
      handlers.append(this._up, this._down);
      this._root.append(handlers);
    }
    this._setFields(container, this._input);
    this.setBounds({});
    this.setDisabled(Boolean(this.options.disabled));
    this.setStatus(this.options.status);
    // A null `value` falls through to `defaultValue`. The present value is still null here, so a
    // start value that is no number leaves the field empty.
    this._setValue(this._clamp(value ?? defaultValue), false);
  }

  private _renderHandler(suffix: string, markup: CleanHtml): HTMLElement {
    const handler = this._element('span', ['-input-number-handler', suffix]);
    handler.append(icon(markup));
    handler.setAttribute('aria-hidden', 'true');
    return handler;
  }

  private _bindEvents(): void {
    const input = this._input;
    this.own(listenText(input, () => this._onInput()));
    // Leaving an edited field fires change and then blur. The first good commit ends the typing,
    // so the second finds nothing to do.
    this.listen(input, 'change', () => this._commit());
    this.listen(input, 'blur', (event) => {
      // Committed first, so that `onBlur` can read the final value.
      this._commit();
      this.options.onBlur?.(event);
    });
    this.listen(input, 'keydown', (event) => this._onKeyDown(event));
    for (const [handler, direction] of [
      [this._up, 1],
      [this._down, -1],
    ] as const) {
      if (!handler) continue;
      // Pressing a handler leaves the focus where it is.
      this.listen(handler, 'mousedown', (event) => event.preventDefault());
      this.listen(handler, 'click', () => this._step(direction));
    }
  }

  /**
   * A typed number counts at once when it may stand as it is. Any other, which may be on its way to a good one, waits
   * until the user has finished.
   */
  private _onInput(): void {
    // Set before storing, because `onChange` may call `setValue` at once, which must then leave
    // the unfinished text alone.
    this._typing = true;
    const typed = this._parse(this._input.value);
    const value = this._clamp(typed);
    // With a minimum of 10, a typed 5 clamps to 10, differs and waits. An emptied field gives null
    // and counts at once. Text that is no number clamps to the present value, but NaN equals
    // nothing, so a present number stays.
    if (!this.options.lazy && (value === null || Number(typed) === value)) this._store(value, true);
    // Called even when nothing was stored, and with the clamped value: 5 typed under a minimum of
    // 10 gives 10.
    this.options.onInput?.(value);
  }

  private _onKeyDown(event: KeyboardEvent): void {
    // During composition these keys belong to the input method, where Enter may just accept a
    // candidate.
    if (event.isComposing) return;
    if (event.key === 'ArrowUp' || event.key === 'ArrowDown') {
      // Otherwise the browser would also move the caret.
      event.preventDefault();
      this._step(event.key === 'ArrowUp' ? 1 : -1);
    } else if (event.key === 'Enter') {
      this._commit();
      this.options.onPressEnter?.(event);
    }
  }

  private _commit(): void {
    if (!this._typing) return;
    // An empty text, null or 0 skips the number test below and goes to `_clamp`, which makes null
    // of the first two and keeps 0.
    const typed = this._parse(this._input.value);
    // What is no number stays to be corrected. The value is that of before.
    if (typed && !Number.isFinite(Number(typed))) this._mark();
    else this._setValue(this._clamp(typed), true);
  }

  /**
   * `_typing` stays true, so the same text is checked again at the next commit.
   */
  private _mark(): void {
    const { status } = this.options;
    this.setStatus('error');
    this.options.status = status; // the owner's own comes back with the next number
    this._isMarked = true;
  }

  private _parse(text: string): number | string | null | undefined {
    const { parser } = this.options;
    // NFKC makes full-width digits and signs plain but leaves the ideographic full stop, which is
    // therefore replaced by hand.
    if (parser) return parser(text.normalize('NFKC').replace(/。/g, '.').trim());
    // Blank text gives an empty string, meaning no value. Unreadable text gives the string 'NaN'
    // and not the number, which is falsy and would pass for empty in `_commit`.
    return text.trim() && (typedNumber(text) ?? 'NaN');
  }

  private _clamp(value: number | string | null | undefined): NumberValue {
    if (value == null || value === '') return null;
    let number = Number(value);
    if (!Number.isFinite(number)) return this._value;
    const { precision, min, max } = this.options;
    // Rounding comes before the bounds, so it cannot push the result past them: 0.2 with precision
    // 0 and minimum 0.5 becomes 0, then 0.5. `toFixed` throws for a precision outside 0 to 100.
    if (precision != null) number = Number(number.toFixed(precision));
    if (min != null && number < min) number = min;
    if (max != null && number > max) number = max;
    return number;
  }

  private _step(direction: 1 | -1): void {
    const { disabled, readOnly, step = 1, onStep } = this.options;
    if (disabled || readOnly) return;
    // Typed text counts first and may cause a report of its own: 30 typed over 20 and a step up
    // report 30, then 31.
    this._commit();
    const from = this._value ?? 0;
    // A sum has no more places than its parts: 0.1 + 0.2 is 0.3.
    const places = Math.min(100, Math.max(decimalsOf(from), decimalsOf(step)));
    // From 1.25 with step 0.1 the sum is cut to two places, 1.35. From 9 with step 5 and maximum
    // 10 it becomes 10.
    const value = this._clamp((from + direction * step).toFixed(places));
    if (value === null || value === this._value) return;
    this._setValue(value, true);
    onStep?.(value, { offset: step, type: direction > 0 ? 'up' : 'down' });
  }

  private _setValue(value: NumberValue, notify: boolean): void {
    // The text and these flags are settled before `_store`, whose callback may read the field or
    // set another value.
    this._typing = false;
    const { formatter, status } = this.options;
    if (this._isMarked) this.setStatus(status);
    this._isMarked = false;
    this._input.value = formatter ? formatter(value) : String(value ?? '');
    this._store(value, notify);
  }

  private _store(value: NumberValue, notify: boolean): void {
    const changed = value !== this._value;
    this._value = value;
    if (value === null) this._input.removeAttribute('aria-valuenow');
    else this._input.setAttribute('aria-valuenow', String(value));
    this._updateHandlerState();
    // Last, so that an owner who calls back from `onChange` finds the new value and handlers in
    // place.
    if (notify && changed) this.options.onChange?.(value);
  }

  private _updateHandlerState(): void {
    const { min, max } = this.options;
    const value = this._value;
    const disabled = this._cls('-input-number-handler-disabled');
    // An empty field leaves both handlers enabled. The comparison is not a plain equality because
    // `setBounds` can leave the value outside: 50 under a new maximum of 40 still disables the way
    // up.
    this._up?.classList.toggle(disabled, value !== null && max != null && value >= max);
    this._down?.classList.toggle(disabled, value !== null && min != null && value <= min);
  }
}
