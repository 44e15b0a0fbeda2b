import { type ElementWrapper, h } from '../base/h';
import { CALENDAR_SVG } from '../base/icons';
import { displayText } from '../base/texts';
import { PopupField, type PopupFieldOptions } from '../picker/PopupField';
import { isSameDay, isSameMonth } from './calendar';
import { CalendarParts } from './calendarParts';
import { calendarTexts } from './calendarText';
import { type DateValue, formatDate, parseDay } from './dateText';

type DateRange = readonly [start: DateValue, end: DateValue];

export interface RangePickerOptions extends PopupFieldOptions {
  picker?: 'date' | 'month';
  /** "YYYY", "MM" and "DD" stand for the year, month and day. */
  format?: string;
  separator?: string;
  placeholder?: readonly [string, string];
  value?: DateRange | null;
  defaultValue?: DateRange | null;
  /** True for days that can't be chosen. */
  disabledDate?: ((date: Date) => boolean) | null;
  shortcuts?: readonly { text: string; value: DateRange }[] | null;
  onChange?: ((dates: [Date, Date] | null, texts: [string, string]) => void) | null;
}

type Side = 'left' | 'right';

export class LmRangePicker extends PopupField<[Date | null, Date | null] | null, RangePickerOptions> {
  private readonly _calendar = new CalendarParts(this._cls('-date-picker'));
  private readonly _fields: [HTMLInputElement, HTMLInputElement];
  private readonly _ofMonths: boolean;
  private readonly _format: string;
  private _start: Date | null = null;
  private _end: Date | null = null;
  /** The first of the two clicks that choose a range. It is forgotten when the panel closes before the second. */
  private _firstClick: Date | null = null;
  private _viewYear: number;
  private _viewMonth: number;

  constructor(container: Node, options?: RangePickerOptions) {
    super(
      { stem: '-range-picker', box: '-input', panel: '-panel', icon: '-suffix' },
      { separator: displayText('到'), allowClear: true },
      options,
    );
    const { picker, format, separator, placeholder, value, defaultValue } = this.options;
    this._ofMonths = picker === 'month';
    this._format = format || (this._ofMonths ? 'YYYY-MM' : 'YYYY-MM-DD');
    const hints =
      placeholder ?? (this._ofMonths ? ['开始月份', '结束月份'] : ['开始日期', '结束日期']).map(displayText);
    this._fields = [this._textField('-input-el', hints[0]), this._textField('-input-el', hints[1])];
    const between = h('span', this._cls('-range-picker-separator')).innerText(separator ?? '').el;
    this._box.append(this._fields[0], between, this._fields[1]);
    this._mount(container, CALENDAR_SVG, { gap: 4, flip: 8, clamp: 8, minWidth: 520 }, this._fields);
    const today = new Date();
    this._viewYear = today.getFullYear();
    this._viewMonth = today.getMonth();
    this.setValue(defaultValue ?? value);
    this._updateText();
  }

  /** Both ends, of which one may be open, or null. */
  getValue(): [Date | null, Date | null] | null {
    const copy = (date: Date | null) => date && new Date(date);
    return this._start || this._end ? [copy(this._start), copy(this._end)] : null;
  }

  setValue(range: DateRange | null | undefined): void {
    const [start, end] = [parseDay(range?.[0], this._format), parseDay(range?.[1], this._format)];
    // Who has clicked on the first day goes on to the second when the owner repeats itself.
    if (start?.getTime() === this._start?.getTime() && end?.getTime() === this._end?.getTime()) return;
    this._firstClick = null;
    this._start = start;
    this._end = end;
    this._updateText();
    if (start) [this._viewYear, this._viewMonth] = [start.getFullYear(), start.getMonth()];
    this._refreshPanel();
  }

  protected _prepare(): void {
    this._firstClick = null;
    if (this._start) {
      this._viewYear = this._start.getFullYear();
      this._viewMonth = this._start.getMonth();
    }
    this._drawPanel();
  }

  protected override _onPanelKey(event: KeyboardEvent): boolean {
    return this._calendar.turnPage(this._panel, event) || super._onPanelKey(event);
  }

  protected _onClear(): void {
    this._firstClick = null;
    this.setValue(null);
    this._refreshPanel();
    this.options.onChange?.(null, ['', '']);
  }

  private _updateText(): void {
    this._fields[0].value = this._textOf(this._start);
    this._fields[1].value = this._textOf(this._end);
    this._setFilled(this._start !== null || this._end !== null);
  }

  private _textOf(date: Date | null): string {
    return date ? formatDate(date, this._format) : '';
  }

  private _onDateClick(date: Date): void {
    const first = this._firstClick;
    if (!first) {
      this._firstClick = date;
      this._drawPanel();
    } else if (date < first) this._selectRange(date, first);
    else this._selectRange(first, date);
  }

  private _selectRange(start: Date, end: Date): void {
    this._start = start;
    this._end = end;
    this._updateText();
    this._setOpen(false);
    this.options.onChange?.([new Date(start), new Date(end)], [this._textOf(start), this._textOf(end)]);
  }

  private _turnMonths(months: number): void {
    const view = new Date(this._viewYear, this._viewMonth + months, 1);
    this._viewYear = view.getFullYear();
    this._viewMonth = view.getMonth();
    this._drawPanel();
  }

  protected _drawPanel(): void {
    const [year, month] = [this._viewYear, this._viewMonth];
    const next = new Date(year, month + 1, 1);
    const calendars = this._ofMonths
      ? [this._renderMonthGrid(year, 'left'), this._renderMonthGrid(year + 1, 'right')]
      : [this._renderDateGrid(year, month, 'left'), this._renderDateGrid(next.getFullYear(), next.getMonth(), 'right')];
    const panels = h('div', this._cls('-range-picker-panels')).children(...calendars);
    this._panel.replaceChildren(...this._renderShortcuts(), panels.el);
  }

  private _renderShortcuts(): HTMLElement[] {
    const { shortcuts } = this.options;
    if (!shortcuts?.length) return [];
    const buttons = shortcuts.map(({ text, value }) =>
      h('button', this._cls('-range-picker-shortcut'))
        .attr('type', 'button')
        .innerText(text)
        .on('click.stop', () => {
          const [start, end] = [parseDay(value[0], this._format), parseDay(value[1], this._format)];
          if (start && end) this._selectRange(start, end);
        }),
    );
    return [h('div', this._cls('-range-picker-shortcuts')).children(...buttons).el];
  }

  /** The ends to mark: while a range is being chosen, its first click alone. */
  private get _shownRange(): { start: Date | null; end: Date | null } {
    return this._firstClick ? { start: this._firstClick, end: null } : { start: this._start, end: this._end };
  }

  private _renderMonthGrid(year: number, side: Side): ElementWrapper {
    const { start, end } = this._shownRange;
    return h('div', this._cls('-range-picker-month-panel')).children(
      this._calendar.header({
        title: [calendarTexts().year(year)],
        side,
        turnYears: (step) => this._turnMonths(step * 12),
      }),
      this._calendar.dozen('month', (month) => {
        const first = new Date(year, month, 1);
        const isEnd = isSameMonth(first, start) || isSameMonth(first, end);
        const states = { '-selected': isEnd, '-in-range': !isEnd && isBetween(first, start, end) };
        return this._calendar.cell(calendarTexts().month(month), states, () => this._onDateClick(first));
      }),
    );
  }

  private _renderDateGrid(year: number, month: number, side: Side): ElementWrapper {
    return h('div', this._cls('-range-picker-date-panel')).children(
      this._calendar.header({
        title: [calendarTexts().yearMonth(year, month)],
        side,
        turnYears: (step) => this._turnMonths(step * 12),
        turnMonths: (step) => this._turnMonths(step),
      }),
      this._calendar.days(year, month, (date, isOther) => this._createDayCell(date, isOther)),
    );
  }

  private _createDayCell(date: Date, isOther: boolean): ElementWrapper {
    const { start, end } = this._shownRange;
    const isDisabled = Boolean(this.options.disabledDate?.(date));
    const [isStart, isEnd] = [isSameDay(date, start), isSameDay(date, end)];
    const states = {
      '-other': isOther,
      '-today': isSameDay(date, new Date()),
      '-selected': isStart || isEnd,
      '-in-range': isBetween(date, start, end),
      '-range-start': isStart,
      '-range-end': isEnd,
      '-disabled': isDisabled,
    };
    return this._calendar.cell(date.getDate(), states, isDisabled ? undefined : () => this._onDateClick(date));
  }
}

const isBetween = (date: Date, start: Date | null, end: Date | null) =>
  start !== null && end !== null && date > start && date < end;
