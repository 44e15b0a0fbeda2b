/*
 * Filters by a single year, month or day. The abstract class holds the whole path: a default or an
 * address gives a text, the picker passes its choice through dateText to choose, and conditionsOf
 * widens that text to the first and last moment of its period. The concrete classes differ in
 * dateType, in whether the calendar stands open, and in the schema and size they describe. The
 * range and quick-date controls import dateConditions from here, so a change to it reaches them as
 * well.
 */
import { getFilterPopupThemeStyles } from '../../../../charts/core/frame/filterStyle';
import type { ControlCondition } from '../../../../contracts/dashboard';
import { FieldType } from '../../../../contracts/widget';
import { CompareType } from '../../../../kernel/conditions';
import { longPeriodBounds } from '../../../../kernel/dates';
import { LmDatePicker } from '../../../../widgets/dates/LmDatePicker';
import { BaseFilterControl, type ControlField } from '../base/BaseFilterControl';
import { boundsOf, type DateTexts, type DateType, dateText, getDateValue, isRelative, processDate } from './dates';
import { calendarSchema, dateSchema } from './schema';

/** Both ends of a range as conditions. An open end is none. */
export const dateConditions = ([start, end]: DateTexts): ControlCondition[] =>
  [
    { value: start, search_type: CompareType.GreaterEqual },
    { value: end, search_type: CompareType.LessEqual },
  ].filter(({ value }) => value !== '');

/** One year, month or day, from a drop-down or from a calendar in the page. Its value is the text of the date. */
export abstract class DateControl extends BaseFilterControl<string> {
  override conditionType = FieldType.date;
  protected override filterKind = 3 as const;
  protected override boxClass = 'date-container';
  protected abstract readonly dateType: DateType;
  /** Whether its calendar is always open. */
  protected readonly isPanel: boolean = false;

  /**
   * With a relative default, getDateValue can give another text on another day, although the
   * settings stay the same.
   */
  protected override get followsCalendar(): boolean {
    return isRelative(this.effect);
  }

  protected readonly emptyValue = '';

  protected defaultValue(): string {
    return getDateValue(this.effect);
  }

  /** A click on a quarter or an hour means the year or the day that holds it. */
  protected readAddress(text: string): string | undefined {
    // Where longPeriodBounds finds no period, the text itself is read. The || turns the '' of an
    // unreadable text into undefined, so that it doesn't pass for a value.
    return dateText(longPeriodBounds(text)?.[0] ?? text) || undefined;
  }

  protected conditionsOf(value: string): ControlCondition[] {
    const pattern = String(this.effect.dateFormat || 'yyyy-MM-dd');
    const [start, end] = processDate(value, this.dateType, pattern);
    // A pattern with an hour in it already gives both ends a time, and a second one must not be
    // appended.
    const hasTime = /h/i.test(pattern);
    // Without the test for an empty start, ' 00:00:00' would get past the filter in dateConditions
    // as if it were a date.
    if (!start || hasTime || this.dateType !== 'date') return dateConditions([start, end]);
    // The end has to reach the last second of the day: 2026-03-05 becomes 2026-03-05 00:00:00 to
    // 2026-03-05 23:59:59, so rows with a time of day still match.
    return dateConditions([`${start} 00:00:00`, `${end} 23:59:59`]);
  }

  protected createField(place: HTMLElement): ControlField<string> {
    const { textTips } = this.effect;
    const picker = new LmDatePicker(place, {
      picker: this.dateType,
      open: this.isPanel,
      allowClear: !this.isPanel,
      ...boundsOf(this.effect),
      ...(textTips ? { placeholder: String(textTips) } : {}),
      popupClassName: 'lm-theme-filter-popup',
      popupStyle: getFilterPopupThemeStyles(this),
      // The text keeps the day even for years and months, and conditionsOf widens it later. What
      // is no date becomes '', the empty value.
      onChange: (date) => this.choose(dateText(date)),
    });
    return picker;
  }
}

export class YearList extends DateControl {
  protected override readonly dateType = 'year';

  definition(): void {
    this.describe({ type: 'YearList', jsonConfig: dateSchema, height: '30px' });
  }
}

export class YearMonthList extends DateControl {
  protected override readonly dateType = 'month';

  definition(): void {
    this.describe({ type: 'YearMonthList', jsonConfig: dateSchema, height: '30px' });
  }
}

export class YearMonthDayList extends DateControl {
  protected override readonly dateType = 'date';

  definition(): void {
    this.describe({ type: 'YearMonthDayList', jsonConfig: dateSchema, height: '30px' });
  }
}

const PANEL_SIZE = { width: '360px', height: '320px' };

export class YearPanel extends DateControl {
  protected override readonly dateType = 'year';
  protected override readonly isPanel = true;

  definition(): void {
    this.describe({ type: 'YearPanel', jsonConfig: calendarSchema, ...PANEL_SIZE });
  }
}

export class YearMonthPanel extends DateControl {
  protected override readonly dateType = 'month';
  protected override readonly isPanel = true;

  definition(): void {
    this.describe({ type: 'YearMonthPanel', jsonConfig: calendarSchema, ...PANEL_SIZE });
  }
}

export class YearMonthDayPanel extends DateControl {
  protected override readonly dateType = 'date';
  protected override readonly isPanel = true;

  definition(): void {
    this.describe({ type: 'YearMonthDayPanel', jsonConfig: calendarSchema, ...PANEL_SIZE });
  }
}
