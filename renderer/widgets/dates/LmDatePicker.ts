/*
 * Lets a year, a month or a day, and with a suitable format a time, be chosen by typing or from a
 * calendar. The constructor decides between a panel that stands in the page and a box that opens
 * one. Cells, time columns and typed text all lead to `_choose`, which stores the date, rewrites
 * the field and reports it. `_level`, `_viewYear` and `_viewMonth` say what the panel draws and
 * move independently of `_value`, so turning pages chooses nothing; a change to them shows only
 * once the panel is drawn again.
 */
import { h } from '../base/h';
import { CALENDAR_SVG } from '../base/icons';
import { displayText } from '../base/texts';
import { PopupField, type PopupFieldOptions } from '../picker/PopupField';
import { type DateBounds, OfferedDays } from './bounds';
import { isSameDay, isSameMonth } from './calendar';
import { CalendarParts } from './calendarParts';
import { calendarTexts } from './calendarText';
import { type DateValue, formatDate, hasTime, parseDate } from './dateText';
import { atTime, createTimeFooter, TimeColumns, timeOf } from './TimeColumns';

type PickerLevel = 'date' | 'month' | 'year';

export interface DatePickerOptions extends PopupFieldOptions, DateBounds {
  /** What a choice completes. */
  picker?: PickerLevel;
  /**
   * "YYYY", "MM" and "DD" stand for the year, month and day. With "HH", and "mm" and "ss" behind it, a time is chosen
   * too, and the panel stays open until it is confirmed.
   */
  format?: string;
  value?: DateValue;
  defaultValue?: DateValue;
  placeholder?: string;
  /** The calendar stands in the page, without a box that opens it. */
  open?: boolean;
  /**
   * Gets a copy of the date and its text in the format; clearing gives null and an empty string.
   * `setValue` itself doesn't call it.
   */
  onChange?: ((date: Date | null, text: string) => void) | null;
  onOpenChange?: ((open: boolean) => void) | null;
}

/**
 * An empty `format` falls back to these as well as a missing one. None of them has a time, so the
 * time columns need a format of the caller's own.
 */
const FORMATS: Record<PickerLevel, string> = { date: 'YYYY-MM-DD', month: 'YYYY-MM', year: 'YYYY' };
const PLACEHOLDERS: Record<PickerLevel, string> = { date: '请选择日期', month: '请选择月份', year: '请选择年份' };

export class LmDatePicker extends PopupField<Date | null, DatePickerOptions> {
  private readonly _calendar = new CalendarParts(this._cls('-date-picker'));
  private readonly _field: HTMLInputElement;
  /** The date that stands in the field and was not taken over yet. */
  private _typed: Date | null = null;
  private readonly _picker: PickerLevel;
  private readonly _format: string;
  /**
   * Null while nothing is chosen. Callers get copies, as a `Date` they changed would otherwise
   * change the value too.
   */
  private _value: Date | null;
  /** The level that the panel shows now, on the way to the one to choose. */
  private _level: PickerLevel;
  /**
   * The page on view, with the month counted from 0. It may be far from `_value` while someone
   * looks around.
   */
  private _viewYear: number;
  private _viewMonth: number;
  /** For formats with a time: the place of the calendar, and the columns beside it. */
  private _timed: { calendar: HTMLElement; columns: TimeColumns } | null = null;

  constructor(container: Node, options?: DatePickerOptions) {
    super({ stem: '-date-picker', box: '-input', panel: '-panel', icon: '-suffix' }, {}, options);
    const { picker, format, value, defaultValue, placeholder, open } = this.options;
    this._picker = picker ?? 'date';
    this._level = this._picker;
    this._format = format || FORMATS[this._picker];
    this._value = parseDate(value ?? defaultValue, this._format);
    // Without a value the view starts at today, clamped to the bounds, so that days to choose from
    // are in view even if the bounds lie in another year.
    const view = this._value ?? new OfferedDays(this.options).clamp(new Date());
    this._viewYear = view.getFullYear();
    this._viewMonth = view.getMonth();

    // Made in both modes, since `_updateText` writes to the field even when the panel stands
    // alone.
    this._field = this._textField('-input-el', placeholder ?? displayText(PLACEHOLDERS[this._picker]));
    if (open) {
      this._addClasses(this.rootElement, this._cls('-date-picker-inline'));
      this.rootElement.append(this._panel);
      container.appendChild(this.rootElement);
      this._setFields(container, this._panel);
      this._bindPanel();
      this._drawPanel();
    } else {
      this._box.append(this._field);
      this._field.readOnly = false;
      this.listen(this._field, 'input', () => this._followText());
      this._mount(container, CALENDAR_SVG, { gap: 4, flip: 8, clamp: 8, shift: true, minWidth: 260 }, [this._field]);
      this._updateText();
    }
  }

  getValue(): Date | null {
    return this._value && new Date(this._value);
  }

  /**
   * Two empty values count as equal, since both sides of the comparison give undefined. An equal
   * value also leaves half-typed text alone, because `_updateText` isn't reached.
   */
  setValue(value: DateValue): void {
    const date = parseDate(value, this._format);
    // Who looks through the months goes on doing so when the owner repeats itself.
    if (date?.getTime() === this._value?.getTime()) return;
    this._value = date;
    this._updateText();
    if (date) [this._viewYear, this._viewMonth] = [date.getFullYear(), date.getMonth()];
    this._refreshPanel();
  }

  override setDisabled(disabled: boolean): void {
    super.setDisabled(disabled);
    if (this.options.open) this._panel.tabIndex = disabled ? -1 : 0;
  }

  /**
   * Returns to the level to choose and to the page of the value, whatever was looked at before.
   * Without a value the last page stays.
   */
  protected _prepare(): void {
    this._level = this._picker;
    if (this._value) {
      this._viewYear = this._value.getFullYear();
      this._viewMonth = this._value.getMonth();
    }
    this._drawPanel();
  }

  protected override _onOpenChange(open: boolean): void {
    // Read first, because `_updateText` sets it to null. On closing, the owner hears of that
    // before the typed date is taken and reported.
    const typed = this._typed;
    if (open) this._timed?.columns.show(this._value && timeOf(this._value), 'instant');
    else this._updateText(); // what is no date goes
    this.options.onOpenChange?.(open);
    if (typed && !open) this._takeTyped(typed);
  }

  protected override _onEscape(): void {
    // With nothing typed left, a closing that follows takes nothing over and the field returns to
    // the value.
    this._typed = null;
  }

  /** A date that is being typed shows in the calendar, and counts for whoever presses Enter or goes on. */
  private _followText(): void {
    // Read before opening and put back after it, so that the typing survives an owner who calls
    // `setValue` from `onOpenChange`.
    const typed = this._field.value;
    this._setOpen(true);
    this._field.value = typed;
    // Null as long as the text is no date; the calendar then keeps its page.
    this._typed = parseDate(typed, this._format);
    this._cursor.reset();
    if (this._typed) this._show(this._picker, this._typed.getFullYear(), this._typed.getMonth());
  }

  /**
   * Reduces the date to what the picker chooses: 20 May 2024 becomes 1 May for a month and 1
   * January for a year. With a time, a date out of bounds is clamped; without one, a date that
   * isn't offered is dropped.
   */
  private _takeTyped(date: Date): void {
    const offered = new OfferedDays(this.options);
    const [year, month] = [date.getFullYear(), date.getMonth()];
    const first = { date, month: new Date(year, month, 1), year: new Date(year, 0, 1) }[this._picker];
    if (this._timed) this._choose(offered.clamp(date));
    else if (offered.has(first)) this._choose(first);
  }

  protected override _onPanelKey(event: KeyboardEvent): boolean {
    const typed = this._typed;
    // Whoever moves on with the arrows has left the text, so a later Enter belongs to the calendar
    // and not to the typed date.
    if (event.key.startsWith('Arrow')) this._typed = null;
    if (event.key === 'Enter' && typed) {
      this._typed = null;
      this._takeTyped(typed);
      return true;
    }
    return this._calendar.turnPage(this._panel, event) || super._onPanelKey(event);
  }

  protected _onClear(): void {
    this._value = null;
    this._updateText();
    this._refreshPanel();
    this.options.onChange?.(null, '');
  }

  private _updateText(): void {
    this._typed = null;
    this._field.value = this._value ? formatDate(this._value, this._format) : '';
    this._setFilled(this._value !== null);
  }

  private _choose(date: Date): void {
    // Value and field are up to date before `onChange` runs, so an owner who hands the same moment
    // back to `setValue` meets its early return.
    this._value = date;
    this._updateText();
    if (this.options.open || this._timed) this._drawPanel();
    else this._setOpen(false);
    this.options.onChange?.(new Date(date), formatDate(date, this._format));
  }

  /** The day comes with the time that was there, or begins. */
  private _chooseDay(day: Date): void {
    // With 20 May 08:30 as the value, a click on the 3rd gives 3 May 08:30. The old time may carry
    // the day past a bound, hence the clamp below.
    const moment = this._timed && this._value ? atTime(day, timeOf(this._value)) : day;
    this._choose(this._timed ? new OfferedDays(this.options).clamp(moment) : day);
  }

  private _show(level: PickerLevel, year: number, month = this._viewMonth): void {
    // Lets `Date` carry months over: a step on from December 2024 asks for month 12 and gives
    // January 2025, a step back from January asks for -1.
    const view = new Date(year, month, 1);
    this._level = level;
    this._viewYear = view.getFullYear();
    this._viewMonth = view.getMonth();
    this._drawPanel();
  }

  protected _drawPanel(): void {
    const render = { date: this._renderDays, month: this._renderMonths, year: this._renderYears }[this._level];
    // Built once and kept. Later draws replace only what is in its calendar, so the columns and
    // the footer stay.
    if (hasTime(this._format)) this._timed ??= this._renderTimed();
    (this._timed?.calendar ?? this._panel).replaceChildren(...render.call(this).map(({ el }) => el));
    this._timed?.columns.show(this._value && timeOf(this._value), 'smooth');
  }

  private _renderTimed() {
    const prefix = this._cls('-time-picker');
    const choose = (date: Date) => this._choose(new OfferedDays(this.options).clamp(date));
    const columns = new TimeColumns({
      prefix,
      format: this._format,
      // A time chosen before any day is put on today.
      onChoose: (time) => choose(atTime(this._value ?? new Date(), time)),
    });
    const calendar = h('div', this._cls('-date-picker-calendar')).el;
    this._panel.append(h('div', this._cls('-date-picker-timed')).children(calendar, columns.el).el);
    // A calendar in the page has nothing to close, so it gets no footer.
    if (!this.options.open) {
      const now = () => {
        const moment = parseDate(new Date(), this._format)!;
        // Asks about the day at midnight, not about the present time. If today isn't offered, the
        // button does nothing.
        if (!new OfferedDays(this.options).has(atTime(moment, { h: 0, m: 0, s: 0 }))) return;
        choose(moment);
        // `_choose` redraws the page that was on view; this moves it to the chosen day.
        this._prepare();
      };
      const footer = createTimeFooter(prefix, now, () => this._setOpen(false));
      this.own(() => footer.destroy());
      this._panel.append(footer.el);
    }
    return { calendar, columns };
  }

  private _renderYears() {
    // 2024 gives 2020. The twelve places then run from 2019 to 2030, and the first and the last
    // are marked as belonging to other decades.
    const decade = Math.floor(this._viewYear / 10) * 10;
    const offered = new OfferedDays(this.options);
    return [
      this._calendar.header({
        title: [`${decade} ~ ${decade + 9}`],
        turnYears: (step) => this._show('year', this._viewYear + step * 10),
      }),
      this._calendar.dozen('year', (place) => {
        const year = decade - 1 + place;
        const isOffered = offered.hasSome(new Date(year, 0, 1), new Date(year + 1, 0, 1));
        const states = {
          '-other': place === 0 || place === 11,
          '-selected': this._value?.getFullYear() === year,
          '-disabled': !isOffered,
        };
        // Only a picker of years takes the year as its value; the others go on to the months, and
        // `_value` stays as it was.
        const choose = () => {
          if (this._picker === 'year') this._choose(new Date(year, 0, 1));
          else this._show('month', year);
        };
        return this._calendar.cell(year, states, isOffered ? choose : undefined);
      }),
    ];
  }

  private _renderMonths() {
    const year = this._viewYear;
    const offered = new OfferedDays(this.options);
    return [
      this._calendar.header({
        title: [this._yearLink()],
        turnYears: (step) => this._show('month', year + step),
      }),
      this._calendar.dozen('month', (month) => {
        const first = new Date(year, month, 1);
        const isOffered = offered.hasMonth(year, month);
        const states = { '-selected': isSameMonth(first, this._value), '-disabled': !isOffered };
        const choose = () => {
          if (this._picker === 'month') this._choose(first);
          else this._show('date', year, month);
        };
        return this._calendar.cell(calendarTexts().month(month), states, isOffered ? choose : undefined);
      }),
    ];
  }

  private _renderDays() {
    const [year, month] = [this._viewYear, this._viewMonth];
    const offered = new OfferedDays(this.options);
    const { isYearFirst, month: monthText } = calendarTexts();
    // Each link leads up: the month to the months of this year, the year to its decade.
    const links = [this._yearLink(), this._calendar.link(monthText(month), () => this._show('month', year))];
    return [
      this._calendar.header({
        title: isYearFirst ? links : links.reverse(),
        turnYears: (step) => this._show('date', year + step),
        // May ask for month -1 or 12, which `_show` turns into the neighbouring year.
        turnMonths: (step) => this._show('date', year, month + step),
      }),
      this._calendar.days(year, month, (date, isOther) => this._createDayCell(date, isOther, offered.has(date))),
    ];
  }

  private _yearLink() {
    return this._calendar.link(calendarTexts().year(this._viewYear), () => this._show('year', this._viewYear));
  }

  /**
   * Days of the neighbouring months can be chosen too; `isOther` only changes their look. The
   * value is compared by day, so its time doesn't keep the cell from being marked.
   */
  private _createDayCell(date: Date, isOther: boolean, isOffered: boolean) {
    const states = {
      '-other': isOther,
      '-today': isSameDay(date, new Date()),
      '-selected': isSameDay(date, this._value),
      '-disabled': !isOffered,
    };
    return this._calendar.cell(date.getDate(), states, isOffered ? () => this._chooseDay(date) : undefined);
  }
}
