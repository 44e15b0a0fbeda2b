/*
 * Builds a single-line text field once, in the constructor: the native input, around it a wrapper
 * for icons, count and affixes if the options ask for one, and around that a wrapper for addons.
 * Edits by the user come in as native events, which refresh the clear icon and the count and go on
 * to the callbacks in the options. The owner's setValue takes the same refresh but calls no
 * callback. The text itself lives in the native input, while the disabled and read-only checks
 * read the options.
 */
import './input.css';
import type { ClassValue } from '../base/cls';
import { type Content, hasContent, renderContent } from '../base/content';
import { listenText } from '../base/events';
import { applyFieldLook, type FieldLook, type FieldStatus } from '../base/field';
import { CLOSE_SVG, drawing, EYE_INVISIBLE_OUTLINED_SVG, EYE_OUTLINED_SVG, icon } from '../base/icons';
import { applyElementStyles, type StyleRecord } from '../base/styles';
import { type ValueOptions, ValueWidget } from '../base/ValueWidget';

export interface InputOptions extends FieldLook, ValueOptions {
  /** "password" adds the toggle that shows the text. */
  type?: string;
  placeholder?: string;
  defaultValue?: string | number | null;
  /**
   * Wins over defaultValue when the field is built; null counts as absent.
   */
  value?: string | number | null;
  readOnly?: boolean;
  allowClear?: boolean;
  /** Longer texts are marked, not cut. */
  maxLength?: number;
  /**
   * Shows "6 / 5" for six characters with a maxLength of 5, and just "6" without one.
   */
  showCount?: boolean;
  /** A text, an element, or the markup of an icon. */
  prefix?: Content;
  suffix?: Content;
  addonBefore?: Content;
  addonAfter?: Content;
  className?: ClassValue;
  classNames?: { root?: ClassValue; input?: ClassValue };
  style?: StyleRecord;
  styles?: { root?: StyleRecord; input?: StyleRecord };
  /** Every edit of the text, and the clear icon. */
  onInput?: ((text: string) => void) | null;
  /** An edit that the user has finished. */
  onChange?: ((text: string, event: Event) => void) | null;
  onFocus?: ((event: FocusEvent) => void) | null;
  onBlur?: ((event: FocusEvent) => void) | null;
  /**
   * Left out for an Enter that belongs to an input method.
   */
  onPressEnter?: ((event: KeyboardEvent) => void) | null;
}

export class LmInput extends ValueWidget<string, InputOptions> {
  private _input!: HTMLInputElement;
  /**
   * Both wrappers stay null when no option needs them, so whatever touches them has to allow for
   * that.
   */
  private _affixWrapper: HTMLElement | null = null;
  private _groupWrapper: HTMLElement | null = null;
  private _clearIcon: HTMLElement | null = null;
  private _count: HTMLElement | null = null;
  private _passwordIcon: HTMLElement | null = null;
  private _passwordVisible = false;
  /** Nothing was typed since the clear icon reported its change: the browser's own event would report it again. */
  private _justCleared = false;
  /** The text as it was before an input method began, while that is at work. */
  private _textBefore: string | null = null;

  constructor(container: Node, options?: InputOptions) {
    super({ type: 'text', size: 'middle', variant: 'outlined', status: '' }, options);
    // Rendering comes first, because _bindEvents listens on the icons that it creates.
    this._render(container);
    container.appendChild(this.rootElement);
    this._bindEvents();
  }

  /** The text field itself; `rootElement` is the box around it. */
  override get nativeElement(): HTMLInputElement {
    return this._input;
  }

  getValue(): string {
    return this._input.value;
  }

  /**
   * Null and undefined empty the field. Outside a composition _textBefore is null, which no string
   * equals, so the text is then written. If a composition began on "ab", setValue('ab') is ignored
   * and setValue('') still goes through.
   */
  setValue(value: string | number | null | undefined): void {
    const text = value == null ? '' : String(value);
    // An owner that only repeats itself would break off what an input method is putting together.
    if (text === this._textBefore) return;
    this._input.value = text;
    this._updateText();
  }

  setDisabled(disabled: boolean): void {
    // The option is set before the rest, since _updateClearIcon below reads it, as do the handlers
    // of the clear icon and the password toggle.
    this.options.disabled = disabled;
    this._input.disabled = disabled;
    this._input.classList.toggle(this._cls('-input-disabled'), disabled);
    this._affixWrapper?.classList.toggle(this._cls('-input-disabled'), disabled);
    this._affixWrapper?.classList.toggle(this._cls('-input-affix-wrapper-disabled'), disabled);
    this._groupWrapper?.classList.toggle(this._cls('-input-group-wrapper-disabled'), disabled);
    applyFieldLook(this._box, { disabled });
    this._updateClearIcon();
  }

  blur(): void {
    this._input.blur();
  }

  select(): void {
    this._input.select();
  }

  protected override _showStatus(status: FieldStatus): void {
    for (const part of [this._input, this._affixWrapper, this._groupWrapper]) {
      this._markStatus(part, '-input-status', status);
    }
    this._markStatus(this._groupWrapper, '-input-group-wrapper-status', status);
    applyFieldLook(this._box, { status });
  }

  /**
   * The element that carries the look of the field. It changes from the input to the wrapper in
   * _renderAffixes, so the look is applied after that.
   */
  private get _box(): HTMLElement {
    return this._affixWrapper ?? this._input;
  }

  private _render(container: Node): void {
    const { type, size, variant, placeholder, readOnly, disabled, status, value, defaultValue } = this.options;
    const { className, classNames, style, styles } = this.options;
    this._input = this._element('input', '-input-input', classNames?.input);
    this._input.type = type || 'text';
    this._input.placeholder = placeholder ?? '';
    this._input.readOnly = Boolean(readOnly);
    applyElementStyles(this._input, styles?.input);
    // A browser throws when a script gives a file input a non-empty value.
    if (type !== 'file') this._input.value = String(value ?? defaultValue ?? '');

    this._renderAffixes();
    this._renderAddons();
    applyFieldLook(this._box, { size, variant });

    // The outermost element that was built is the root: the group wrapper, else the affix wrapper,
    // else the bare input.
    this._root = this._groupWrapper ?? this._box;
    const modifiers = { '-input-sm': size === 'small', '-input-lg': size === 'large' };
    this._addClasses(this._root, this._cls('-input', `-input-${variant}`, modifiers), className, classNames?.root);
    applyElementStyles(this._root, style);
    applyElementStyles(this._root, styles?.root);
    this._setFields(container, this._input);
    this.setStatus(status);
    this.setDisabled(Boolean(disabled));
    // setDisabled has refreshed the clear icon already, but the count and the mark for a text over
    // the maximum still need their first state.
    this._updateText();
  }

  /**
   * The order of the appends is the order on screen: prefix, input, clear icon, password toggle,
   * count, suffix. With none of them the input stands without a wrapper.
   */
  private _renderAffixes(): void {
    const { prefix, suffix, allowClear, showCount, type } = this.options;
    const isPassword = type === 'password';
    if (!hasContent(prefix) && !hasContent(suffix) && !allowClear && !showCount && !isPassword) return;

    const wrapper = this._element('span', '-input-affix-wrapper');
    this._affixWrapper = wrapper;
    this._input.classList.add(this._cls('-field-text'));
    if (hasContent(prefix)) wrapper.append(this._renderAffix('-input-prefix', prefix));
    wrapper.append(this._input);
    if (allowClear) {
      this._clearIcon = icon(CLOSE_SVG, this._cls(['-input-clear-icon', '-field-clear']));
      wrapper.append(this._clearIcon);
    }
    if (isPassword) {
      this._passwordIcon = document.createElement('span');
      this._passwordIcon.setAttribute('role', 'button');
      this._renderPasswordIcon();
      wrapper.append(this._passwordIcon);
    }
    if (showCount) {
      this._count = this._element('span', '-input-count');
      wrapper.append(this._count);
    }
    if (hasContent(suffix)) wrapper.append(this._renderAffix('-input-suffix', suffix));
  }

  private _renderAddons(): void {
    const { addonBefore, addonAfter } = this.options;
    if (!hasContent(addonBefore) && !hasContent(addonAfter)) return;
    this._groupWrapper = this._element('span', '-input-group-wrapper');
    if (hasContent(addonBefore)) this._groupWrapper.append(this._renderAffix('-input-group-addon', addonBefore));
    // Takes the whole box along, with the affixes already in it, so the affixes must be rendered
    // before the addons.
    this._groupWrapper.append(this._box);
    if (hasContent(addonAfter)) this._groupWrapper.append(this._renderAffix('-input-group-addon', addonAfter));
  }

  private _renderAffix(suffix: string, content: Content): HTMLElement {
    const element = this._element('span', suffix);
    // A string that drawing recognises is shown as an icon; any other content is rendered as it
    // was given.
    renderContent(element, (typeof content === 'string' && drawing(content)) || content);
    return element;
  }

  /**
   * Moves the class and the children of a fresh icon into the existing span. Replacing the span
   * itself would lose its click listener and its role.
   */
  private _renderPasswordIcon(): void {
    const toggle = this._passwordIcon!;
    const eye = icon(
      this._passwordVisible ? EYE_OUTLINED_SVG : EYE_INVISIBLE_OUTLINED_SVG,
      this._cls('-input-password-icon'),
    );
    toggle.className = eye.className;
    toggle.replaceChildren(...eye.childNodes);
    toggle.setAttribute('aria-pressed', String(this._passwordVisible));
  }

  private _bindEvents(): void {
    const input = this._input;
    this.listen(input, 'input', () => {
      // After clearing, typing "x" makes the next change event a new edit, which has to be
      // reported.
      this._justCleared = false;
      this._updateText();
    });
    // Before the owner hears of the finished text.
    this.listen(input, 'compositionstart', () => {
      this._textBefore = input.value;
    });
    // Registered ahead of listenText, so that an owner who answers the finished text with setValue
    // is heard. Had the text been empty before, setValue('') would otherwise count as a repetition
    // and be ignored.
    this.listen(input, 'compositionend', () => {
      this._textBefore = null;
    });
    this.own(listenText(input, (text) => this.options.onInput?.(text)));
    this.listen(input, 'change', (event) => {
      if (!this._justCleared) this.options.onChange?.(input.value, event);
    });
    this.listen(input, 'focus', (event) => this.options.onFocus?.(event));
    this.listen(input, 'blur', (event) => this.options.onBlur?.(event));
    this.listen(input, 'keydown', (event) => {
      if (event.key === 'Enter' && !event.isComposing) this.options.onPressEnter?.(event);
    });
    if (this._clearIcon) this.listen(this._clearIcon, 'mousedown', (event) => this._onClear(event));
    if (this._passwordIcon) this.listen(this._passwordIcon, 'click', () => this._onPasswordToggle());
  }

  /** On the press and not on the click, so that the field keeps or gets the focus. */
  private _onClear(event: MouseEvent): void {
    // Stands before the checks, so that a press on the icon of a disabled or read-only field
    // doesn't move the focus either.
    event.preventDefault();
    if (!this._input.value || this.options.disabled || this.options.readOnly) return;
    // Setting a value from a script fires no input event, hence the explicit calls to the
    // callbacks below. They come last, when getValue already returns the empty text.
    this.setValue('');
    this._justCleared = true;
    this.focus();
    this.options.onInput?.('');
    this.options.onChange?.('', event);
  }

  private _onPasswordToggle(): void {
    if (this.options.disabled) return;
    this._passwordVisible = !this._passwordVisible;
    // Changing the type leaves the text in place. A read-only field can be toggled too; a disabled
    // one can't.
    this._input.type = this._passwordVisible ? 'text' : 'password';
    this._renderPasswordIcon();
  }

  private _updateText(): void {
    this._updateClearIcon();
    this._updateCount();
  }

  private _updateClearIcon(): void {
    // The same three conditions under which _onClear does its work.
    const shown = this._input.value !== '' && !this.options.disabled && !this.options.readOnly;
    this._clearIcon?.classList.toggle(this._cls('-input-clear-icon-hidden'), !shown);
  }

  /**
   * Length is counted in UTF-16 units, so many emoji count as two. With a maxLength of 5, six
   * units are marked and five are not; a maxLength of 0 means no maximum. The mark goes on the box
   * even when no count is shown.
   */
  private _updateCount(): void {
    const { length } = this._input.value;
    const { maxLength } = this.options;
    if (this._count) this._count.textContent = maxLength ? `${length} / ${maxLength}` : String(length);
    this._box.classList.toggle(this._cls('-input-out-of-range'), Boolean(maxLength) && length > maxLength!);
  }
}
