import './time-picker.css';
import { type ElementWrapper, h } from '../base/h';
import { CLOCK_SVG } from '../base/icons';
import { displayText } from '../base/texts';
import { LmButton } from '../button/LmButton';
import { CustomScrollbar } from '../layout/CustomScrollbar';
import { PopupField, type PopupFieldOptions } from '../picker/PopupField';
import { twoDigits } from './dateText';

export interface TimeValue {
  h: number;
  m: number;
  s: number;
}

type TimeInput = string | Date | TimeValue | null;

export interface TimePickerOptions extends PopupFieldOptions {
  value?: TimeInput;
  defaultValue?: TimeInput;
  placeholder?: string;
  /** "HH", "mm" and "ss": what there is to choose, and how it is written. */
  format?: string;
  hourStep?: number;
  minuteStep?: number;
  secondStep?: number;
  onChange?: ((text: string, time: TimeValue | null) => void) | null;
  onOpenChange?: ((open: boolean) => void) | null;
}

const PARTS = [
  { part: 'h', token: 'HH', count: 24, step: 'hourStep' },
  { part: 'm', token: 'mm', count: 60, step: 'minuteStep' },
  { part: 's', token: 'ss', count: 60, step: 'secondStep' },
] as const;

type Part = (typeof PARTS)[number];

/** A time text names hours, minutes and seconds in this order; what it leaves out is 0. */
function parseTime(value: TimeInput | undefined): TimeValue | null {
  if (!value) return null;
  if (value instanceof Date) return { h: value.getHours(), m: value.getMinutes(), s: value.getSeconds() };
  if (typeof value !== 'string') return value;
  const [h = 0, m = 0, s = 0] = value.split(':').map((piece) => Number(piece) || 0);
  return { h, m, s };
}

export class LmTimePicker extends PopupField<TimeValue | null, TimePickerOptions> {
  private readonly _field: HTMLInputElement;
  private readonly _columns = this._element('div', '-time-picker-columns');
  private _value: TimeValue | null;

  constructor(container: Node, options?: TimePickerOptions) {
    super(
      { stem: '-time-picker', box: '-input', panel: '-panel', icon: '-suffix' },
      { placeholder: displayText('请选择时间'), format: 'HH:mm:ss', allowClear: true },
      options,
    );
    this._value = parseTime(this.options.value ?? this.options.defaultValue);
    this._field = this._textField('-input-el', this.options.placeholder);
    this._box.append(this._field);
    this._panel.append(this._columns, this._renderFooter());
    this._mount(container, CLOCK_SVG, { gap: 4, flip: 4, clamp: 4, shift: true }, [this._field]);
    this._updateText();
  }

  getValue(): TimeValue | null {
    return this._value && { ...this._value };
  }

  setValue(value: TimeInput | undefined): void {
    this._value = parseTime(value);
    this._updateText();
    this._refreshPanel();
  }

  protected _prepare(): void {
    const parts = PARTS.filter(({ token }) => this.options.format?.includes(token));
    this._columns.replaceChildren(...parts.map((part) => this._createColumn(part)));
  }

  protected _drawPanel(): void {
    this._markSelected('smooth');
  }

  protected override _onOpenChange(open: boolean): void {
    if (open) this._markSelected('instant');
    this.options.onOpenChange?.(open);
  }

  protected _onClear(): void {
    this._value = null;
    this._updateText();
    this._markSelected('instant');
    this.options.onChange?.('', null);
  }

  private _renderFooter(): HTMLElement {
    const footer = this._element('div', '-time-picker-footer');
    const button = (type: 'link' | 'primary', name: string, text: string, onClick: () => void) => {
      const options = { type, size: 'small', children: text, classNames: { root: this._cls(name) } } as const;
      const made = new LmButton(footer, {
        ...options,
        onClick: (event) => {
          event.stopPropagation();
          onClick();
        },
      });
      this.own(() => made.destroy());
    };
    button('link', '-time-picker-now-btn', displayText('此刻'), () => this._selectTime(parseTime(new Date())!));
    button('primary', '-time-picker-ok-btn', displayText('确定'), () => this._setOpen(false));
    return footer;
  }

  private _createColumn({ part, count, step }: Part): HTMLElement {
    // A step of 0 would offer the same value for ever.
    const distance = Math.max(1, Math.floor(Number(this.options[step])) || 1);
    const cells: ElementWrapper[] = [];
    for (let value = 0; value < count; value += distance) {
      const cell = h('li', this._cls('-time-picker-cell'))
        .innerText(twoDigits(value))
        .attr({ role: 'option', 'aria-selected': false, 'data-part': part, 'data-value': value })
        .on('click.stop', () => this._selectTime({ h: 0, m: 0, s: 0, ...this._value, [part]: value }));
      cells.push(cell);
    }
    const column = h('ul', this._cls('-time-picker-column')).children(...cells).el;
    new CustomScrollbar(column);
    return column;
  }

  private _selectTime(time: TimeValue): void {
    this._value = time;
    this._updateText();
    this._markSelected('smooth');
    this.options.onChange?.(this._field.value, { ...time });
  }

  private _updateText(): void {
    this._field.value = this._formatTime();
    this._setFilled(this._value !== null);
  }

  private _formatTime(): string {
    const time = this._value;
    if (!time) return '';
    return PARTS.reduce(
      (text, { part, token }) => text.replace(token, twoDigits(time[part])),
      this.options.format ?? '',
    );
  }

  /** Marks the chosen cells and brings them to the middle of their columns. */
  private _markSelected(behavior: ScrollBehavior): void {
    for (const column of this._columns.children) {
      for (const cell of column.children as HTMLCollectionOf<HTMLElement>) {
        const isSelected = String(this._value?.[cell.dataset.part as Part['part']]) === cell.dataset.value;
        cell.classList.toggle(this._cls('-time-picker-cell-selected'), isSelected);
        cell.setAttribute('aria-selected', String(isSelected));
        const top = cell.offsetTop - (column.clientHeight - cell.offsetHeight) / 2;
        if (isSelected) column.scrollTo({ top, behavior });
      }
    }
  }
}
