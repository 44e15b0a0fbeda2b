import { cssPrefix } from '../../../../charts/core/base/cssPrefix';
import { resolveColorForDom } from '../../../../charts/core/theme/domStyles';
import type { ControlCondition } from '../../../../contracts/dashboard';
import { FieldType } from '../../../../contracts/widget';
import { CompareType } from '../../../../kernel/conditions';
import { recordOf } from '../../../../kernel/records';
import { h } from '../../../../widgets/base/h';
import { LmSlider } from '../../../../widgets/slider/LmSlider';
import { BaseFilterControl, type ControlField } from '../base/BaseFilterControl';
import { numberOf, readPair } from './range';
import { sliderSchema } from './schema';

/** As many digits as count: what stands there is what filters. */
const numberText = new Intl.NumberFormat('en', { maximumSignificantDigits: 15 });

type Pair = readonly [low: number, high: number];

/** The smallest and the largest number of a column, in one pass. */
function extentOf(values: Iterable<unknown>): Pair | undefined {
  let [low, high] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const value of values) {
    const number = numberOf(value);
    if (number === null) continue;
    if (number < low) low = number;
    if (number > high) high = number;
  }
  return low <= high ? [low, high] : undefined;
}

interface SliderField extends ControlField<Pair | null> {
  setScale(scale: { min: number; max: number; step: number }): void;
}

/** Both ends of a range of numbers on a rail. Null is all that the data hold, also when that changes. */
export class NumberSlider extends BaseFilterControl<Pair | null, SliderField> {
  override conditionType = FieldType.number;
  protected override filterKind = 2 as const;
  protected override boxClass = 'slider';
  #extent?: Pair;

  definition(): void {
    this.describe({ type: 'numberSilder', jsonConfig: sliderSchema, columnCount: [0, 1] });
  }

  override _transData(): void {
    this.#extent = extentOf(this.#column());
  }

  /** The values as the dataset has them: formatted ones are no numbers, and sums are not what is filtered. */
  *#column(): Iterable<unknown> {
    const [measure] = this.dataHandler.bindMeasures;
    if (!measure) return;
    const { columns, data } = this.getData();
    const place = columns.indexOf(measure.field ?? measure.name);
    if (place < 0) yield* this.dataHandler.getDataByColumn(measure.uuid);
    else for (const row of data) yield row[place];
  }

  protected readonly emptyValue = null;

  protected defaultValue(): Pair | null {
    if (this.effect.setDefault || this.measures.length === 0) return this.#start;
    const [low, high] = this.#extent ?? [];
    const [least, most] = this.#bounds;
    // Bounds that an author has set narrower than the data filter from the start.
    const isCut = low !== undefined && high !== undefined && (low < least || high > most);
    return isCut ? [Math.max(low, least), Math.min(high, most)] : null;
  }

  get #start(): Pair {
    return [numberOf(this.effect.start) ?? 0, numberOf(this.effect.end) ?? 50];
  }

  protected readAddress(text: string): Pair | undefined {
    const [low, high] = readPair(text) ?? [];
    const [least, most] = this.#bounds;
    return low === undefined || high === undefined ? undefined : [low ?? least, high ?? most];
  }

  get #bounds(): Pair {
    const { minType, min, maxType, max } = this.effect;
    const [low, high] = this.#extent ?? this.#start;
    return [(minType === 'fixed' ? numberOf(min) : null) ?? low, (maxType === 'fixed' ? numberOf(max) : null) ?? high];
  }

  /** All that the data hold is a range too, which nobody can be asked to narrow. */
  protected override heldValue(value: Pair | null): unknown {
    return value ?? this.#bounds;
  }

  protected conditionsOf(value: Pair | null): ControlCondition[] {
    if (!value) return [];
    const [low, high] = value;
    return [
      { value: Math.min(low, high), search_type: CompareType.GreaterEqual },
      { value: Math.max(low, high), search_type: CompareType.LessEqual },
    ];
  }

  protected createField(place: HTMLElement): SliderField {
    let scale = this.#scale;
    const ends = [h('span', `${cssPrefix}-slider_end`), h('span', `${cssPrefix}-slider_end`)] as const;
    const write = (value: Pair) => {
      for (const [at, end] of ends.entries()) end.innerText(numberText.format(value[at]!));
    };
    // The ground of a theme's fields would hide the rail: only a colour that an author has chosen is its own.
    const { backgroundColor } = recordOf(this.chartConfig.filterStyle);
    h(place).css('--lm-filter-rail', resolveColorForDom(backgroundColor)).child(ends[0]);
    const slider = new LmSlider(place, {
      ...scale,
      range: true,
      value: this.#bounds,
      tooltip: false,
      onChange: (value) => write(value as [number, number]),
      onChangeComplete: (value) => this.#take(value as [number, number]),
    });
    h(place).child(ends[1]);
    const setValue = (value: Pair | null) => {
      const shown = value ?? this.#extent ?? this.#bounds;
      slider.setValue(shown);
      write(shown);
    };
    return {
      setValue,
      setScale: (next) => {
        if (next.min === scale.min && next.max === scale.max) return;
        scale = next;
        slider.setScale(next);
        setValue(this.value);
      },
      setDisabled: (disabled) => slider.setDisabled(disabled),
      destroy: () => {
        slider.destroy();
        for (const end of ends) end.el.remove();
      },
    };
  }

  get #scale() {
    const [min, max] = this.#bounds;
    return { min, max, step: numberOf(this.effect.step) || 1 };
  }

  protected override updateField(field: SliderField): void {
    field.setScale(this.#scale);
  }

  #take([low, high]: Pair): void {
    const isAll = this.#extent && !this.effect.setDefault && low === this.#extent[0] && high === this.#extent[1];
    this.choose(isAll ? null : [low, high]);
  }
}
