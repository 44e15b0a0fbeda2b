import type { ClassValue } from '../base/cls';
import { getConfigValue } from '../base/config';
import { KitWidget } from '../base/KitWidget';
import { applyElementStyles, type StyleRecord } from '../base/styles';
import { LmCheckbox } from './LmCheckbox';
import { type ChoiceOptionList, toChoiceOptions } from './options';

export interface CheckboxGroupOptions<Value> {
  options?: ChoiceOptionList<Value>;
  value?: readonly Value[] | null;
  defaultValue?: readonly Value[] | null;
  disabled?: boolean;
  className?: ClassValue;
  style?: StyleRecord;
  /** Called with the checked values in the order of the options. */
  onChange?: ((values: Value[]) => void) | null;
}

export class LmCheckboxGroup<Value = string | number> extends KitWidget<CheckboxGroupOptions<Value>> {
  private readonly _boxes: LmCheckbox[];

  constructor(container: Node, options?: CheckboxGroupOptions<Value>) {
    super({ disabled: getConfigValue('disabled') ?? false }, options);
    const { value, defaultValue, disabled, className, style } = this.options;
    this._root = this._element('div', '-checkbox-group', className);
    this._root.setAttribute('role', 'group');
    applyElementStyles(this._root, style);
    this._boxes = toChoiceOptions(this.options.options).map(
      (option) =>
        new LmCheckbox(this.rootElement, {
          value: option.value,
          children: option.label,
          disabled: disabled || option.disabled,
          onChange: () => this.options.onChange?.(this.getValue()),
        }),
    );
    for (const box of this._boxes) this.own(() => box.destroy());
    this.setValue(value ?? defaultValue);
    container.appendChild(this._root);
  }

  getValue(): Value[] {
    return this._boxes.filter((box) => box.getChecked()).map((box) => box.options.value as Value);
  }

  setValue(values: readonly Value[] | null | undefined): void {
    for (const box of this._boxes) box.setChecked(Boolean(values?.includes(box.options.value as Value)));
  }

  setDisabled(disabled: boolean): void {
    this.options.disabled = disabled;
    const options = toChoiceOptions(this.options.options);
    this._boxes.forEach((box, index) => {
      box.setDisabled(disabled || Boolean(options[index]?.disabled));
    });
  }
}
