import './mobile-date-picker.css';
import { getMobileConfigValue } from '../base/config';
import { h } from '../base/h';
import { downOutlined } from '../base/icons';
import { displayText } from '../base/texts';
import { type ValueOptions, ValueWidget } from '../base/ValueWidget';
import { LmMobilePopup } from '../mobile/LmMobilePopup';
import { daysInMonth } from './calendar';
import { calendarTexts } from './calendarText';
import { formatDate, twoDigits } from './dateText';
import { Wheel, type WheelItem } from './Wheel';

type Precision = 'year' | 'month' | 'date' | 'datetime' | 'time';
type Part = 'year' | 'month' | 'day' | 'hour' | 'minute';

export interface MobileDatePickerOptions extends ValueOptions {
  defaultValue?: Date | null;
  /** The first and the last year to choose from. */
  min?: Date | null;
  max?: Date | null;
  precision?: Precision;
  placeholder?: string;
  title?: string;
  confirmText?: string;
  cancelText?: string;
  onChange?: ((date: Date) => void) | null;
  formatDisplay?: ((date: Date) => string) | null;
}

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

const range = (first: number, last: number, label: (value: number) => string = String): WheelItem[] =>
  Array.from({ length: Math.max(0, last - first + 1) }, (_, place) => ({
    value: first + place,
    label: label(first + place),
  }));

const copyOf = (date: Date | null | undefined) => (date ? new Date(date) : null);

/** Chooses a date on a touch screen: a row that opens a sheet with one wheel for each part. */
export class LmMobileDatePicker extends ValueWidget<Date | null, MobileDatePickerOptions> {
  private readonly _stem = `${getMobileConfigValue('prefixCls')}-date-picker`;
  private readonly _text = h('span', `${this._stem}-trigger-value`);
  private _value: Date | null;
  /** What the wheels show, until it is confirmed. */
  private _draft = new Date();
  private _sheet: LmMobilePopup | null = null;
  private readonly _wheels = new Map<Part, Wheel>();

  constructor(container: Node, options?: MobileDatePickerOptions) {
    super(
      {
        precision: 'date',
        placeholder: displayText('请选择日期'),
        confirmText: displayText('确定'),
        cancelText: displayText('取消'),
      },
      options,
    );
    this._value = copyOf(this.options.defaultValue);
    const arrow = h('span', `${this._stem}-trigger-arrow`).child(downOutlined());
    this._root = h('div', `${this._stem}-trigger`)
      .attr({ role: 'button', tabindex: 0 })
      .children(this._text, arrow)
      .on('click', () => this._open())
      .on('keydown', (event) => {
        if (event.key !== 'Enter' && event.key !== ' ') return;
        event.preventDefault();
        this._open();
      }).el;
    container.appendChild(this._root);
    this._setFields(container, this._root);
    this.setDisabled(Boolean(this.options.disabled));
    this.setStatus(this.options.status);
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

  setDisabled(disabled: boolean): void {
    this.options.disabled = disabled;
    this.rootElement.classList.toggle(`${this._stem}-trigger-disabled`, disabled);
    this.rootElement.setAttribute('aria-disabled', String(disabled));
  }

  override destroy(): void {
    this._sheet?.destroy();
    this._sheet = null;
    super.destroy();
  }

  private get _precision(): Precision {
    return Object.hasOwn(PARTS, this.options.precision ?? '') ? this.options.precision! : 'date';
  }

  private _updateTrigger(): void {
    const { formatDisplay, placeholder = '' } = this.options;
    this._text.innerText(this._value ? (formatDisplay?.(this._value) ?? this._textOf(this._value)) : placeholder);
    this._text.active(!this._value, `${this._stem}-trigger-placeholder`);
  }

  private _textOf(date: Date): string {
    const precision = this._precision;
    return precision === 'year' ? calendarTexts().year(date.getFullYear()) : formatDate(date, FORMATS[precision]);
  }

  private _open(): void {
    if (this._sheet || this.options.disabled) return;
    const { title, cancelText, confirmText } = this.options;
    this._draft = copyOf(this._value) ?? new Date();
    this._sheet = new LmMobilePopup({
      position: 'bottom',
      closeOnMaskClick: true,
      title,
      cancelText,
      confirmText,
      onConfirm: () => {
        this.setValue(this._draft);
        this.options.onChange?.(new Date(this._draft));
      },
      afterClose: () => {
        if (document.activeElement === document.body) this.rootElement.focus({ preventScroll: true });
        this._sheet?.destroy();
        this._sheet = null;
        this._wheels.clear();
      },
    });
    for (const part of PARTS[this._precision]) {
      const onChange = (value: number) => this._setPart(part, value);
      this._wheels.set(part, new Wheel({ prefix: this._stem, unit: calendarTexts().units[part], onChange }));
      this._fillWheel(part);
    }
    const columns = [...this._wheels.values()].map(({ el }) => el);
    this._sheet.contentElement.append(h('div', `${this._stem}-wheels`).children(...columns).el);
    this._sheet.show();
    columns[0]?.focus({ preventScroll: true });
  }

  private _fillWheel(part: Part): void {
    const value = this._read(part);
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
      date.setFullYear(year, month, Math.min(date.getDate(), daysInMonth(year, month)));
      this._fillWheel('day');
    }
  }
}
