/*
 * Keeps a slider and a number field on one value, where null means that no size is set. Input from
 * either goes through `report`, which lets `setValue` bring both into line and then triggers
 * `config_update`. Values from outside take the same `setValue` but trigger nothing. `sizeOf`
 * turns whatever comes in into a finite number or null.
 */
import { isMissing } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { LmInputNumber } from '../../../widgets/input/LmInputNumber';
import { LmSlider } from '../../../widgets/slider/LmSlider';
import type { SchemaItem } from '../contracts';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix, t } from '../toolkit';
import { fieldOptions } from './KitControl';

/** A number on a scale. An empty one leaves the size to the chart and its theme. */
export class SizeControl extends PropertyControl<number | null> {
  readonly el: HTMLElement;
  private value: number | null;
  private readonly slider: LmSlider;
  private readonly number: LmInputNumber;

  constructor(item: SchemaItem) {
    const { key = '', min, max, step } = item;
    super({ key, default: sizeOf(item.default) });
    this.value = sizeOf(item.default);
    // Shared by both widgets, so that neither accepts what the other can't show. A setting without
    // limits gets 0 to 100 in steps of 1.
    const bounds = { min: Number(min ?? 0), max: Number(max ?? 100), step: Number(step ?? 1) };
    const field = fieldOptions(item);
    const [track, input] = [h('div', `${cssPrefix}-size_track`), h('div', `${cssPrefix}-size_number`)];
    this.el = h('div', `${cssPrefix}-size`).children(track, input).el;
    const report = (value: number | null) => {
      this.setValue(value);
      this.trigger('config_update', { key, value });
    };
    this.slider = new LmSlider(track.el, { ...field, ...bounds, onChange: (value) => report(value as number) });
    // The placeholder stands before `field`, so one that the setting brings along wins.
    this.number = new LmInputNumber(input.el, {
      placeholder: t('zidong'),
      ...field,
      ...bounds,
      controls: false,
      onChange: report,
    });
    this.setValue(this.value);
  }

  getValue(): number | null {
    return this.value;
  }

  setValue(value: unknown): void {
    this.value = sizeOf(value);
    this.slider.setValue(this.value);
    this.number.setValue(this.value);
    // Compared with null, because 0 is a size of its own and not the automatic one.
    this.el.classList.toggle(`${cssPrefix}-size_auto`, this.value === null);
  }

  destroy(): void {
    this.slider.destroy();
    this.number.destroy();
    this.el.remove();
  }
}

/** Sizes of new widgets still have their unit. */
const sizeOf = (value: unknown): number | null => {
  // `parseFloat` drops a unit, so '12px' gives 12. A text like 'auto' gives NaN and ends as null,
  // just as a missing value does.
  const size = isMissing(value) ? Number.NaN : Number.parseFloat(String(value));
  return Number.isFinite(size) ? size : null;
};
