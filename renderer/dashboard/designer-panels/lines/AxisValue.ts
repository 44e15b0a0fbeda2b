/*
 * Edits the place of a line with a select or a number field, depending on the axis that the
 * setting `Axis` of the same form names. The control holds the value itself, so it outlives the
 * field when that is replaced. `show` picks and builds the field, from the constructor and from
 * `setValue`; what the user enters leaves as `config_update`.
 */
import { h } from '../../../widgets/base/h';
import { LmInputNumber } from '../../../widgets/input/LmInputNumber';
import { LmSelect } from '../../../widgets/select/LmSelect';
import type { Form, SchemaItem } from '../contracts';
import { fieldOptions } from '../controls/KitControl';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix } from '../toolkit';

type Place = number | string;

/** A place on an axis: one of its categories where it has some, else a number. */
export class AxisValue extends PropertyControl<Place> {
  readonly el = h('div', `${cssPrefix}-field`).el;
  private value: Place;
  /**
   * The categories that the present field was built for; undefined while it is a number field.
   */
  private shown?: readonly string[];
  private field?: LmSelect<string> | LmInputNumber;

  constructor(
    private readonly item: SchemaItem,
    private readonly form: Form,
  ) {
    const { key = '' } = item;
    super({ key, default: item.default as Place });
    this.value = item.default as Place;
    this.show();
  }

  getValue(): Place {
    return this.value;
  }

  /** The axis may be another one by now. */
  setValue(value: Place = ''): void {
    // What the user has just entered is already stored, so handing it back counts as no change and
    // the field in use is not rebuilt.
    const isOther = value !== this.value;
    this.value = value;
    this.show(isOther);
  }

  destroy(): void {
    this.field?.destroy();
    this.el.remove();
  }

  private show(isOther = false): void {
    const { categories = {} } = this.item as { categories?: Readonly<Record<string, readonly string[]>> };
    // An axis that is not found or has no categories gives undefined, which leads to the number
    // field.
    const own = categories[String(this.form.find('Axis')?.item.default)];
    if (this.field && own === this.shown && !isOther) return;
    this.shown = own;
    this.field?.destroy();
    const onChange = (value: Place | null | undefined) => {
      // A cleared field is stored as an empty text.
      this.value = value ?? '';
      this.trigger('config_update', { key: this.option.key, value: this.value });
    };
    const { value } = this;
    this.field = own
      ? new LmSelect<string>(this.el, {
          ...fieldOptions(this.item),
          showSearch: true,
          options: own.map((name) => ({ label: name, value: name })),
          value: value === '' ? undefined : String(value),
          onChange,
        })
      : new LmInputNumber(this.el, { ...fieldOptions(this.item), value: value as number, onChange });
  }
}
