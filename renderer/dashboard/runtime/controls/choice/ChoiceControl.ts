/*
 * Holds what controls with a list of options have in common, whatever widget shows them. Data
 * comes in through _transData, which keeps the options both in source order and sorted, and
 * reaches the field through updateField. A choice travels the other way, from the widget through
 * chooseValues to choose. The chosen values are an array throughout, also for a single choice, and
 * become a bare value when they are held or sent as a condition.
 */
import { chartshow } from '../../../../charts/core/base/chartshow';
import type { ControlCondition } from '../../../../contracts/dashboard';
import { listOf } from '../../../../kernel/records';
import { isEmptyValue } from '../../routing/filters';
import { BaseFilterControl, type ControlField } from '../base/BaseFilterControl';
import { type Choice, getSortData, optionNamed, sourceOptions } from '../base/options';

export interface ChoiceField extends ControlField<unknown[]> {
  setOptions(options: readonly Choice[]): void;
}

const EQUAL = 1;

/** A widget of the kit that offers options. */
interface ListWidget<Value> {
  setValue(value: Value): void;
  setOptions(options: { value: unknown; label: string }[]): void;
  setDisabled(disabled: boolean): void;
  setStatus(status: 'error' | ''): void;
  destroy(): void;
}

/**
 * Translates name to label for the widgets, both when a field is created and when its options
 * change.
 */
export const entriesOf = (options: readonly Choice[]) => options.map(({ name, value }) => ({ value, label: name }));

/** A widget of the kit as the field of a list. */
export const fieldOf = <Value>(widget: ListWidget<Value>, read: (values: unknown[]) => Value): ChoiceField => ({
  // The control holds an array, the widget may want something else: for a single choice, read
  // turns ['a'] into 'a' and [] into undefined.
  setValue: (values) => widget.setValue(read(values)),
  setOptions: (options) => widget.setOptions(entriesOf(options)),
  setDisabled: (disabled) => widget.setDisabled(disabled),
  setStatus: (status) => widget.setStatus(status),
  destroy: () => widget.destroy(),
});

/**
 * Compares place by place, so the same options in another order count as different.
 */
const areSame = (some: readonly Choice[], others: readonly Choice[]): boolean =>
  some.length === others.length &&
  some.every(({ name, value }, at) => value === others[at]!.value && name === others[at]!.name);

/** What all controls share that offer a list: the chosen values, in the order of choice. */
export abstract class ChoiceControl extends BaseFilterControl<unknown[], ChoiceField> {
  /** Whether several values can be chosen. */
  protected readonly isMultiple: boolean = false;
  /** In the order of their source. */
  protected source: readonly Choice[] = [];
  protected options: readonly Choice[] = [];
  #areNew = false;

  override _transData(): void {
    this.source = sourceOptions(this, this.effect);
    const options = getSortData(this.source, this.effect.sort);
    // Once set, the mark stays until updateField has passed the options on. With a plain
    // assignment, a second load with equal options would wipe out a change that the field hasn't
    // seen yet.
    this.#areNew ||= !areSame(options, this.options);
    this.options = options;
  }

  /** Scripts of the page may set a single value as it is. */
  override setCurrentValue(value: unknown): void {
    super.setCurrentValue(listOf(value));
  }

  protected readonly emptyValue: unknown[] = [];

  protected defaultValue(): unknown[] {
    const { setDefault, dynamicDefault } = this.effect;
    // Both switches must be on, and there must be an option at all; otherwise the control begins
    // empty.
    const first = setDefault && dynamicDefault ? this.firstOption : undefined;
    return first ? [first.value] : [];
  }

  /**
   * The first in the order of the source, not of the sorting.
   */
  protected get firstOption(): Choice | undefined {
    return this.source[0];
  }

  protected readAddress(text: string): unknown[] | undefined {
    // The whole text is tried first, so an option named "A,B" is found before the comma splits it.
    // Unknown names are dropped: with A and C offered, "A,X,C" gives the values of A and C. If
    // none is known, the result is undefined.
    const whole = optionNamed(this.options, text);
    const named = whole || !this.isMultiple ? [whole] : text.split(',').map((part) => optionNamed(this.options, part));
    const values = named.flatMap((option) => (option ? [option.value] : []));
    return values.length > 0 ? values : undefined;
  }

  get chosenText(): string {
    const names = new Map(this.options.map(({ name, value }) => [value, name]));
    // A value that is no longer among the options is shown as it is.
    return this.value.map((value) => names.get(value) ?? value).join(chartshow.t('dunhao'));
  }

  protected override stillOffered(value: unknown[]): unknown[] {
    const offered = new Set(this.options.map((option) => option.value));
    // With 2 and 3 on offer, [1, 2] becomes [2], and [1] gives way to the default. An empty choice
    // stays empty and doesn't bring the default back.
    const kept = value.filter((one) => offered.has(one));
    return kept.length > 0 || value.length === 0 ? kept : this.defaultValue();
  }

  protected override heldValue(value: unknown[]): unknown {
    return this.isMultiple ? value : (value[0] ?? '');
  }

  protected conditionsOf(value: unknown[]): ControlCondition[] {
    // An empty single choice still yields a condition, with '' as its value.
    return [{ value: this.isMultiple ? value : (value[0] ?? ''), search_type: EQUAL }];
  }

  protected override updateField(field: ChoiceField): void {
    // Handing over a long list is spared when nothing in it has changed.
    if (this.#areNew) field.setOptions(this.options);
    this.#areNew = false;
  }

  /** An option without a value, such as "all", is no choice. */
  protected chooseValues(values: readonly unknown[]): void {
    this.choose(values.filter((value) => !isEmptyValue(value)));
  }
}
