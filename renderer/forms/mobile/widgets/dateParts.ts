/** The columns of a date picker, from the year down to the second. */
import dayjs, { type Dayjs } from 'dayjs';
import type { PickerOption } from '../BottomPicker';

const PRECISIONS = ['year', 'month', 'day', 'hour', 'minute', 'second'] as const;
export type Precision = (typeof PRECISIONS)[number];

const FORMATS: Record<string, string> = {
  year: 'YYYY',
  month: 'YYYY-MM',
  day: 'YYYY-MM-DD',
  hour: 'YYYY-MM-DD HH',
  minute: 'YYYY-MM-DD HH:mm',
  second: 'YYYY-MM-DD HH:mm:ss',
};

/** How a date is stored: as the format says, else as the precision needs. */
export const formatForPrecision = (precision: string | undefined, format?: string): string =>
  format || (Object.hasOwn(FORMATS, precision ?? '') ? FORMATS[precision!]! : FORMATS.day!);

const MARKS: [RegExp, Precision][] = [
  [/s/, 'second'],
  [/m/, 'minute'],
  [/H|h/, 'hour'],
  [/D/, 'day'],
  [/M/, 'month'],
];

/** The smallest part that a format writes. */
export const precisionOf = (format: string): Precision => MARKS.find(([mark]) => mark.test(format))?.[1] ?? 'year';

export interface DateParts {
  /** The first part that is asked for: a time begins with its hour. */
  from: Precision;
  to: Precision;
}

const partsOf = ({ from, to }: DateParts) => PRECISIONS.slice(PRECISIONS.indexOf(from), PRECISIONS.indexOf(to) + 1);

const YEARS_BACK = 100;
const YEARS_AHEAD = 50;

function range(first: number, last: number): PickerOption[] {
  return Array.from({ length: last - first + 1 }, (_, place) => {
    const value = first + place;
    return { value, label: String(value).padStart(2, '0') };
  });
}

/** The columns for what is chosen so far: a month has the days of its year. */
export function dateColumns(parts: DateParts, chosen: readonly unknown[], now = new Date()): PickerOption[][] {
  const [year = now.getFullYear(), month = 1] = parts.from === 'year' ? (chosen as (number | undefined)[]) : [];
  const days = new Date(year, month, 0).getDate();
  const columns: Record<Precision, () => PickerOption[]> = {
    year: () => range(now.getFullYear() - YEARS_BACK, now.getFullYear() + YEARS_AHEAD),
    month: () => range(1, 12),
    day: () => range(1, days),
    hour: () => range(0, 23),
    minute: () => range(0, 59),
    second: () => range(0, 59),
  };
  return partsOf(parts).map((part) => columns[part]());
}

export function dateToValues(date: Dayjs, parts: DateParts): number[] {
  const values = [date.year(), date.month() + 1, date.date(), date.hour(), date.minute(), date.second()];
  return partsOf(parts).map((part) => values[PRECISIONS.indexOf(part)]!);
}

export function valuesToDate(values: readonly unknown[], parts: DateParts): Dayjs {
  const given = new Map(partsOf(parts).map((part, place) => [part, Number(values[place])]));
  const of = (part: Precision, otherwise: number) => given.get(part) ?? otherwise;
  const day = [of('year', 2000), of('month', 1) - 1, of('day', 1)] as const;
  return dayjs(new Date(...day, of('hour', 0), of('minute', 0), of('second', 0)));
}
