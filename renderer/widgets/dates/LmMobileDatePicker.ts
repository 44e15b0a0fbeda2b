/*
 * Shows a date as a row of text and lets it be changed on a sheet of wheels. `_fillSheet` copies
 * the value into `_draft` and builds the wheels for the precision; turning them changes only the
 * draft, until `_confirm` stores and reports it. `_setPart` and `_fillWheel` call each other: a
 * new year or month refills the days, and a wheel that can't show the draft's value writes back
 * the one it shows.
 */
import './mobile-date-picker.css';
import { h } from '../base/h';
import { displayText } from '../base/texts';
import type { LmMobilePopup } from '../mobile/LmMobilePopup';
import { SheetField, type SheetFieldOptions } from '../mobile/SheetField';
import { daysInMonth } from './calendar';
import { calendarTexts } from './calendarText';
import { formatDate, twoDigits } from './dateText';
import { Wheel, type WheelItem } from './Wheel';

type Precision = 'year' | 'month' | 'date' | 'datetime' | 'time';
type Part = 'year' | 'month' | 'day' | 'hour' | 'minute';

export interface MobileDatePickerOptions extends SheetFieldOptions {
  defaultValue?: Date | null;
  /** The first and the last year to choose from. */
  min?: Date | null;
  max?: Date | null;
  precision?: Precision;
  /**
   * Called when the sheet is confirmed, with a copy of the date; `setValue` doesn't call it.
   */
  onChange?: ((date: Date) => void) | null;
  formatDisplay?: ((date: Date) => string) | null;
}

/**
 * The order is that of the wheels on the sheet, as the map they are kept in preserves it.
 */
const PARTS: Record<Precision, readonly Part[]> = {
  year: ['year'],
  month: ['year', 'month'],
  date: ['year', 'month', 'day'],
  datetime: ['year', 'month', 'day', 'hour', 'minute'],
  time: ['hour', 'minute'],
};

const FORMATS: Record<Exclude<Precision, 'year'>, string> = {
  month: 'YYYY-MM',
  date: 'YYYY-MM-DD',
  datetime: 'YYYY-MM-DD HH:mm',
  time: 'HH:mm',
};

/** The years to choose from when the caller sets no bounds: so many back and as many ahead. */
const YEARS_AROUND = 10;

/**
 * Both ends count: 2021 to 2023 gives three items. If the last lies before the first, the list is
 * empty.
 */
const range = (first: number, last: number, label: (value: number) => string = String): WheelItem[] =>
  Array.from({ length: Math.max(0, last - first + 1) }, (_, place) => ({
    value: first + place,
    label: label(first + place),
  }));

/**
 * `_setPart` changes the draft in place, so without copies the wheels would alter the value before
 * it is confirmed.
 */
const copyOf = (date: Date | null | undefined) => (date ? new Date(date) : null);

/** Chooses a date on a touch screen: a row that opens a sheet with one wheel for each part. */
export class LmMobileDatePicker extends SheetField<Date | null, MobileDatePickerOptions> {
  private _value: Date | null;
  /** What the wheels show, until it is confirmed. */
  private _draft = new Date();
  private readonly _wheels = new Map<Part, Wheel>();

  constructor(container: Node, options?: MobileDatePickerOptions) {
    super('-date-picker', { precision: 'date', placeholder: displayText('请选择日期') }, options);
    this._value = copyOf(this.options.defaultValue);
    this._mount(container);
    this._updateTrigger();
  }

  get value(): Date | null {
    return this.getValue();
  }

  getValue(): Date | null {
    return copyOf(this._value);
  }

  setValue(date: Date | null | undefined): void {
    this._value = copyOf(date);
    this._updateTrigger();
  }

  private get _precision(): Precision {
    // Anything that isn't a key of `PARTS` itself counts as 'date', even an inherited name such as
    // "toString".
    return Object.hasOwn(PARTS, this.options.precision ?? '') ? this.options.precision! : 'date';
  }

  private _updateTrigger(): void {
    const value = this._value;
    // An empty string from `formatDisplay` stands, since `??` gives way only to null and
    // undefined.
    this._showText(value && (this.options.formatDisplay?.(value) ?? this._textOf(value)));
  }

  private _textOf(date: Date): string {
    const precision = this._precision;
    return precision === 'year' ? calendarTexts().year(date.getFullYear()) : formatDate(date, FORMATS[precision]);
  }

  protected _fillSheet(sheet: LmMobilePopup): HTMLElement | undefined {
    this._draft = copyOf(this._value) ?? new Date();
    for (const part of PARTS[this._precision]) {
      const onChange = (value: number) => this._setPart(part, value);
      // Has to be in the map before `_fillWheel` looks for it there.
      this._wheels.set(part, new Wheel({ prefix: this._stem, unit: calendarTexts().units[part], onChange }));
      this._fillWheel(part);
    }
    const columns = [...this._wheels.values()].map(({ el }) => el);
    sheet.contentElement.append(h('div', `${this._stem}-wheels`).children(...columns).el);
    return columns[0];
  }

  protected _confirm(): void {
    // Stored before `onChange` runs, so an owner who calls `getValue` there gets the new date.
    this.setValue(this._draft);
    this.options.onChange?.(new Date(this._draft));
  }

  protected override _onClosed(): void {
    this._wheels.clear();
  }

  private _fillWheel(part: Part): void {
    const value = this._read(part);
    // Correcting the year while the sheet is being built asks for the day wheel before there is
    // one; the result is then undefined and nothing happens.
    const shown = this._wheels.get(part)?.setItems(this._itemsOf(part), value);
    // A year out of bounds isn't there to show: what the wheel shows instead is what counts.
    if (shown !== undefined && shown !== value) this._setPart(part, shown);
  }

  private _itemsOf(part: Part): WheelItem[] {
    const { min, max } = this.options;
    const thisYear = new Date().getFullYear();
    if (part === 'year') {
      return range(min?.getFullYear() ?? thisYear - YEARS_AROUND, max?.getFullYear() ?? thisYear + YEARS_AROUND);
    }
    if (part === 'month') return range(1, 12, calendarTexts().wheelMonth);
    if (part === 'day') return range(1, daysInMonth(this._draft.getFullYear(), this._draft.getMonth()));
    return range(0, part === 'hour' ? 23 : 59, twoDigits);
  }

  private _read(part: Part): number {
    const date = this._draft;
    if (part === 'year') return date.getFullYear();
    // The wheels count months from 1, `Date` from 0; `_setPart` takes the one off again.
    if (part === 'month') return date.getMonth() + 1;
    if (part === 'day') return date.getDate();
    return part === 'hour' ? date.getHours() : date.getMinutes();
  }

  private _setPart(part: Part, value: number): void {
    const date = this._draft;
    if (part === 'day') date.setDate(value);
    else if (part === 'hour') date.setHours(value);
    else if (part === 'minute') date.setMinutes(value);
    else {
      const year = part === 'year' ? value : date.getFullYear();
      const month = part === 'month' ? value - 1 : date.getMonth();
      // Set in one call with the day cut to the month: 31 January 2024 turned to February gives
      // min(31, 29) = 29. Changing the month alone would roll over to 2 March.
      date.setFullYear(year, month, Math.min(date.getDate(), daysInMonth(year, month)));
      // The number of days may have changed. The day fits the month by now, so the wheel has it to
      // show and the calls end here.
      this._fillWheel('day');
    }
  }
}
