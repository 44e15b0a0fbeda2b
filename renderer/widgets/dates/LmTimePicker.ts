/*
 * Lets the user choose a time of day from columns and shows it as text in one field. The format
 * decides both which columns there are and how the text is written. A click in a column and the
 * button for the present moment both end in _selectTime, which stores the time, writes the text,
 * marks the cells and reports. setValue and the constructor store a time without reporting it. The
 * columns are built when the panel is first prepared, so code that may run earlier has to allow
 * for their absence.
 */
import { CLOCK_SVG } from '../base/icons';
import { displayText } from '../base/texts';
import { PopupField, type PopupFieldOptions } from '../picker/PopupField';
import { twoDigits } from './dateText';
import { createTimeFooter, TIME_PARTS, TimeColumns, type TimeSteps, type TimeValue, timeOf } from './TimeColumns';

export type { TimeValue } from './TimeColumns';

type TimeInput = string | Date | TimeValue | null;

export interface TimePickerOptions extends PopupFieldOptions, TimeSteps {
  value?: TimeInput;
  defaultValue?: TimeInput;
  placeholder?: string;
  /** "HH", "mm" and "ss": what there is to choose, and how it is written. */
  format?: string;
  onChange?: ((text: string, time: TimeValue | null) => void) | null;
  onOpenChange?: ((open: boolean) => void) | null;
}

/** A time text names hours, minutes and seconds in this order; what it leaves out is 0. */
function parseTime(value: TimeInput | undefined): TimeValue | null {
  // An empty text means no time, as null does, and not midnight.
  if (!value) return null;
  if (value instanceof Date) return timeOf(value);
  if (typeof value !== 'string') return value;
  // Pieces that are missing or no numbers become 0: "8:7" gives 8, 7 and 0, and "8:x" gives 8, 0
  // and 0.
  const [h = 0, m = 0, s = 0] = value.split(':').map((piece) => Number(piece) || 0);
  return { h, m, s };
}

export class LmTimePicker extends PopupField<TimeValue | null, TimePickerOptions> {
  private readonly _field: HTMLInputElement;
  private _columns: TimeColumns | null = null;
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
    // The panel's content is built once. A second run would append another set of columns and
    // another footer.
    if (this._columns) return;
    const prefix = this._cls('-time-picker');
    const onChoose = (time: TimeValue) => this._selectTime(time);
    this._columns = new TimeColumns({ prefix, format: this.options.format ?? '', steps: this.options, onChoose });
    const footer = createTimeFooter(
      prefix,
      () => this._selectTime(timeOf(new Date())),
      () => this._setOpen(false),
    );
    this.own(() => footer.destroy());
    this._panel.append(this._columns.el, footer.el);
  }

  protected _drawPanel(): void {
    this._columns?.show(this._value, 'smooth');
  }

  protected override _onOpenChange(open: boolean): void {
    // The columns are centred before the owner hears of the opening, and at once, because a hidden
    // column can't be scrolled.
    if (open) this._columns?.show(this._value, 'instant');
    this.options.onOpenChange?.(open);
  }

  protected _onClear(): void {
    this._value = null;
    this._updateText();
    // Null matches no cell, so the marks go, while the columns stay scrolled where they were.
    this._columns?.show(this._value, 'instant');
    this.options.onChange?.('', null);
  }

  private _selectTime(time: TimeValue): void {
    this._value = time;
    // Has to come before the report, which takes its text from the field.
    this._updateText();
    this._columns?.show(this._value, 'smooth');
    this.options.onChange?.(this._field.value, { ...time });
  }

  private _updateText(): void {
    this._field.value = this._formatTime();
    this._setFilled(this._value !== null);
  }

  private _formatTime(): string {
    const time = this._value;
    if (!time) return '';
    // The tokens are replaced one after the other in the format: for 8:07 "HH:mm" becomes "08:mm"
    // and then "08:07". A token that the format lacks changes nothing.
    return TIME_PARTS.reduce(
      (text, { part, token }) => text.replace(token, twoDigits(time[part])),
      this.options.format ?? '',
    );
  }
}
