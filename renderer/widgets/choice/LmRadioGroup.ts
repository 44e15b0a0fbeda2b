import type { ClassValue } from '../base/cls';
import { getConfigValue, type KitSize } from '../base/config';
import { KitWidget } from '../base/KitWidget';
import { applyElementStyles, type StyleRecord } from '../base/styles';
import { LmRadio } from './LmRadio';
import { type ChoiceOptionList, groupName, toChoiceOptions } from './options';

export interface RadioGroupOptions<Value> {
  options?: ChoiceOptionList<Value>;
  value?: Value | null;
  defaultValue?: Value | null;
  /** "button" draws a row of buttons. */
  optionType?: 'default' | 'button';
  buttonStyle?: 'outline' | 'solid';
  size?: KitSize;
  disabled?: boolean;
  className?: ClassValue;
  style?: StyleRecord;
  onChange?: ((value: Value) => void) | null;
}

export class LmRadioGroup<Value = string | number> extends KitWidget<RadioGroupOptions<Value>> {
  private readonly _radios: LmRadio<Value>[];
  private _value: Value | null;

  constructor(container: Node, options?: RadioGroupOptions<Value>) {
    super({ disabled: getConfigValue('disabled') ?? false }, options);
    const { value, defaultValue, optionType, buttonStyle, size, disabled, className, style } = this.options;
    this._value = value ?? defaultValue ?? null;
    this._root = this._element(
      'div',
      [
        '-radio-group',
        `-radio-group-${buttonStyle ?? 'outline'}`,
        { '-radio-group-small': size === 'small', '-radio-group-large': size === 'large' },
      ],
      className,
    );
    this._root.setAttribute('role', 'radiogroup');
    applyElementStyles(this._root, style);

    const name = groupName();
    const stem = optionType === 'button' ? '-radio-button' : '-radio';
    this._radios = toChoiceOptions(this.options.options).map((option) => {
      const onChange = (chosen: Value) => this._choose(chosen);
      const radio = { value: option.value, children: option.label, disabled: disabled || option.disabled };
      return new LmRadio<Value>(this.rootElement, { ...radio, name, onChange }, stem);
    });
    for (const radio of this._radios) this.own(() => radio.destroy());
    this._update();
    container.appendChild(this._root);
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
    const options = toChoiceOptions(this.options.options);
    this._radios.forEach((radio, index) => {
      radio.setDisabled(disabled || Boolean(options[index]?.disabled));
    });
  }

  private _choose(value: Value): void {
    this.setValue(value);
    this.options.onChange?.(value);
  }

  private _update(): void {
    for (const radio of this._radios) radio.setChecked(radio.options.value === this._value);
  }
}
