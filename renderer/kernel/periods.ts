import { type DatePrecision, formatDate, readColumnDate, readShownDate, type WrittenDate } from './dates';

/** How the first moment of a period is written. */
const STARTS = {
  year: 'yyyy',
  quarter: 'yyyy-MM',
  month: 'yyyy-MM',
  day: 'yyyy-MM-dd',
  hour: 'yyyy-MM-dd HH:00',
  minute: 'yyyy-MM-dd HH:mm',
  second: 'yyyy-MM-dd HH:mm:ss',
} as const;
type Period = keyof typeof STARTS;

/** Periods that a date begins with, as it is written: most need no reading. */
const LENGTHS: Partial<Record<Period, number>> = { year: 4, month: 7, day: 10 };
const WRITTEN_DAY = /^\d{4}-\d\d-\d\d(?:[T ][\d:.]+(?:Z|[+-][\d:]+)?)?$/;

/** The letters of a pattern that tell periods apart, the shortest period first. */
const LETTERS: readonly [RegExp, Period][] = [
  [/s/, 'second'],
  [/m/, 'minute'],
  [/h/i, 'hour'],
  [/[de]/i, 'day'],
  [/M/, 'month'],
  [/q/, 'quarter'],
  [/y/i, 'year'],
];

/** The shortest time that a pattern tells apart; nothing for milliseconds, which are the values themselves. */
const shortestIn = (pattern: string): Period | undefined =>
  pattern.includes('S') ? undefined : LETTERS.find(([letter]) => letter.test(pattern))?.[1];

const PRECISIONS: readonly DatePrecision[] = ['year', 'month', 'day', 'time'];

/** "20240315" or "2024年3月15日" stays as its author wrote it, but for a period that has several such days. */
function readFiner(value: unknown, period: Period): WrittenDate | undefined {
  const read = readColumnDate(value);
  const place = PRECISIONS.indexOf(period === 'quarter' ? 'year' : (period as DatePrecision));
  return read && place >= 0 && PRECISIONS.indexOf(read.precision) > place ? read : undefined;
}

/**
 * What dates are grouped by that a pattern shows: one value for each month of "yyyy年MM月", however exact they are. It is
 * written so that whoever compares with it means all of the period. Nothing where each value is a group of its own.
 */
export function periodIn(pattern: string): ((value: unknown) => unknown) | undefined {
  const period = shortestIn(pattern);
  if (!period) return undefined;
  const length = LENGTHS[period];
  return (value) => {
    if (length && typeof value === 'string' && WRITTEN_DAY.test(value)) return value.slice(0, length);
    const date = (readShownDate(value) ?? readFiner(value, period))?.date;
    if (!date) return value;
    const start = period === 'quarter' ? new Date(date.getFullYear(), date.getMonth() - (date.getMonth() % 3)) : date;
    return formatDate(start, STARTS[period]);
  };
}
