import './segmented.css';
import type { ClassValue } from '../base/cls';
import { getConfigValue, type KitSize } from '../base/config';
import { type Content, hasContent, renderContent } from '../base/content';
import { KitWidget } from '../base/KitWidget';
import { keepMarked } from '../base/slide';
import { applyElementStyles, type StyleRecord } from '../base/styles';
import { type ChoiceOption, type ChoiceOptionList, groupName, toChoiceOptions } from './options';

export interface SegmentedOptions<Value> {
  options?: ChoiceOptionList<Value>;
  value?: Value | null;
  defaultValue?: Value | null;
  size?: KitSize;
  /** As wide as its parent, with parts of the same width. */
  block?: boolean;
  disabled?: boolean;
  className?: ClassValue;
  style?: StyleRecord;
  onChange?: ((value: Value) => void) | null;
}

/** A row of choices of which one is on; a plate slides to it. */
export class LmSegmented<Value = string | number> extends KitWidget<SegmentedOptions<Value>> {
  private readonly _items: { value: Value; element: HTMLElement; input: HTMLInputElement; disabled: boolean }[];
  private readonly _thumb: HTMLElement;
  private _value: Value | null;

  constructor(container: Node, options?: SegmentedOptions<Value>) {
    super({ disabled: getConfigValue('disabled') ?? false }, options);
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

    const name = groupName();
    const choices = toChoiceOptions(this.options.options);
    this._items = choices.map((option) => this._renderItem(option, name));
    // The first part is on when nobody says another.
    this._value = value ?? defaultValue ?? choices[0]?.value ?? null;
    this._update();
    this.setDisabled(Boolean(this.options.disabled));
    container.appendChild(this._root);
    this.own(keepMarked(this._root, () => this._placeThumb()));
  }

  getValue(): Value | null {
    return this._value;
  }

  setValue(value: Value | null | undefined): void {
    this._value = value ?? null;
    this._update();
  }

  setDisabled(disabled: boolean): void {
    this.options.disabled = disabled;
    for (const item of this._items) {
      item.input.disabled = disabled || item.disabled;
      item.element.classList.toggle(this._cls('-segmented-item-disabled'), item.input.disabled);
    }
  }

  private _renderItem({ value, label, disabled }: ChoiceOption<Value>, name: string) {
    const element = this._element('label', '-segmented-item');
    const input = document.createElement('input');
    input.type = 'radio';
    input.name = name;
    const text = this._element('span', '-segmented-item-label');
    renderContent(text, hasContent(label) ? label : (String(value) as Content));
    element.append(input, text);
    this.rootElement.append(element);
    this.listen(input, 'change', () => {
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
    this._thumb.hidden = !selected?.offsetWidth;
    if (!selected) return;
    this._thumb.style.left = `${selected.offsetLeft}px`;
    this._thumb.style.width = `${selected.offsetWidth}px`;
  }
}
