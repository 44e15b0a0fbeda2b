/*
 * Filters by a text that the user types. Typing alone filters nothing: the text is handed to
 * choose when the box loses focus or Enter is pressed. The text is kept as typed, and trimmed only
 * where it is held or becomes a condition, with the comparison taken from the filterType setting.
 */
import { chartshow } from '../../../../charts/core/base/chartshow';
import { getSearchType } from '../../../../charts/core/base/filterControls';
import type { ControlCondition } from '../../../../contracts/dashboard';
import { FieldType } from '../../../../contracts/widget';
import { LmInput } from '../../../../widgets/input/LmInput';
import { BaseFilterControl } from '../base/BaseFilterControl';
import { inputSchema } from './schema';

/** A search box. */
export class InputFilter extends BaseFilterControl<string, LmInput> {
  override conditionType = FieldType.text;

  definition(): void {
    this.describe({ type: 'InputFilter', jsonConfig: inputSchema });
  }

  protected readonly emptyValue = '';

  protected defaultValue(): string {
    const { setDefault, defaultValue } = this.effect;
    return setDefault ? String(defaultValue ?? '') : '';
  }

  protected readAddress(text: string): string {
    return text;
  }

  /** Pasted texts often bring spaces along. */
  protected override heldValue(value: string): string {
    return value.trim();
  }

  protected conditionsOf(value: string): ControlCondition[] {
    return [{ value: value.trim(), search_type: getSearchType(this.effect.filterType) }];
  }

  protected createField(place: HTMLElement): LmInput {
    // Reads the box when an event fires, by which time input has been assigned.
    const commit = () => this.choose(input.getValue());
    const input = new LmInput(place, {
      placeholder: String(this.effect.textTips || chartshow.t('shurukuang')),
      allowClear: true,
      // Who empties a box that must hold a text is about to type another one.
      onChange: (_text, { type }) => {
        // A change by mousedown, as from the clear button, filters at once; with a required text
        // it waits for blur or Enter.
        if (type === 'mousedown' && !this.effect.required) commit();
      },
      onBlur: commit,
      onPressEnter: commit,
    });
    return input;
  }
}
