import { formatDate, readColumnDate } from '../../../kernel/dates';
import type { Column } from '../../../kernel/frame/Column';
import { periodIn, shortestIn } from '../../../kernel/periods';
import { isGiven } from '../../../kernel/records';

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

const PERIOD = /^\d{4}(?:-\d\d)?(?:,|$)/;

/** The first or last day of a month, quarter or year. What is no date stays. */
function dayOf(period: unknown, isLast: boolean): unknown {
  if (typeof period !== 'string' || !PERIOD.test(period)) return period;
  const months = period.split(',');
  if (!isLast) return `${months[0]}-01-01`.slice(0, 10);
  const [year, month = 12] = months.at(-1)!.split('-').map(Number);
  return formatDate(new Date(year!, month, 0), 'yyyy-MM-dd');
}

/** What cells show of a dataset. */
export interface ShownColumn {
  column: Pick<Column, 'at'>;
  rowCount: number;
  /** As months, quarters or years, and not as it stands. */
  isGrouped: boolean;
}

type ReadPeriod = (value: unknown) => unknown;

/**
 * The one date that stands for a month, quarter or year in sheets that look it up in each other: its first day, or that of
 * their books, which have the last day of each month.
 */
export class PeriodDates {
  readonly #known = new Map<string, ReadPeriod>();

  constructor(private readonly shown: () => readonly ShownColumn[]) {}

  /** Tells the date of a value's period; nothing for a field of records. */
  of(field: string): ReadPeriod | undefined {
    const period = periodOf(field);
    if (!period) return undefined;
    const letter = field.at(-1)!;
    if (!this.#known.has(letter)) this.#known.set(letter, this.#datesBy(period));
    return this.#known.get(letter);
  }

  #datesBy(period: ReadPeriod): ReadPeriod {
    const book = this.#bookFor(period);
    return (value) => {
      const key = period(value);
      return book?.get(key) ?? dayOf(key, (book?.size ?? 0) > 0);
    };
  }

  #bookFor(period: ReadPeriod): Book | undefined {
    const booksOf = (isGrouped: boolean) =>
      this.shown().flatMap((column) => (column.isGrouped === isGrouped ? [bookOf(column, period)] : []));
    const [listed, grouped] = [booksOf(false).filter((book) => book !== undefined), booksOf(true)];
    const isBook = grouped.every((book) => book && book.size > 0);
    // Groups can follow what stands as it is. Where lists differ, they stay with those that are like them.
    return listed.find(({ size }) => size > 0 === isBook) ?? listed[0] ?? (isBook ? grouped[0] : undefined);
  }
}

/** The last day of each period that it has, or another one of that which still runs. */
type Book = ReadonlyMap<unknown, unknown>;

/** A column that has only last days, or an empty book for one that has only first days. */
function bookOf({ column, rowCount }: ShownColumn, period: ReadPeriod): Book | undefined {
  const moments = new Map<unknown, string>();
  const others: string[] = [];
  let hasFirstDays = true;
  for (let row = 0; row < rowCount; row++) {
    const value = column.at(row);
    if (moments.has(value) || !isGiven(value)) continue;
    const { date, precision } = readColumnDate(value) ?? {};
    if (!date || (precision !== 'day' && precision !== 'time')) {
      if (moments.size === 0) return undefined; // no column of dates
      continue;
    }
    const moment = formatDate(date, 'yyyy-MM-dd HH:mm');
    const isDay = (isLast: boolean) => moment === `${dayOf(period(value), isLast)} 00:00`;
    moments.set(value, moment);
    hasFirstDays &&= isDay(false);
    if (!isDay(true)) others.push(moment);
    if (!hasFirstDays && others.length > 1) return undefined;
  }
  if (moments.size === 0) return undefined;
  if (hasFirstDays) return new Map();
  const [running] = others;
  if (running && (moments.size < 3 || [...moments.values()].some((moment) => moment > running))) return undefined;
  return new Map(Array.from(moments.keys(), (date) => [period(date), date]));
}
