/*
 * Lets a reader pick a time of day and hands it on as text in the chosen format. The picker works
 * with hours, minutes and seconds, so readTime translates the text on its way in, while the
 * picker's own text is what goes out. Changes are held back while the panel is open and reported
 * once when it closes.
 */
import { chartshow } from '../../../../charts/core/base/chartshow';
import { getFilterPopupThemeStyles } from '../../../../charts/core/frame/filterStyle';
import type { ControlCondition } from '../../../../contracts/dashboard';
import { LmTimePicker, type TimeValue } from '../../../../widgets/dates/LmTimePicker';
import type { ControlField } from '../base/BaseFilterControl';
import { timeSchema } from './schema';
import { WaitingControl } from './WaitingControl';

const EQUAL = 1;
const DEFAULT_FORMAT = 'HH:mm:ss';

/** The parts of a time as its format has them. */
function readTime(text: string, format: string): TimeValue | null {
  const numbers = text.match(/\d+/g);
  const tokens: string[] = format.match(/HH|mm|ss/g) ?? [];
  // Numbers are matched to tokens by position. '09:30' with 'HH:mm' gives h 9 and m 30; ss isn't
  // in the format, so its index is -1 and s becomes 0. A text without digits makes the whole
  // result null.
  const part = (token: string) => Number(numbers?.[tokens.indexOf(token)] ?? 0);
  return numbers && { h: part('HH'), m: part('mm'), s: part('ss') };
}

/** A time of day, as a text in the format of its author. */
export class TimeFilter extends WaitingControl<string, ControlField<string>> {
  protected override boxClass = 'timepicker-container';

  definition(): void {
    this.describe({ type: 'TimeFilter', jsonConfig: timeSchema });
  }

  protected readonly emptyValue = '';

  protected defaultValue(): string {
    const { setDefault, defaultValue } = this.effect;
    return setDefault ? String(defaultValue ?? '') : '';
  }

  protected readAddress(text: string): string {
    return text;
  }

  protected conditionsOf(value: string): ControlCondition[] {
    return [{ value, search_type: EQUAL }];
  }

  /** A time is chosen part by part, and counts when the panel closes. */
  protected createField(place: HTMLElement): ControlField<string> {
    const { timeFormat, hourStep, minuteStep, secondStep, textTips } = this.effect;
    const format = String(timeFormat || DEFAULT_FORMAT);
    let isOpen = false;
    let chosen: string | undefined;
    // Undefined means that nothing is pending, so closing without a change chooses nothing. An
    // empty text is still a choice and gets through. Resetting afterwards keeps the next closing
    // from reporting it again.
    const report = () => {
      if (chosen !== undefined) this.choose(chosen);
      chosen = undefined;
    };
    const picker = new LmTimePicker(place, {
      format,
      hourStep: Number(hourStep) || 1,
      minuteStep: Number(minuteStep) || 1,
      secondStep: Number(secondStep) || 1,
      placeholder: String(textTips || chartshow.t('qingxuanzeshijian')),
      allowClear: true,
      popupClassName: 'lm-theme-filter-popup',
      popupStyle: getFilterPopupThemeStyles(this),
      onChange: (text) => {
        chosen = text;
        // A change that comes while the panel is closed has no closing to wait for.
        if (!isOpen) report();
      },
      onOpenChange: (open) => {
        isOpen = open;
        if (!open) report();
      },
    });
    return {
      // Reads with the same format that the picker writes, or the parts would land in the wrong
      // places.
      setValue: (text) => picker.setValue(readTime(text, format)),
      setDisabled: (disabled) => picker.setDisabled(disabled),
      setStatus: (status) => picker.setStatus(status),
      destroy: () => picker.destroy(),
    };
  }
}
