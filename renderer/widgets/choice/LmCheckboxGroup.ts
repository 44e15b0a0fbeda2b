/*
 * A group of check boxes whose value is a set of option values. Ticking or clearing a box edits
 * the set and then reports it through onChange, while setValue replaces the set and redraws the
 * boxes without calling onChange.
 */
import { ChoiceGroup, type ChoiceGroupOptions } from './ChoiceGroup';
import { LmCheckbox } from './LmCheckbox';
import type { ChoiceOption } from './options';

export interface CheckboxGroupOptions<Value> extends ChoiceGroupOptions<Value> {
  value?: readonly Value[] | null;
  defaultValue?: readonly Value[] | null;
  /** Called with the checked values in the order of the options. */
  onChange?: ((values: Value[]) => void) | null;
}

export class LmCheckboxGroup<Value = string | number> extends ChoiceGroup<Value, Value[], CheckboxGroupOptions<Value>> {
  /** Also values that no option has yet: their options may still arrive. */
  private _checked: Set<Value>;

  constructor(container: Node, options?: CheckboxGroupOptions<Value>) {
    super({}, options);
    this._checked = new Set(this.options.value ?? this.options.defaultValue);
    this._mount(container, 'group', '-checkbox-group');
  }

  getValue(): Value[] {
    // Walks the options, not the set, so values without an option are left out. With options 1 to
    // 4 and a set filled as 4, 3, 1, the result is 1, 3, 4.
    return this._choices.map(({ value }) => value).filter((value) => this._checked.has(value));
  }

  setValue(values: readonly Value[] | null | undefined): void {
    // Null and undefined both give an empty set.
    this._checked = new Set(values);
    this._update();
  }

  protected _isChosen(value: Value): boolean {
    return this._checked.has(value);
  }

  protected _createBox(container: Node, { value, label }: ChoiceOption<Value>): LmCheckbox {
    return new LmCheckbox(container, {
      value,
      children: label,
      onChange: (isChecked) => {
        if (isChecked) this._checked.add(value);
        else this._checked.delete(value);
        this.options.onChange?.(this.getValue());
      },
    });
  }
}
