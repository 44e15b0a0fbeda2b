/*
 * Offers named date ranges as buttons. The presets in the settings feed the buttons, the default
 * and the names an address may carry, each time through presetsOf, which drops unknown codes. A
 * press hands a code to choose, and only conditionsOf turns it into dates.
 */
import { chartshow } from '../../../../charts/core/base/chartshow';
import type { ControlCondition } from '../../../../contracts/dashboard';
import { FieldType } from '../../../../contracts/widget';
import { BaseFilterControl, type ControlField } from '../base/BaseFilterControl';
import { ChoiceButtons } from '../choice/ChoiceButtons';
import { dateConditions } from './DateControl';
import { presetDates, presetsOf } from './dates';
import { quickDateSchema } from './schema';

/**
 * Named ranges as buttons. The value is the code of one, or nothing: what "today" means is asked anew with every load, so
 * that a screen on the wall doesn't stay at yesterday.
 */
export class QuickDate extends BaseFilterControl<number | null> {
  override conditionType = FieldType.date;
  protected override filterKind = 3 as const;
  protected override boxClass = 'quick-date';

  definition(): void {
    this.describe({
      type: 'QuickDate',
      jsonConfig: quickDateSchema,
      drawn: () => ({ filterEffect: { presets: [] } }),
    });
  }

  protected readonly emptyValue = null;

  protected defaultValue(): number | null {
    const { setDefault, dynamicDefault, presets } = this.effect;
    // Here dynamicDefault is a switch and not a code: with both switches on, the first preset is
    // the default. An empty list leaves first undefined, which ends as null.
    const [first] = setDefault && dynamicDefault ? presetsOf(presets) : [];
    return first?.code ?? null;
  }

  protected readAddress(text: string): number | undefined {
    // An address may name a preset by its code or by its label in the current language, but only
    // one that this control offers.
    return presetsOf(this.effect.presets).find(({ key, code }) => [String(code), chartshow.t(key)].includes(text))
      ?.code;
  }

  protected override heldValue(code: number | null): unknown {
    return code ?? '';
  }

  protected conditionsOf(code: number | null): ControlCondition[] {
    return code === null ? [] : dateConditions(presetDates(code));
  }

  protected createField(place: HTMLElement): ControlField<number | null> {
    const options = presetsOf(this.effect.presets).map(({ key, code }) => ({ name: chartshow.t(key), value: code }));
    const buttons = new ChoiceButtons(place, {
      // Pressing the chosen button again clears the choice.
      onPress: ({ value }) => this.choose(value === this.value ? null : Number(value)),
    });
    return {
      // The options were built once with the field, so an update only moves the mark to the button
      // whose code matches. With null none matches.
      setValue: (code) => buttons.update(options, ({ value }) => value === code),
      setDisabled: (disabled) => buttons.setDisabled(disabled),
      destroy: () => buttons.destroy(),
    };
  }
}
