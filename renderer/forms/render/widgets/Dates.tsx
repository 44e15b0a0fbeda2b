import { DatePicker, TimePicker } from 'antd';
import dayjs, { type Dayjs } from 'dayjs';
import { useMemo } from 'react';
import { useRenderContext } from '../context';
import { plainDisplay } from '../displayValue';
import { registerWidget, type WidgetProps } from '../registry';
import { readStoredDate, storedPattern, writeStoredDate } from '../values/storedDates';
import { controlProps } from './controlProps';
import { dateText, displayRange, pickerSettings, twice, writeDates } from './dateSettings';
import { ReadOnlyValue } from './ReadOnlyValue';

const WHOLE = { width: '100%' };
type Range = [Dayjs | null, Dayjs | null] | null;

/**
 * What is chosen counts at once, without "OK". The library's `onChange` alone comes after the user has gone on, which may
 * be to the button that saves.
 */
const atOnce = (tell: (date: Dayjs | null) => void) => ({
  needConfirm: false,
  onChange: tell,
  onCalendarChange: (date: Dayjs | Dayjs[]) => dayjs.isDayjs(date) && tell(date),
});

/** A night shift ends before the time at which it begins; other periods run forward. */
const rangeAtOnce = (tell: (dates: Range) => void, order = true) => ({
  needConfirm: false,
  allowEmpty: [true, true] as [boolean, boolean], // or the Tab key could not leave the field before it is filled
  order,
  onChange: (dates: Range) => tell(dates?.[0] && dates[1] ? dates : null), // half a period is none
  onCalendarChange(dates: Range) {
    const [start, end] = dates ?? [];
    if (start && end && !(order && end.isBefore(start))) tell(dates);
  },
});

function useStoredRange(value: unknown, format: string | undefined) {
  const [start, end] = Array.isArray(value) ? value : [];
  return useMemo(() => {
    const dates = [readStoredDate(start, format), readStoredDate(end, format)] as const;
    return dates[0] && dates[1] ? ([dates[0], dates[1]] as [(typeof dates)[0], (typeof dates)[1]]) : null;
  }, [start, end, format]);
}

function DateWidget({ value, onChange, format, readOnly, disabled, style, ...props }: WidgetProps<string>) {
  const { locale } = useRenderContext();
  const date = useMemo(() => readStoredDate(value, format) ?? null, [value, format]);
  return (
    <DatePicker
      {...pickerSettings(format, locale)}
      style={{ ...WHOLE, ...style }}
      {...controlProps('date', props)}
      disabled={disabled || readOnly}
      value={date}
      {...atOnce((next) => onChange?.(next && writeStoredDate(next, format)))}
    />
  );
}

function DateRangeWidget({ value, onChange, format, readOnly, disabled, style, ...props }: WidgetProps<string[]>) {
  const { locale } = useRenderContext();
  const isCounted = format === 'week' || format === 'quarter';
  return (
    <DatePicker.RangePicker
      {...controlProps('date', props)}
      {...pickerSettings(format, locale)}
      {...twice(props.placeholder)}
      style={{ ...WHOLE, ...style }}
      disabled={disabled || readOnly}
      value={useStoredRange(value, format)}
      {...rangeAtOnce((dates) => onChange?.(!dates && isCounted ? [] : writeDates(dates, format)))}
    />
  );
}

function TimeWidget({ value, onChange, format = 'time', readOnly, disabled, style, ...props }: WidgetProps<string>) {
  const time = useMemo(() => readStoredDate(value, format) ?? null, [value, format]);
  return (
    <TimePicker
      style={{ ...WHOLE, ...style }}
      {...controlProps('date', props)}
      format={storedPattern(format)}
      disabled={disabled || readOnly}
      value={time}
      {...atOnce((next) => onChange?.(next && writeStoredDate(next, format)))}
    />
  );
}

function TimeRangeWidget(props: WidgetProps<string[]>) {
  const { value, onChange, readOnly, disabled, style, schema } = props;
  const own = schema.props?.format;
  const format = typeof own === 'string' && own ? own : (props.format ?? 'time');
  return (
    <TimePicker.RangePicker
      {...controlProps('date', props)}
      {...twice(props.placeholder)}
      style={{ ...WHOLE, ...style }}
      disabled={disabled || readOnly}
      format={storedPattern(format)}
      value={useStoredRange(value, format)}
      {...rangeAtOnce((times) => onChange?.(writeDates(times, format) ?? undefined), false)}
    />
  );
}

const readOnlyComponent = ReadOnlyValue;
registerWidget({
  widget: 'date',
  component: DateWidget,
  readOnlyComponent,
  display: (value, { format }, { locale }) => plainDisplay(dateText(value, format, locale)),
});
registerWidget({ widget: 'time', component: TimeWidget, readOnlyComponent });
registerWidget({ widget: 'dateRange', component: DateRangeWidget, readOnlyComponent, display: displayRange });
registerWidget({ widget: 'timeRange', component: TimeRangeWidget, readOnlyComponent, display: displayRange });
