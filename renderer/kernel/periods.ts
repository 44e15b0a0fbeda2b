import {
  type DatePrecision,
  endOf,
  formatDate,
  longPeriodBounds,
  readColumnDate,
  readShownDate,
  type WrittenDate,
} from './dates';
import type { ColumnCodes } from './frame/Column';

/** How a period is written, or begins where it takes several dates. */
const STARTS = {
  year: 'yyyy',
  quarter: 'yyyy',
  month: 'yyyy-MM',
  day: 'yyyy-MM-dd',
  hour: 'yyyy-MM-dd HH',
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
export const shortestIn = (pattern: string): Period | undefined =>
  pattern.includes('S') ? undefined : LETTERS.find(([letter]) => letter.test(pattern))?.[1];

/**
 * A day in the one way in which databases write it: "2025-01-22" for "2025/1/22", "2025年1月22日" and "20250122". Months,
 * years and what is no date stay as they are.
 */
export function plainDay(value: unknown): unknown {
  if (typeof value === 'string' && (value === '' || WRITTEN_DAY.test(value))) return value;
  const read = readColumnDate(value);
  if (read?.precision === 'day') return formatDate(read.date, STARTS.day);
  return read?.precision === 'time' ? formatDate(read.date, STARTS.second) : value;
}

/** Most texts are no days, and this is seen at once. */
const LIKE_A_DAY = /^\s*\d{4}(?:[-/.年]\d{1,2}[-/.月]\d{1,2}(?!\d)|\d{4}(?!\d))/;
/** A month or a day before the tenth: "5" or "05". */
const SMALL_PART = /(?<=\D)0?\d(?!\d)/;

const known = new WeakMap<readonly string[], boolean>();

/** Whether the different texts of a column write days in several ways. Who shows or sorts them takes `plainDay` then. */
export function mixesDays(texts: readonly string[]): boolean {
  const isKnown = known.get(texts);
  if (isKnown !== undefined) return isKnown;
  const signs = new Set<string>();
  const lengths = new Set<number>();
  const isMixed = texts.some((text) => {
    const [day] = LIKE_A_DAY.exec(text) ?? [];
    if (!day || (!WRITTEN_DAY.test(text) && plainDay(text) === text)) return false;
    signs.add(day.replace(/\d/g, ''));
    const [part] = SMALL_PART.exec(day) ?? [];
    if (part) lengths.add(part.length);
    return signs.size > 1 || lengths.size > 1;
  });
  known.set(texts, isMixed);
  return isMixed;
}

/** The same codes, with one for each day, in however many ways a column writes it. */
export function joinDays({ codes, texts }: ColumnCodes): ColumnCodes {
  if (!mixesDays(texts)) return { codes, texts };
  const joined: string[] = [];
  const byDay = new Map<unknown, number>();
  const places = texts.map((text) => {
    const day = plainDay(text);
    const place = byDay.get(day) ?? joined.push(text) - 1;
    byDay.set(day, place);
    return place;
  });
  known.set(joined, true);
  return { codes: codes.map((code) => places[code]!), texts: joined };
}

const QUARTERS = [
  ['-01', '-02', '-03'],
  ['-04', '-05', '-06'],
  ['-07', '-08', '-09'],
  ['-10', '-11', '-12'],
];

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
    const text = formatDate(date, STARTS[period]);
    if (period === 'hour') return `${text}:00,${text}:59`;
    return period === 'quarter' ? QUARTERS[Math.floor(date.getMonth() / 3)]!.map((month) => text + month).join() : text;
  };
}

/**
 * What `periodIn` writes, for whoever compares texts, such as the SQL of a dataset or another system. An hour is its first minute
 * there. A quarter stays a list of months: one of them would pass for all.
 */
export const plainPeriod = <Value>(value: Value): Value | string =>
  longPeriodBounds(value) && String(value).includes(':') ? String(value).split(',', 1)[0]! : value;

/** The first and the last day of a quarter, or second of an hour, for whoever compares dates with both. */
function endsOf(period: string): [first: string, last: string] {
  const texts = period.split(',');
  const [first, last] = [texts[0]!, texts.at(-1)!];
  if (last.includes(':')) return [first, `${last}:59`];
  return [`${first}-01`, formatDate(endOf(readColumnDate(last)!.date, 'month'), STARTS.day)];
}

/** The same for parameters. Where two take one and the same quarter or hour, they are its ends. */
export const withPlainPeriods = <Parameter extends { value: unknown }>(parameters: readonly Parameter[]): Parameter[] =>
  parameters.map((parameter) => {
    const { value } = parameter;
    const same = longPeriodBounds(value) ? parameters.filter((other) => other.value === value) : [];
    const isPair = same.length === 2;
    return { ...parameter, value: isPair ? endsOf(String(value))[same.indexOf(parameter)] : plainPeriod(value) };
  });
