/*
 * A group of radio buttons with a single value, or null when none is chosen. A user's choice runs
 * through setValue, which refreshes the boxes, and then reaches onChange; a call to setValue from
 * the program does not report.
 */
import type { KitSize } from '../base/config';
import { uniqueId } from '../base/ids';
import { ChoiceGroup, type ChoiceGroupOptions } from './ChoiceGroup';
import { LmRadio } from './LmRadio';
import type { ChoiceOption } from './options';

export interface RadioGroupOptions<Value> extends ChoiceGroupOptions<Value> {
  value?: Value | null;
  defaultValue?: Value | null;
  /** "button" draws a row of buttons. */
  optionType?: 'default' | 'button';
  buttonStyle?: 'outline' | 'solid';
  size?: KitSize;
  onChange?: ((value: Value) => void) | null;
}

export class LmRadioGroup<Value = string | number> extends ChoiceGroup<Value, Value | null, RadioGroupOptions<Value>> {
  /** Joins the native radios, also where two groups have options of one name. */
  private readonly _name = uniqueId('group');
  private _value: Value | null;

  constructor(container: Node, options?: RadioGroupOptions<Value>) {
    super({}, options);
    const { value, defaultValue, buttonStyle, size } = this.options;
    // Set before _mount, which already asks _isChosen. Values such as 0 and an empty string count
    // as given; only null and undefined fall through to defaultValue.
    this._value = value ?? defaultValue ?? null;
    this._mount(container, 'radiogroup', [
      '-radio-group',
      `-radio-group-${buttonStyle ?? 'outline'}`,
      { '-radio-group-small': size === 'small', '-radio-group-large': size === 'large' },
    ]);
  }

  getValue(): Value | null {
    return this._value;
  }

  setValue(value: Value | null | undefined): void {
    this._value = value ?? null;
    this._update();
  }

  protected _isChosen(value: Value): boolean {
    // Strict comparison: the number 1 does not choose an option whose value is the string "1".
    return value === this._value;
  }

  protected _createBox(container: Node, { value, label }: ChoiceOption<Value>): LmRadio<Value> {
    const onChange = () => {
      // The browser fires change only on the radio that becomes checked. Updating the whole group
      // also takes the checked class off the one chosen before.
      this.setValue(value);
      this.options.onChange?.(value);
    };
    const stem = this.options.optionType === 'button' ? '-radio-button' : '-radio';
    return new LmRadio<Value>(container, { value, children: label, name: this._name, onChange }, stem);
  }
}
