/*
 * Lets a phone user choose dates, times and ranges of both from the columns of a bottom picker.
 * The exported pickers settle the stored format and the parts to ask for, and OneDate then turns
 * the stored text into column values and the confirmed columns back into text. A range is two
 * OneDate pickers whose ends DateRange joins; it holds a half-finished range to itself and reports
 * a value once both ends are there.
 */
import dayjs, { type Dayjs } from 'dayjs';
import { useState } from 'react';
import type { WidgetProps } from '../../render/registry';
import { readStoredDate } from '../../render/values/storedDates';
import { BottomPicker } from '../BottomPicker';
import { usePhoneText } from '../usePhoneText';
import {
  type DateParts,
  dateColumns,
  dateToValues,
  formatForPrecision,
  type Precision,
  precisionOf,
  valuesToDate,
} from './dateParts';
import { PickerTrigger } from './PickerTrigger';

interface DateProps<Value = string> extends Omit<WidgetProps<Value>, 'placeholder'> {
  /** The smallest part that is asked for. */
  precision?: string;
  /**
   * A list carries one hint for each end of a range; the pickers of one date use its first entry.
   */
  placeholder?: string | string[];
}

const PRECISIONS: readonly string[] = ['year', 'month', 'day', 'hour', 'minute', 'second'];

/**
 * A known precision decides the last column; otherwise the smallest part the format writes does.
 * From 'year' with 'YYYY-MM-DD HH:mm' and no precision, the columns run from year to minute.
 */
const partsFor = (from: Precision, precision: string | undefined, format: string): DateParts => ({
  from,
  to: PRECISIONS.includes(precision ?? '') ? (precision as Precision) : precisionOf(format),
});

interface OneDateProps extends DateProps {
  format: string;
  parts: DateParts;
  title: unknown;
  placeholder?: string;
}

function OneDate({ value, onChange, format, parts, title, placeholder, disabled, readOnly, id }: OneDateProps) {
  const [isOpen, setOpen] = useState(false);
  // A value that can't be read in this format still shows as it is stored, and the picker then
  // starts from the present moment.
  const date = readStoredDate(value, format);
  return (
    <>
      <PickerTrigger
        id={id}
        text={date?.format(format) ?? value}
        placeholder={placeholder}
        disabled={disabled || readOnly}
        onOpen={() => setOpen(true)}
        onClear={() => onChange?.(undefined)}
      />
      <BottomPicker
        open={isOpen}
        title={String(title ?? '')}
        columns={(chosen) => dateColumns(parts, chosen)}
        value={dateToValues(date ?? beginning(parts), parts)}
        onClose={() => setOpen(false)}
        onConfirm={(next) => onChange?.(valuesToDate(next, parts).format(format))}
      />
    </>
  );
}

/** Now, but a time begins with a full minute. */
const beginning = ({ to }: DateParts): Dayjs => (to === 'second' ? dayjs().second(0) : dayjs());

export function MobileDatePicker({ precision = 'day', format: given, placeholder, ...props }: DateProps) {
  const { t } = usePhoneText();
  const format = formatForPrecision(precision, given);
  // A given format outranks the precision, so the columns match what is stored: 'YYYY-MM' asks for
  // year and month even though the precision defaults to 'day'. Without a format the precision
  // decides both.
  const parts = partsFor('year', given ? undefined : precision, format);
  const hint = [placeholder].flat()[0];
  return <OneDate {...props} {...{ format, parts }} title={props.schema.title} placeholder={hint ?? t('chooseDate')} />;
}

export function MobileTimePicker({ precision, format = 'HH:mm', placeholder, ...props }: DateProps) {
  const { t } = usePhoneText();
  // Here the precision counts even beside a format. With 'hour' and 'HH:mm' just the hour is asked
  // for, the minute is filled with 0, and a choice of 14 is stored as '14:00'.
  const parts = partsFor('hour', precision, format);
  const hint = [placeholder].flat()[0];
  return <OneDate {...props} {...{ format, parts }} title={props.schema.title} placeholder={hint ?? t('chooseTime')} />;
}

interface RangeProps extends DateProps<string[] | null> {
  format: string;
  parts: DateParts;
  hints: [string, string];
}

/** Half a range is no value yet, neither here nor on the desktop: until its other end is chosen only the user sees it. */
function DateRange({ value, onChange, format, parts, placeholder, hints, id, ...props }: RangeProps) {
  const { t } = usePhoneText();
  // Holds the one end chosen so far, and is emptied as soon as the range is whole.
  const [half, setHalf] = useState<(string | undefined)[]>([]);
  // A stored value with at least one end wins over the half kept here.
  const ends = Array.isArray(value) && value.some(Boolean) ? value : half;
  // A single placeholder can't name both ends, so it gives way to the general texts for start and
  // end; without one the hints of the picker are used.
  const shown = Array.isArray(placeholder) ? placeholder : placeholder ? [t('start'), t('end')] : hints;
  const set = (place: 0 | 1, next: string | null | undefined) => {
    // Picking '2024-05-10' as the start of an empty range just fills half. Picking '2024-05-01' as
    // its end then makes the range whole, and it is reported turned round as 05-01 to 05-10.
    // Clearing one end of a whole range keeps the other in half and reports null.
    let range = [ends[0], ends[1]].with(place, next ?? undefined);
    const isWhole = Boolean(range[0] && range[1]);
    const [start, end] = range.map((one) => readStoredDate(one, format));
    // As the desktop does it: days run forward, while a night shift ends before the time at which it begins.
    if (parts.from === 'year' && start && end?.isBefore(start)) range = range.toReversed();
    setHalf(isWhole ? [] : range);
    if (isWhole) onChange?.(range as string[]);
    else if (value) onChange?.(null); // before that nothing has changed, and nothing is wrong yet
  };
  // Called as a plain function, not rendered as a component: a component created anew on each
  // render would be mounted again and lose whether its picker is open.
  const end = (place: 0 | 1) => (
    <OneDate
      {...(props as unknown as DateProps)}
      {...{ format, parts }}
      id={place === 0 ? id : undefined}
      title={shown[place]}
      placeholder={shown[place]}
      value={ends[place]}
      onChange={(next) => set(place, next)}
    />
  );
  return (
    <span className="fm-range">
      {end(0)}
      <span className="fm-placeholder">~</span>
      {end(1)}
    </span>
  );
}

export function MobileDateRangePicker({ precision = 'day', format: given, ...props }: DateProps<string[] | null>) {
  const { t } = usePhoneText();
  const format = formatForPrecision(precision, given);
  const parts = partsFor('year', given ? undefined : precision, format);
  return <DateRange {...props} {...{ format, parts }} hints={[t('startDate'), t('endDate')]} />;
}

export function MobileTimeRangePicker({ precision, format = 'HH:mm', ...props }: DateProps<string[] | null>) {
  const { t } = usePhoneText();
  const parts = partsFor('hour', precision, format);
  return <DateRange {...props} {...{ format, parts }} hints={[t('startTime'), t('endTime')]} />;
}
