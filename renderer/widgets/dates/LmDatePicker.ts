import { CALENDAR_SVG } from '../base/icons';
import { displayText } from '../base/texts';
import { PopupField, type PopupFieldOptions } from '../picker/PopupField';
import { isSameDay, isSameMonth } from './calendar';
import { CalendarParts } from './calendarParts';
import { calendarTexts } from './calendarText';
import { type DateValue, formatDate, parseDay } from './dateText';

type PickerLevel = 'date' | 'month' | 'year';

export interface DatePickerOptions extends PopupFieldOptions {
  /** What a choice completes. */
  picker?: PickerLevel;
  /** "YYYY", "MM" and "DD" stand for the year, month and day. */
  format?: string;
  value?: DateValue;
  defaultValue?: DateValue;
  placeholder?: string;
  /** The calendar stands in the page, without a box that opens it. */
  open?: boolean;
  /** True for days that can't be chosen. */
  disabledDate?: ((date: Date) => boolean) | null;
  onChange?: ((date: Date | null, text: string) => void) | null;
  onOpenChange?: ((open: boolean) => void) | null;
}

const FORMATS: Record<PickerLevel, string> = { date: 'YYYY-MM-DD', month: 'YYYY-MM', year: 'YYYY' };
const PLACEHOLDERS: Record<PickerLevel, string> = { date: '请选择日期', month: '请选择月份', year: '请选择年份' };

export class LmDatePicker extends PopupField<Date | null, DatePickerOptions> {
  private readonly _calendar = new CalendarParts(this._cls('-date-picker'));
  private readonly _field: HTMLInputElement;
  private readonly _picker: PickerLevel;
  private readonly _format: string;
  private _value: Date | null;
  /** The level that the panel shows now, on the way to the one to choose. */
  private _level: PickerLevel;
  private _viewYear: number;
  private _viewMonth: number;

  constructor(container: Node, options?: DatePickerOptions) {
    super({ stem: '-date-picker', box: '-input', panel: '-panel', icon: '-suffix' }, {}, options);
    const { picker, format, value, defaultValue, placeholder, open } = this.options;
    this._picker = picker ?? 'date';
    this._level = this._picker;
    this._format = format || FORMATS[this._picker];
    this._value = parseDay(value ?? defaultValue, this._format);
    const view = this._value ?? new Date();
    this._viewYear = view.getFullYear();
    this._viewMonth = view.getMonth();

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
      this._mount(container, CALENDAR_SVG, { gap: 4, flip: 8, clamp: 8, minWidth: 260 }, [this._field]);
      this._updateText();
    }
  }

  getValue(): Date | null {
    return this._value && new Date(this._value);
  }

  setValue(value: DateValue): void {
    const date = parseDay(value, this._format);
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

  protected _prepare(): void {
    this._level = this._picker;
    if (this._value) {
      this._viewYear = this._value.getFullYear();
      this._viewMonth = this._value.getMonth();
    }
    this._drawPanel();
  }

  protected override _onOpenChange(open: boolean): void {
    this.options.onOpenChange?.(open);
  }

  protected override _onPanelKey(event: KeyboardEvent): boolean {
    return this._calendar.turnPage(this._panel, event) || super._onPanelKey(event);
  }

  protected _onClear(): void {
    this._value = null;
    this._updateText();
    this.options.onChange?.(null, '');
  }

  private _updateText(): void {
    this._field.value = this._value ? formatDate(this._value, this._format) : '';
    this._setFilled(this._value !== null);
  }

  private _choose(date: Date): void {
    this._value = date;
    this._updateText();
    if (this.options.open) this._drawPanel();
    else this._setOpen(false);
    this.options.onChange?.(new Date(date), formatDate(date, this._format));
  }

  private _show(level: PickerLevel, year: number, month = this._viewMonth): void {
    const view = new Date(year, month, 1);
    this._level = level;
    this._viewYear = view.getFullYear();
    this._viewMonth = view.getMonth();
    this._drawPanel();
  }

  protected _drawPanel(): void {
    const render = { date: this._renderDays, month: this._renderMonths, year: this._renderYears }[this._level];
    this._panel.replaceChildren(...render.call(this).map(({ el }) => el));
  }

  private _renderYears() {
    const decade = Math.floor(this._viewYear / 10) * 10;
    return [
      this._calendar.header({
        title: [`${decade} ~ ${decade + 9}`],
        turnYears: (step) => this._show('year', this._viewYear + step * 10),
      }),
      this._calendar.dozen('year', (place) => {
        const year = decade - 1 + place;
        const states = { '-other': place === 0 || place === 11, '-selected': this._value?.getFullYear() === year };
        return this._calendar.cell(year, states, () => {
          if (this._picker === 'year') this._choose(new Date(year, 0, 1));
          else this._show('month', year);
        });
      }),
    ];
  }

  private _renderMonths() {
    const year = this._viewYear;
    return [
      this._calendar.header({
        title: [this._yearLink()],
        turnYears: (step) => this._show('month', year + step),
      }),
      this._calendar.dozen('month', (month) => {
        const first = new Date(year, month, 1);
        return this._calendar.cell(
          calendarTexts().month(month),
          { '-selected': isSameMonth(first, this._value) },
          () => {
            if (this._picker === 'month') this._choose(first);
            else this._show('date', year, month);
          },
        );
      }),
    ];
  }

  private _renderDays() {
    const [year, month] = [this._viewYear, this._viewMonth];
    const { isYearFirst, month: monthText } = calendarTexts();
    const links = [this._yearLink(), this._calendar.link(monthText(month), () => this._show('month', year))];
    return [
      this._calendar.header({
        title: isYearFirst ? links : links.reverse(),
        turnYears: (step) => this._show('date', year + step),
        turnMonths: (step) => this._show('date', year, month + step),
      }),
      this._calendar.days(year, month, (date, isOther) => this._createDayCell(date, isOther)),
    ];
  }

  private _yearLink() {
    return this._calendar.link(calendarTexts().year(this._viewYear), () => this._show('year', this._viewYear));
  }

  private _createDayCell(date: Date, isOther: boolean) {
    const isDisabled = Boolean(this.options.disabledDate?.(date));
    const states = {
      '-other': isOther,
      '-today': isSameDay(date, new Date()),
      '-selected': isSameDay(date, this._value),
      '-disabled': isDisabled,
    };
    return this._calendar.cell(date.getDate(), states, isDisabled ? undefined : () => this._choose(date));
  }
}
