/*
 * Lets the user choose a start and an end, as days or as months, and shows both as text in two
 * fields. The panel is drawn anew from the view month, the stored ends and the pending first
 * click, so a change to one of these is seen after a redraw. Choices made by day, time column or
 * shortcut meet in _selectRange, which stores the ends, rewrites the texts, closes or redraws the
 * panel and then reports to the owner. setValue stores and redraws too, but reports nothing.
 */
import { startOf } from '../../kernel/dates';
import { type ElementWrapper, h } from '../base/h';
import { CALENDAR_SVG } from '../base/icons';
import { displayText } from '../base/texts';
import { PopupField, type PopupFieldOptions } from '../picker/PopupField';
import { type DateBounds, OfferedDays } from './bounds';
import { isSameDay, isSameMonth } from './calendar';
import { CalendarParts } from './calendarParts';
import { calendarTexts } from './calendarText';
import { type DateValue, formatDate, hasTime, parseDate } from './dateText';
import { atTime, createTimeFooter, TimeColumns, type TimeValue, timeOf } from './TimeColumns';

type DateRange = readonly [start: DateValue, end: DateValue];

export interface RangePickerOptions extends PopupFieldOptions, DateBounds {
  picker?: 'date' | 'month';
  /**
   * "YYYY", "MM" and "DD" stand for the year, month and day. With "HH", and "mm" and "ss" behind it, both ends have a
   * time too, and the panel stays open until they are confirmed.
   */
  format?: string;
  separator?: string;
  placeholder?: readonly [string, string];
  value?: DateRange | null;
  defaultValue?: DateRange | null;
  shortcuts?: readonly { text: string; value: DateRange }[] | null;
  onChange?: ((dates: [Date, Date] | null, texts: [string, string]) => void) | null;
}

type Side = 'left' | 'right';

/** What two calendars need side by side, in pixels. A narrower window shows one. */
const PAIR_WIDTH = 520;

/** A day is meant as a whole until somebody says more. */
const WHOLE_DAY: readonly [TimeValue, TimeValue] = [
  { h: 0, m: 0, s: 0 },
  { h: 23, m: 59, s: 59 },
];

export class LmRangePicker extends PopupField<[Date | null, Date | null] | null, RangePickerOptions> {
  private readonly _calendar = new CalendarParts(this._cls('-date-picker'));
  private readonly _fields: [HTMLInputElement, HTMLInputElement];
  private readonly _ofMonths: boolean;
  private readonly _format: string;
  private _start: Date | null = null;
  private _end: Date | null = null;
  /** The first of the two clicks that choose a range. It is forgotten when the panel closes before the second. */
  private _firstClick: Date | null = null;
  /**
   * Year and month, counted from 0, of the left or single calendar. The right one is derived from
   * them in _drawPanel and has no state of its own.
   */
  private _viewYear: number;
  private _viewMonth: number;
  /**
   * What the panel was last drawn for. The resize listener compares it with the window, so a
   * redraw happens when the width crosses the limit and not at every step of a resize.
   */
  private _isNarrow = false;
  /** For formats with a time: the place of the calendars, and the columns of both ends. */
  private _timed: { calendars: HTMLElement; columns: TimeColumns[] } | null = null;
  /**
   * Times for the earlier and the later end, in that order. It is a copy because _onTimeChoice
   * writes into the array, which would otherwise change WHOLE_DAY for other pickers.
   */
  private _times = [...WHOLE_DAY];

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
    // A function rather than an object, so that minWidth follows _isNarrow, which can change after
    // the constructor has run.
    const rules = () => ({
      gap: 4,
      flip: 8,
      clamp: 8,
      shift: true,
      minWidth: this._isNarrow ? 0 : PAIR_WIDTH,
    });
    this._mount(container, CALENDAR_SVG, rules, this._fields);
    this.listen(window, 'resize', () => {
      if (isNarrow() !== this._isNarrow) this._refreshPanel();
    });
    // Today is where an empty picker begins, unless the bounds exclude it: with a min two years
    // ahead, the calendar begins at the month of that min.
    const view = new OfferedDays(this.options).clamp(new Date());
    this._viewYear = view.getFullYear();
    this._viewMonth = view.getMonth();
    this.setValue(defaultValue ?? value);
    // For an empty range setValue returns early, as both ends are null already. This call is what
    // sets the texts and the filled state then.
    this._updateText();
  }

  /** Both ends, of which one may be open, or null. */
  getValue(): [Date | null, Date | null] | null {
    // Dates can be changed in place, so the caller gets copies and can't move the stored ends
    // through them.
    const copy = (date: Date | null) => date && new Date(date);
    return this._start || this._end ? [copy(this._start), copy(this._end)] : null;
  }

  setValue(range: DateRange | null | undefined): void {
    const [start, end] = [parseDate(range?.[0], this._format), parseDate(range?.[1], this._format)];
    // Who has clicked on the first day goes on to the second when the owner repeats itself.
    if (start?.getTime() === this._start?.getTime() && end?.getTime() === this._end?.getTime()) return;
    this._firstClick = null;
    this._start = start;
    this._end = end;
    // An end without a date gets its whole-day time back, so that the next days clicked don't
    // inherit a time from the range before.
    this._times = [start ? timeOf(start) : WHOLE_DAY[0], end ? timeOf(end) : WHOLE_DAY[1]];
    this._updateText();
    if (start) [this._viewYear, this._viewMonth] = [start.getFullYear(), start.getMonth()];
    this._refreshPanel();
  }

  /**
   * A column can be measured and scrolled only while it is laid out, so the chosen times are
   * centred once the panel is open, without a visible scroll.
   */
  protected override _onOpenChange(open: boolean): void {
    if (open) this._showTimes('instant');
  }

  /**
   * Starts a fresh choice at the month of the start. Without a start the view stays where the user
   * last turned it.
   */
  protected _prepare(): void {
    this._firstClick = null;
    if (this._start) {
      this._viewYear = this._start.getFullYear();
      this._viewMonth = this._start.getMonth();
    }
    this._drawPanel();
  }

  /**
   * The page keys click the arrows found in the panel. Grids of months have no single arrows, so
   * there the keys turn years with or without Shift.
   */
  protected override _onPanelKey(event: KeyboardEvent): boolean {
    return this._calendar.turnPage(this._panel, event) || super._onPanelKey(event);
  }

  protected _onClear(): void {
    this._firstClick = null;
    this.setValue(null);
    // With no range stored, setValue returns before it redraws. A first click that was pending
    // would then stay marked, so the panel is refreshed here in any case.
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

  /**
   * The first click is merely remembered and marked, and the second completes the range. The same
   * day clicked twice gives a range of that one day.
   */
  private _onDateClick(date: Date): void {
    const first = this._firstClick;
    if (!first) {
      this._firstClick = date;
      this._drawPanel();
    } else {
      // The clicks may come in either order: the 20th and then the 5th give the 5th to the 20th.
      // Times go by place in the sorted pair, not by click, so with whole-day times the 5th gets
      // 00:00:00 and the 20th 23:59:59.
      const days = date < first ? [date, first] : [first, date];
      const [start, end] = days.map((day, place) => (this._timed ? atTime(day, this._times[place]!) : day));
      this._selectRange(start!, end!);
    }
  }

  /**
   * Without a complete range, or while a second click is awaited, the time is just kept for
   * _onDateClick to use. Otherwise it changes the range at once and is reported.
   */
  private _onTimeChoice(end: 0 | 1, time: TimeValue): void {
    this._times[end] = time;
    if (this._start && this._end && !this._firstClick) {
      const ends = [this._start, this._end].map((day, place) => atTime(day, this._times[place]!));
      // On a single day a new time can put the start behind the end. From 09:00 to 12:00, choosing
      // hour 15 for the start gives 15:00 and 12:00, which become 12:00 to 15:00. _selectRange
      // then reads _times from the sorted ends, so the columns swap as well.
      const [start, last] = ends.sort((one, other) => one.getTime() - other.getTime());
      this._selectRange(start!, last!);
    }
    this._showTimes('smooth');
  }

  private _showTimes(behavior: ScrollBehavior): void {
    this._timed?.columns.forEach((columns, end) => {
      columns.show(this._times[end]!, behavior);
    });
  }

  private _selectRange(start: Date, end: Date): void {
    const offered = new OfferedDays(this.options);
    this._firstClick = null;
    // An offered day can still have times outside the bounds. With a max of 18:00 on the 10th, the
    // whole-day end of 23:59:59 on that day is pulled back to 18:00.
    const exact = (date: Date) => (this._timed ? parseDate(offered.clamp(date), this._format)! : date);
    this._start = exact(start);
    this._end = exact(end);
    // Read back from the ends because clamping may have changed them, and the columns must show
    // the times that are in force.
    this._times = [timeOf(this._start), timeOf(this._end)];
    this._updateText();
    if (this._timed) this._drawPanel();
    else this._setOpen(false);
    // Comes last, so an owner who calls getValue in the callback finds the new range. The dates
    // are copies, which keeps the stored ends out of the owner's hands.
    this.options.onChange?.(
      [new Date(this._start), new Date(this._end)],
      [this._textOf(this._start), this._textOf(this._end)],
    );
  }

  private _turnMonths(months: number): void {
    // Date carries months over the year: December 2024, month 11, plus 1 becomes month 0 of 2025,
    // and January minus 12 becomes January of the year before. Day 1 exists in each month, so none
    // is skipped.
    const view = new Date(this._viewYear, this._viewMonth + months, 1);
    this._viewYear = view.getFullYear();
    this._viewMonth = view.getMonth();
    this._drawPanel();
  }

  protected _drawPanel(): void {
    const [year, month] = [this._viewYear, this._viewMonth];
    this._isNarrow = isNarrow();
    // The second calendar is one step further on: the next year for months, the next month for
    // days, where December is followed by January of the next year.
    const render = (step: 0 | 1, side?: Side) => {
      if (this._ofMonths) return this._renderMonthGrid(year + step, side);
      const first = new Date(year, month + step, 1);
      return this._renderDateGrid(first.getFullYear(), first.getMonth(), side);
    };
    const calendars = this._isNarrow ? [render(0)] : [render(0, 'left'), render(1, 'right')];
    const panels = h('div', this._cls('-range-picker-panels')).children(...calendars);
    // The time columns and the footer are built once and kept, while the calendars above them are
    // replaced at each draw. Rebuilding them too would lose their scroll positions and add another
    // footer to the panel.
    if (hasTime(this._format)) this._timed ??= this._renderTimed();
    (this._timed?.calendars ?? this._panel).replaceChildren(...this._renderShortcuts(), panels.el);
    this._showTimes('smooth');
  }

  private _renderTimed() {
    const prefix = this._cls('-time-picker');
    const columns = ([0, 1] as const).map(
      (end) => new TimeColumns({ prefix, format: this._format, onChoose: (time) => this._onTimeChoice(end, time) }),
    );
    const halves = ['开始时间', '结束时间'].map((title, end) =>
      h('div', this._cls('-range-picker-time')).children(
        h('div', this._cls('-range-picker-time-title')).innerText(displayText(title)),
        columns[end]!.el,
      ),
    );
    const calendars = h('div').el;
    // There is no button for the present moment, as it wouldn't be clear which end it is for. The
    // other one just closes the panel, since complete ranges are reported as they are chosen.
    const footer = createTimeFooter(prefix, null, () => this._setOpen(false));
    this.own(() => footer.destroy());
    this._panel.append(calendars, h('div', this._cls('-range-picker-times')).children(...halves).el, footer.el);
    return { calendars, columns };
  }

  private _renderShortcuts(): HTMLElement[] {
    const { shortcuts } = this.options;
    if (!shortcuts?.length) return [];
    const buttons = shortcuts.map(({ text, value }) =>
      h('button', this._cls('-range-picker-shortcut'))
        .attr('type', 'button')
        .innerText(text)
        .on('click.stop', () => {
          const [start, end] = [parseDate(value[0], this._format), parseDate(value[1], this._format)];
          // A shortcut with an end that can't be parsed does nothing when clicked. Otherwise it
          // takes the same way as two clicks, including the clamping of timed ends.
          if (start && end) this._selectRange(start, end);
        }),
    );
    return [h('div', this._cls('-range-picker-shortcuts')).children(...buttons).el];
  }

  /** The ends to mark: while a range is being chosen, its first click alone. */
  private get _shownRange(): { start: Date | null; end: Date | null } {
    // Cells stand for midnight, so the ends are cut to midnight as well. An end on the 8th at
    // 23:59:59 would otherwise lie after the cell of the 8th, which would be marked as inside the
    // range and as its end.
    const dayOf = (date: Date | null) => date && startOf(date, 'day');
    if (this._firstClick) return { start: this._firstClick, end: null };
    return { start: dayOf(this._start), end: dayOf(this._end) };
  }

  private _renderMonthGrid(year: number, side?: Side): ElementWrapper {
    const offered = new OfferedDays(this.options);
    const { start, end } = this._shownRange;
    return h('div', this._cls('-range-picker-month-panel')).children(
      this._calendar.header({
        title: [calendarTexts().year(year)],
        side,
        turnYears: (step) => this._turnMonths(step * 12),
      }),
      this._calendar.dozen('month', (month) => {
        // The first day stands for the month when it is clicked. Without times, January to March
        // 2024 is therefore stored and reported as 1 January and 1 March, not 31 March.
        const first = new Date(year, month, 1);
        const isEnd = isSameMonth(first, start) || isSameMonth(first, end);
        const isOffered = offered.hasMonth(year, month);
        const states = {
          '-selected': isEnd,
          '-in-range': !isEnd && isBetween(first, start, end),
          '-disabled': !isOffered,
        };
        const choose = isOffered ? () => this._onDateClick(first) : undefined;
        return this._calendar.cell(calendarTexts().month(month), states, choose);
      }),
    );
  }

  private _renderDateGrid(year: number, month: number, side?: Side): ElementWrapper {
    // Made once for the grid, so the bounds are parsed once and not for each of its 42 cells.
    const offered = new OfferedDays(this.options);
    return h('div', this._cls('-range-picker-date-panel')).children(
      this._calendar.header({
        title: [calendarTexts().yearMonth(year, month)],
        side,
        turnYears: (step) => this._turnMonths(step * 12),
        turnMonths: (step) => this._turnMonths(step),
      }),
      this._calendar.days(year, month, (date, isOther) => this._createDayCell(date, isOther, offered.has(date))),
    );
  }

  private _createDayCell(date: Date, isOther: boolean, isOffered: boolean): ElementWrapper {
    const { start, end } = this._shownRange;
    const [isStart, isEnd] = [isSameDay(date, start), isSameDay(date, end)];
    const states = {
      '-other': isOther,
      '-today': isSameDay(date, new Date()),
      '-selected': isStart || isEnd,
      '-in-range': isBetween(date, start, end),
      '-range-start': isStart,
      '-range-end': isEnd,
      '-disabled': !isOffered,
    };
    // Days of the neighbouring months can be chosen too if they are offered. Without an action the
    // cell is marked as disabled for assistive technology.
    return this._calendar.cell(date.getDate(), states, isOffered ? () => this._onDateClick(date) : undefined);
  }
}

const isNarrow = () => document.documentElement.clientWidth < PAIR_WIDTH;

/**
 * Both ends are excluded, and an open end means that nothing lies between. After the first click
 * no day is shaded for that reason.
 */
const isBetween = (date: Date, start: Date | null, end: Date | null) =>
  start !== null && end !== null && date > start && date < end;
