/*
 * Filters by a start and an end, in months or in days. The value is a pair of texts in which '' is
 * an open end, so a range with one end gives one condition. The abstract class covers the default,
 * the address and the picker, while the concrete ones set the precision through dateType. The one
 * for days also adds shortcuts and publishes an emptied range in its own way.
 */
import { chartshow } from '../../../../charts/core/base/chartshow';
import { getFilterPopupThemeStyles } from '../../../../charts/core/frame/filterStyle';
import type { ControlCondition } from '../../../../contracts/dashboard';
import { FieldType } from '../../../../contracts/widget';
import { endOf, readDate } from '../../../../kernel/dates';
import { LmRangePicker } from '../../../../widgets/dates/LmRangePicker';
import { BaseFilterControl, type ControlField } from '../base/BaseFilterControl';
import { publishFilter } from '../base/events';
import { dateConditions } from './DateControl';
import { boundsOf, type DateTexts, dateText, getRangeDate, isRelative, presetDates, presetsOf } from './dates';
import { dayRangeSchema, monthRangeSchema } from './schema';

/** From one month or day to another. */
abstract class DateRange extends BaseFilterControl<DateTexts> {
  override conditionType = FieldType.date;
  protected override filterKind = 3 as const;
  protected override boxClass = 'date-container';
  protected abstract readonly dateType: 'month' | 'date';

  protected override get followsCalendar(): boolean {
    return isRelative(this.effect);
  }

  protected readonly emptyValue: DateTexts = ['', ''];

  protected defaultValue(): DateTexts {
    return getRangeDate(this.effect, this.dateType);
  }

  /** "2026-03-05" is both ends, "2026-03-01,2026-03-31" names each. */
  protected readAddress(text: string): DateTexts | undefined {
    // Without a comma there is one part, which serves as first and last alike.
    const parts = text.split(',');
    // A click on March or on the first quarter means all of it.
    const last = readDate(parts.at(-1));
    // The end is widened by the precision that was read, not by that of the control: in a range of
    // days, "2026-03" ends at 2026-03-31.
    const end = last && endOf(last.date, last.precision);
    const ends: DateTexts = [dateText(parts[0], this.dateType), dateText(end, this.dateType)];
    // One readable end is enough, and the other stays open. Only when both are empty does the
    // address give no value.
    return ends.some(Boolean) ? ends : undefined;
  }

  protected conditionsOf(value: DateTexts): ControlCondition[] {
    return dateConditions(value);
  }

  /**
   * Empty here, so a subclass without named ranges needs no override. createField reads it when it
   * builds the picker.
   */
  protected get shortcuts(): { text: string; value: DateTexts }[] {
    return [];
  }

  protected createField(place: HTMLElement): ControlField<DateTexts> {
    const picker = new LmRangePicker(place, {
      picker: this.dateType,
      shortcuts: this.shortcuts,
      ...boundsOf(this.effect),
      popupClassName: 'lm-theme-filter-popup',
      popupStyle: getFilterPopupThemeStyles(this),
      // Only the texts are kept, because the value, the address and the conditions all work with
      // texts.
      onChange: (_dates, texts) => this.choose(texts),
    });
    return {
      setValue: (value) => picker.setValue(value),
      setDisabled: (disabled) => picker.setDisabled(disabled),
      setStatus: (status) => picker.setStatus(status),
      destroy: () => picker.destroy(),
    };
  }
}

export class YearMonthRange extends DateRange {
  protected override readonly dateType = 'month';

  definition(): void {
    this.describe({ type: 'YearMonthRange', jsonConfig: monthRangeSchema, height: '30px' });
  }
}

export class YearMonthDayRange extends DateRange {
  protected override readonly dateType = 'date';

  definition(): void {
    this.describe({ type: 'YearMonthDayRange', jsonConfig: dayRangeSchema, height: '30px' });
  }

  protected override get shortcuts() {
    const { quickOptions, presetValue } = this.effect;
    const presets = quickOptions ? presetsOf(presetValue) : [];
    // Pages stay open overnight: what "today" means is asked when the calendar opens.
    return presets.map(({ key, code }) => ({
      text: chartshow.t(key),
      // Being a getter, it computes the dates at each read. Copying the entry with a spread would
      // run it once and freeze the result.
      get value() {
        return presetDates(code);
      },
    }));
  }

  /** An emptied range says that it was cleared. */
  protected override publish(): void {
    // A single filled end takes the usual way. Only two empty ends go straight to publishFilter,
    // with an empty list of conditions.
    const [start, end] = this.value;
    if (start || end) super.publish();
    else publishFilter(this, 0, []);
  }
}
