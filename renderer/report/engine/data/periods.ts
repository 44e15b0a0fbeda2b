import { formatDate, readColumnDate } from '../../../kernel/dates';
import type { Column } from '../../../kernel/frame/Column';
import { periodIn, shortestIn } from '../../../kernel/periods';

/**
 * A group by dates that show as months, quarters or years is a group by these. Beside the field of its records it has one of
 * its own, since another cell may show the same dates by years.
 */

/** Stands between a field and the letter of its period. */
const SIGN = '\u0001';
/** A pattern for each period that is longer than a day. */
const PATTERNS = new Map<unknown, string>([
  ['month', 'M'],
  ['quarter', 'q'],
  ['year', 'y'],
]);

/** The field by whose periods a pattern groups; nothing for one that shows days or less. */
export function periodField(field: string, pattern: string): string | undefined {
  const letter = PATTERNS.get(shortestIn(pattern));
  return letter && field + SIGN + letter;
}

/** The field of the records. */
export const recordField = (field: string): string => field.split(SIGN, 1)[0]!;

/** The period of a value, as "2026-01" for all of January; nothing for a field of records. */
export function periodOf(field: string): ((value: unknown) => unknown) | undefined {
  const [, letter] = field.split(SIGN);
  return letter?.length === 1 ? periodIn(letter) : undefined;
}

/** The first day of a month, quarter or year. */
const firstDayOf = (period: unknown): unknown =>
  typeof period === 'string' && /^\d{4}(?:-\d\d)?(?:,|$)/.test(period)
    ? `${period.split(',', 1)[0]}-01-01`.slice(0, 10)
    : period;

/**
 * One date for each period of a column: its first day, so that formulas can go on with it. Books have the last day of each
 * month instead: that stays, since formulas look for it in other sheets.
 */
export function datesOf(column: Column, period: (value: unknown) => unknown): Column {
  let isBook: boolean | undefined;
  return column.map((value) => {
    isBook ??= hasLastDays([...new Set(column.values)], period);
    return isBook ? value : firstDayOf(period(value));
  });
}

/** The month that still runs may have another day. */
function hasLastDays(dates: readonly unknown[], period: (value: unknown) => unknown): boolean {
  const others = dates.filter((date) => !isLastDay(date, period));
  const [running] = others;
  const isLatest = () => dates.every((date) => String(date ?? '') <= String(running));
  return others.length === 0 || (others.length === 1 && dates.length > 2 && isLatest());
}

/** What is no date has nothing against it. */
function isLastDay(value: unknown, period: (value: unknown) => unknown): boolean {
  const date = readColumnDate(value)?.date;
  if (!date) return true;
  const next = new Date(date.getFullYear(), date.getMonth(), date.getDate() + 1);
  return date.getHours() + date.getMinutes() === 0 && period(formatDate(next, 'yyyy-MM-dd')) !== period(value);
}
