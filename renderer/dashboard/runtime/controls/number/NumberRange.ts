/*
 * Filters a number field by two bounds, each with its own strict or inclusive comparator.
 * RangeField draws two number inputs and two selects and reports the whole value to choose when
 * one of them changes. NumberRange makes such values from the settings or an address, and
 * conditionsOf turns them into two conditions at most. The comparators travel within the value, so
 * a reader can change them without touching the settings.
 */
import { chartshow } from '../../../../charts/core/base/chartshow';
import type { ControlCondition } from '../../../../contracts/dashboard';
import { FieldType } from '../../../../contracts/widget';
import { CompareType } from '../../../../kernel/conditions';
import { LmInputNumber } from '../../../../widgets/input/LmInputNumber';
import { LmSelect } from '../../../../widgets/select/LmSelect';
import { BaseFilterControl, type ControlField } from '../base/BaseFilterControl';
import { numberOf, readPair } from './range';
import { numberRangeSchema } from './schema';

/** The comparators say how a bound stands to the number: 5 "less than", 6 "less than or equal". */
interface RangeValue {
  /**
   * null is an open end. 0 is a bound like any other, which is why the code tests for null and not
   * for truth.
   */
  min: number | null;
  max: number | null;
  minSelect: number;
  maxSelect: number;
}

const STRICT = CompareType.LessThan;
const INCLUSIVE = CompareType.LessEqual;
const COMPARATORS = [
  { value: INCLUSIVE, label: '≤' },
  { value: STRICT, label: '<' },
];

/**
 * Whatever is not the strict code counts as inclusive, a missing setting included. Number lets a
 * code saved as text match too.
 */
const comparatorOf = (code: unknown): number => (Number(code) === STRICT ? STRICT : INCLUSIVE);

/** Two numbers with their comparators around the field that lies between them. */
class RangeField implements ControlField<RangeValue> {
  readonly #numbers: readonly [LmInputNumber, LmInputNumber];
  readonly #comparators: readonly [LmSelect<number>, LmSelect<number>];

  constructor(place: HTMLElement, onChange: (value: RangeValue) => void) {
    // Reads all four parts anew, so it must not run before the constructor has filled both pairs.
    const report = () => onChange(this.#value);
    const number = (placeholder: string) =>
      new LmInputNumber(place, { controls: false, lazy: true, placeholder, onChange: report });
    const comparator = (label: string) =>
      new LmSelect<number>(place, { options: COMPARATORS, value: INCLUSIVE, label, onChange: report });
    const [least, most] = [chartshow.t('zuixiaozhi'), chartshow.t('zuidazhi')];
    // The parts share one place, so the order of creation matters: low number, its comparator, the
    // other comparator, high number. That is why low is made ahead of the selects.
    const low = number(chartshow.t('zuixiao'));
    this.#comparators = [comparator(least), comparator(most)];
    this.#numbers = [low, number(chartshow.t('zuida'))];
  }

  get #value(): RangeValue {
    const [min, max] = this.#numbers.map((number) => number.getValue()) as [number | null, number | null];
    const [minSelect, maxSelect] = this.#comparators.map((select) => comparatorOf(select.getValue()));
    return { min, max, minSelect: minSelect!, maxSelect: maxSelect! };
  }

  setValue({ min, max, minSelect, maxSelect }: RangeValue): void {
    this.#numbers[0].setValue(min);
    this.#numbers[1].setValue(max);
    this.#comparators[0].setValue(minSelect);
    this.#comparators[1].setValue(maxSelect);
  }

  setDisabled(disabled: boolean): void {
    for (const part of this.#parts) part.setDisabled(disabled);
  }

  setStatus(status: 'error' | ''): void {
    // Only the numbers show an error, since the selects offer nothing but valid codes.
    for (const number of this.#numbers) number.setStatus(status);
  }

  destroy(): void {
    for (const part of this.#parts) part.destroy();
  }

  get #parts() {
    return [...this.#numbers, ...this.#comparators];
  }
}

/** Numbers between two bounds, of which either may be open. */
export class NumberRange extends BaseFilterControl<RangeValue> {
  override conditionType = FieldType.number;
  protected override filterKind = 2 as const;
  protected override boxClass = 'number-range';

  definition(): void {
    this.describe({ type: 'NumberRange', jsonConfig: numberRangeSchema });
  }

  /**
   * Computed at each read because even an empty range carries the comparators of the current
   * settings.
   */
  protected get emptyValue(): RangeValue {
    return this.#between(null, null);
  }

  protected defaultValue(): RangeValue {
    const { setDefault, min, max } = this.effect;
    return this.#between(setDefault ? numberOf(min) : null, setDefault ? numberOf(max) : null);
  }

  protected readAddress(text: string): RangeValue | undefined {
    // An unreadable pair passes on as undefined. An address gives numbers only, and #between adds
    // the comparators from the settings.
    const pair = readPair(text);
    return pair && this.#between(...pair);
  }

  #between(min: number | null, max: number | null): RangeValue {
    const { minSelect, maxSelect } = this.effect;
    return { min, max, minSelect: comparatorOf(minSelect), maxSelect: comparatorOf(maxSelect) };
  }

  protected override heldValue({ min, max }: RangeValue): unknown {
    // One value stands for the range, the lower bound first: null and 9 give 9, while 0 and 9 give
    // 0. Two open ends give ''.
    return min ?? max ?? '';
  }

  protected conditionsOf({ min, max, minSelect, maxSelect }: RangeValue): ControlCondition[] {
    // Comparators are read from left to right, so "less than" after the lower bound means that the
    // field is greater. A min of 2 with < and a max of 9 with ≤ give > 2 and <= 9.
    const bound = (value: number | null, isStrict: boolean, [strict, inclusive]: [number, number]) =>
      value === null ? [] : [{ value, search_type: isStrict ? strict : inclusive }];
    return [
      ...bound(min, minSelect === STRICT, [CompareType.GreaterThan, CompareType.GreaterEqual]),
      ...bound(max, maxSelect === STRICT, [CompareType.LessThan, CompareType.LessEqual]),
    ];
  }

  protected createField(place: HTMLElement): RangeField {
    return new RangeField(place, (value) => this.choose(value));
  }
}
