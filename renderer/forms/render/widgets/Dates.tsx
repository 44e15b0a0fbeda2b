/*
 * Registers the pickers for a date, a time and a range of either, and turns stored values into
 * Dayjs objects and back by the field's `format`. The single pickers share `useDateAtOnce`; the
 * ranges share `useStoredRange` and `rangeAtOnce`. `useTyping` gives both kinds the reading of
 * typed text and a way to report text that can't be read. Each widget hands its changes to
 * `onChange` and shows the `value` it is given.
 */
import { DatePicker, TimePicker } from 'antd';
import dayjs, { type Dayjs } from 'dayjs';
import { type SyntheticEvent, useEffect, useMemo } from 'react';
import { useTypedEnds } from '../../../shell/ui/form/typedDates';
import { KEPT_OUT, useChosenDate } from '../../../shell/ui/form/useChosenDate';
import { useRenderContext } from '../context';
import { plainDisplay } from '../displayValue';
import { registerWidget, type WidgetProps } from '../registry';
import { parsePath } from '../schema/paths';
import { readStoredDate, storedPattern, writeStoredDate } from '../values/storedDates';
import { readTypedDate } from '../values/storedValue';
import { controlProps } from './controlProps';
import { dateText, displayRange, hintOf, pickerSettings, twice, writeDates } from './dateSettings';
import { ReadOnlyValue } from './ReadOnlyValue';

const WHOLE = { width: '100%' };
type Range = [Dayjs | null, Dayjs | null] | null;

/** How a field takes what is typed. What it can't read stands as a mistake at the field. */
function useTyping({ dataPath }: WidgetProps['addons'], format: string | undefined) {
  const { engine } = useRenderContext();
  // The cleanup calls `refuse` without a message when the field goes or its path changes, so that
  // a mistake does not outlive the input it was typed in.
  useEffect(() => () => engine.refuse(parsePath(dataPath)), [engine, dataPath]);
  return {
    read: (text: string) => readTypedDate(text, format),
    write: (date: Dayjs) => writeStoredDate(date, format),
    refuse: (message: string) => engine.refuse(parsePath(dataPath), message),
  };
}

/**
 * What is chosen counts at once, without "OK". The library's `onChange` alone comes after the user has gone on, which may
 * be to the button that saves. What is typed in another way than the library reads counts as soon as the field is left.
 */
function useDateAtOnce({ value, onChange, onBlur, format, schema, addons }: WidgetProps<string>) {
  // The memo keeps the same Dayjs object between renders while text and format stay the same. A
  // missing result becomes null, which is an empty picker.
  const date = useMemo(() => readStoredDate(value, format) ?? null, [value, format]);
  // Null passes through unwritten, so clearing the picker hands null to the form.
  const tell = (next: Dayjs | null) => onChange?.(next && writeStoredDate(next, format));
  const typing = useTyping(addons, format);
  const chosen = useChosenDate(date, tell, { allowClear: schema.props?.allowClear, ...typing });
  // `onBlur` below replaces the one spread from `chosen`, so it has to call that one itself.
  return {
    ...chosen,
    needConfirm: false,
    onChange: tell,
    // The picker's type allows a list here; only a single Dayjs is passed on.
    onCalendarChange: (next: Dayjs | Dayjs[]) => dayjs.isDayjs(next) && tell(next),
    onBlur(event: SyntheticEvent) {
      // Goes before the form's own `onBlur`, which then comes after whatever this call has stored.
      chosen.onBlur(event);
      onBlur?.();
    },
  };
}

/** A night shift ends before the time at which it begins; other periods run forward. */
const rangeAtOnce = ({ props }: WidgetProps['schema'], tell: (dates: Range) => void, order = true) => ({
  needConfirm: false,
  allowClear: props?.allowClear !== false && KEPT_OUT,
  allowEmpty: [true, true] as [boolean, boolean], // or the Tab key could not leave the field before it is filled
  order,
  onChange: (dates: Range) => tell(dates?.[0] && dates[1] ? dates : null), // half a period is none
  onCalendarChange(dates: Range) {
    const [start, end] = dates ?? [];
    // Between two clicks an end may be missing, or may still lie before the new start: from the
    // 10th to the 8th is held back while `order` is true. Without `order` any complete pair goes
    // on.
    if (start && end && !(order && end.isBefore(start))) tell(dates);
  },
});

/**
 * Gives both ends or null, never half a range. The memo depends on the two elements and not on
 * their array, so a new array with the same ends keeps the same pair.
 */
function useStoredRange(value: unknown, format: string | undefined) {
  const [start, end] = Array.isArray(value) ? value : [];
  return useMemo(() => {
    const dates = [readStoredDate(start, format), readStoredDate(end, format)] as const;
    return dates[0] && dates[1] ? ([dates[0], dates[1]] as [(typeof dates)[0], (typeof dates)[1]]) : null;
  }, [start, end, format]);
}

/**
 * The order of the spreads matters: placeholder and style come first and can be replaced by
 * `controlProps`, while `date` comes last so that its value and handlers win.
 */
function DateWidget(own: WidgetProps<string>) {
  const { format, readOnly, disabled, style, ...props } = own;
  const { locale } = useRenderContext();
  const date = useDateAtOnce(own);
  return (
    <DatePicker
      {...pickerSettings(format, locale)}
      placeholder={hintOf(format, locale)}
      style={{ ...WHOLE, ...style }}
      {...controlProps('date', props)}
      disabled={disabled || readOnly}
      {...date}
    />
  );
}

function DateRangeWidget(own: WidgetProps<string[]>) {
  const { value, onChange, format, readOnly, disabled, style, ...props } = own;
  const { locale } = useRenderContext();
  const components = useTypedEnds(useTyping(own.addons, format));
  // Clearing a range of weeks or quarters stores an empty list; for other formats `writeDates`
  // decides what null becomes.
  const isCounted = format === 'week' || format === 'quarter';
  return (
    <DatePicker.RangePicker
      {...controlProps('date', props)}
      {...pickerSettings(format, locale)}
      {...twice(props.placeholder ?? hintOf(format, locale))}
      components={components}
      style={{ ...WHOLE, ...style }}
      disabled={disabled || readOnly}
      value={useStoredRange(value, format)}
      {...rangeAtOnce(own.schema, (dates) => onChange?.(!dates && isCounted ? [] : writeDates(dates, format)))}
    />
  );
}

function TimeWidget(own: WidgetProps<string>) {
  const { format = 'time', readOnly, disabled, style, ...props } = own;
  const { locale } = useRenderContext();
  // `own` may lack a format, so the one with its default is handed over; reading, writing and the
  // picker's pattern must rest on the same format.
  const time = useDateAtOnce({ ...own, format });
  return (
    <TimePicker
      placeholder={hintOf(format, locale)}
      style={{ ...WHOLE, ...style }}
      {...controlProps('date', props)}
      format={storedPattern(format)}
      disabled={disabled || readOnly}
      {...time}
    />
  );
}

/**
 * Passes `order` as false, so 22:00 to 06:00 is kept as chosen. If `writeDates` returns null,
 * undefined is stored.
 */
function TimeRangeWidget(props: WidgetProps<string[]>) {
  const { value, onChange, readOnly, disabled, style, schema } = props;
  const own = schema.props?.format;
  // The format in `schema.props` goes before the field's own, and 'time' is the last resort. An
  // empty string in `schema.props` counts as not given.
  const format = typeof own === 'string' && own ? own : (props.format ?? 'time');
  const { locale } = useRenderContext();
  const components = useTypedEnds(useTyping(props.addons, format));
  return (
    <TimePicker.RangePicker
      {...controlProps('date', props)}
      {...twice(props.placeholder ?? hintOf(format, locale))}
      components={components}
      style={{ ...WHOLE, ...style }}
      disabled={disabled || readOnly}
      format={storedPattern(format)}
      value={useStoredRange(value, format)}
      {...rangeAtOnce(schema, (times) => onChange?.(writeDates(times, format) ?? undefined), false)}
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
