/*
 * Draws a row of native radios inside labels, with a thumb element laid under the selected one.
 * The current value is the source of truth: _update copies it to the inputs and classes, then
 * _placeThumb measures the selected part and moves the thumb there. User changes go through
 * setValue and on to onChange, while setValue called by the program reports nothing.
 */
import './segmented.css';
import type { ClassValue } from '../base/cls';
import type { KitSize } from '../base/config';
import { type Content, hasContent, renderContent } from '../base/content';
import { uniqueId } from '../base/ids';
import { keepMarked } from '../base/slide';
import { applyElementStyles, type StyleRecord } from '../base/styles';
import { type ValueOptions, ValueWidget } from '../base/ValueWidget';
import { type ChoiceOption, type ChoiceOptionList, toChoiceOptions } from './options';

export interface SegmentedOptions<Value> extends ValueOptions {
  options?: ChoiceOptionList<Value>;
  value?: Value | null;
  defaultValue?: Value | null;
  size?: KitSize;
  /** As wide as its parent, with parts of the same width. */
  block?: boolean;
  className?: ClassValue;
  style?: StyleRecord;
  onChange?: ((value: Value) => void) | null;
}

/** A row of choices of which one is on; a plate slides to it. */
export class LmSegmented<Value = string | number> extends ValueWidget<Value | null, SegmentedOptions<Value>> {
  private readonly _name = uniqueId('group');
  /**
   * Here disabled is the option's own flag; the input's disabled state also takes in the flag of
   * the whole row.
   */
  private _items: { value: Value; element: HTMLElement; input: HTMLInputElement; disabled: boolean }[] = [];
  private readonly _thumb: HTMLElement;
  private _value: Value | null;

  constructor(container: Node, options?: SegmentedOptions<Value>) {
    super({}, options);
    const { value, defaultValue, size, block, className, style } = this.options;
    const modifiers = {
      '-segmented-sm': size === 'small',
      '-segmented-lg': size === 'large',
      '-segmented-block': block,
    };
    this._root = this._element('div', ['-segmented', modifiers], className);
    this._root.setAttribute('role', 'radiogroup');
    applyElementStyles(this._root, style);
    this._thumb = this._element('div', '-segmented-thumb');
    this._thumb.hidden = true;
    this._root.append(this._thumb);

    // Needed here only for the fallback value, which is the first option's even if that option is
    // disabled. With options 1 and 2 and no value given, the row starts at 1.
    const choices = toChoiceOptions(this.options.options);
    // The first part is on when nobody says another.
    this._value = value ?? defaultValue ?? choices[0]?.value ?? null;
    this._setFields(container, this._root);
    this.setOptions(this.options.options ?? []);
    this.setStatus(this.options.status);
    container.appendChild(this._root);
    // The earlier placing ran before the root joined the container, when widths measure 0 and the
    // thumb stays hidden. From here on keepMarked has the callback that places it.
    this.own(keepMarked(this._root, () => this._placeThumb()));
  }

  getValue(): Value | null {
    return this._value;
  }

  setValue(value: Value | null | undefined): void {
    this._value = value ?? null;
    this._update();
  }

  /**
   * Keeps the current value even if no new option has it; then no part is selected and the thumb
   * is hidden. The fallback to the first option applies only in the constructor.
   */
  setOptions(options: ChoiceOptionList<Value>): void {
    // Must be read before the old parts go, since removing a focused element drops its focus.
    const hadFocus = this.rootElement.contains(document.activeElement);
    this.options.options = options;
    for (const { element } of this._items) element.remove();
    this._items = toChoiceOptions(options).map((option) => this._renderItem(option));
    this.setDisabled(Boolean(this.options.disabled));
    this._update();
    // Comes last because focus picks among the enabled inputs and prefers the checked one, which
    // setDisabled and _update have just settled.
    if (hadFocus) this.focus();
  }

  override focus(): void {
    const inputs = this._items.map(({ input }) => input).filter(({ disabled }) => !disabled);
    (inputs.find(({ checked }) => checked) ?? inputs[0])?.focus();
  }

  setDisabled(disabled: boolean): void {
    this.options.disabled = disabled;
    for (const item of this._items) {
      // Enabling the row again leaves parts disabled whose own option says so.
      item.input.disabled = disabled || item.disabled;
      item.element.classList.toggle(this._cls('-segmented-item-disabled'), item.input.disabled);
    }
  }

  private _renderItem({ value, label, disabled }: ChoiceOption<Value>) {
    const element = this._element('label', '-segmented-item');
    const input = document.createElement('input');
    input.type = 'radio';
    input.name = this._name;
    const text = this._element('span', '-segmented-item-label');
    // An option without a label shows its value as text, so value 7 reads "7".
    renderContent(text, hasContent(label) ? label : (String(value) as Content));
    element.append(input, text);
    this.rootElement.append(element);
    input.addEventListener('change', () => {
      this.setValue(value);
      this.options.onChange?.(value);
    });
    return { value, element, input, disabled: Boolean(disabled) };
  }

  private _update(): void {
    for (const { value, element, input } of this._items) {
      input.checked = value === this._value;
      element.classList.toggle(this._cls('-segmented-item-selected'), input.checked);
    }
    this._placeThumb();
  }

  private _placeThumb(): void {
    const selected = this._items.find(({ value }) => value === this._value)?.element;
    // No selected part and a part of zero width, as in a row that is not displayed, both hide the
    // thumb.
    this._thumb.hidden = !selected?.offsetWidth;
    if (!selected) return;
    // A selected part 40 pixels wide that starts at 60 gives the thumb left 60px and width 40px.
    this._thumb.style.left = `${selected.offsetLeft}px`;
    this._thumb.style.width = `${selected.offsetWidth}px`;
  }
}
