import { type DatePrecision, formatDate, readColumnDate, readShownDate, type WrittenDate } from '../../../kernel/dates';
import type { BoundField } from '../../contracts';
import { fieldType } from './format/format';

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
 * What the values of a field are grouped by, where that is not the values themselves: a dimension that shows months has
 * one group for each month, however exact its dates are.
 */
export function periodOf(field: BoundField): ((value: unknown) => unknown) | undefined {
  const pattern = field.format?.date || field.format?.dateFormat;
  const period = pattern && fieldType(field) === 1 ? shortestIn(pattern) : undefined;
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
