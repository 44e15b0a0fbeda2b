import { formatDate, readColumnDate, readDate } from '../../../../kernel/dates';
import { roundTo, tidySum } from '../../../../kernel/numbers';
import type { CalculationDetails } from '../../../contracts';
import { expressionNumeric } from './formula';

/** Compares each period with an earlier one: a month with the month before, or with the same month of last year. */

/** The periods by code: both `statisticalCycle` and `loopCycle` use them. */
const DAY = 1;
const WEEK = 2;
export const MONTH = 3;
const QUARTER = 4;
const YEAR = 5;

const pad = (number: number) => String(number).padStart(2, '0');
const dateText = (date: Date) => formatDate(date, 'yyyy-MM-dd');

/** Reads the parts of "2024年3月5日" as "2024-03-05". */
export function formatSpecialStringToDate(text: string): string | undefined {
  const [year, month, day] = ['年', '月', '日'].map((unit) => new RegExp(`(\\d+)${unit}`).exec(text)?.[1]);
  return year && month && day ? `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}` : undefined;
}

/** The day of a date field's value as "YYYY-MM-DD", or the empty text. */
export function parseDataByType(value: unknown): string {
  const read = readColumnDate(value);
  return read ? dateText(read.date) : (formatSpecialStringToDate(String(value ?? '')) ?? '');
}

/** Weeks are counted from 1 January and begin on Monday, so the first and the last one of a year may be short. */
function weekOfYear(date: Date): number {
  const newYear = new Date(date.getFullYear(), 0, 1);
  const dayOfYear = Math.round((date.getTime() - newYear.getTime()) / 86_400_000);
  return Math.floor((dayOfYear + ((newYear.getDay() + 6) % 7)) / 7) + 1;
}

/** The key of the period that holds a day. */
export function getGroupByStatisticalCycle(day: string, cycle: number): string {
  const [year, month] = day.split('-').map(Number);
  if (cycle === DAY || !day) return day;
  if (cycle === WEEK) return `${year}-${pad(weekOfYear(readDate(day)!.date))}`;
  if (cycle === MONTH) return `${year}-${pad(month!)}`;
  return cycle === QUARTER ? `${year}-${Math.ceil(month! / 3)}` : `${year}`;
}

export function getPreviousDay(day: string, days = 1): string {
  const [year, month, date] = day.split('-').map(Number);
  return dateText(new Date(year!, month! - 1, date! - days));
}

/** The key of the period that one is compared with; nothing where the two kinds of periods don't meet. */
export function getContrastKey(key: string, cycle: number, loopCycle: number): string | undefined {
  const [year, part, day] = key.split('-').map(Number) as [number, number, number];
  const lastYear = () => [year - 1, ...key.split('-').slice(1)].join('-');
  /** Some months back, the day left as it is: 31 March has no match in February. */
  const monthsBack = (months: number) => {
    const [earlierYear, earlierMonth] = part > months ? [year, part - months] : [year - 1, part + 12 - months];
    return [earlierYear, pad(earlierMonth), ...(cycle === DAY ? [pad(day)] : [])].join('-');
  };
  if (loopCycle === YEAR) return lastYear();
  switch (cycle) {
    case DAY:
      if (loopCycle === DAY) return getPreviousDay(key);
      return loopCycle === WEEK ? getPreviousDay(key, 7) : monthsBack(loopCycle === MONTH ? 1 : 3);
    case WEEK:
      if (loopCycle !== WEEK) return undefined;
      return part > 1 ? `${year}-${pad(part - 1)}` : getGroupByStatisticalCycle(`${year - 1}-12-31`, WEEK);
    case MONTH:
      return monthsBack(loopCycle === MONTH ? 1 : 3);
    case QUARTER:
      return part > 1 ? `${year}-${part - 1}` : `${year - 1}-4`;
    default:
      return undefined;
  }
}

interface Comparison {
  /** The value of the period compared with; nothing when there is no such period. */
  berforeCount: number | undefined;
  count: number;
}

/** 1 the earlier value, 2 the growth, 3 its rate. Nothing compares with an empty period or with zero. */
export function replaceHandle({ berforeCount, count, type = 1 }: Comparison & { type?: number }): number | string {
  if (!berforeCount) return '';
  if (type === 1) return berforeCount;
  const growth = count - berforeCount;
  return type === 2 ? roundTo(growth, 6) : `${roundTo((growth / berforeCount) * 100, 2)}%`;
}

function calcOrderFun(
  { berforeCount, count }: Comparison,
  { calcOrder = 1, customFormula = '本期' }: CalculationDetails,
) {
  if (calcOrder >= 1 && calcOrder <= 3) return replaceHandle({ berforeCount, count, type: calcOrder });
  return berforeCount === undefined ? '' : expressionNumeric(customFormula, { 本期: count, 同期: berforeCount });
}

/** What belongs to days, row by row. */
export interface DatedValues {
  days: readonly unknown[];
  values: readonly unknown[];
}

/** By the keys of periods, and the key of each row. */
function totalsOf({ days, values }: DatedValues, cycle: number) {
  const keys = days.map((day) => getGroupByStatisticalCycle(parseDataByType(day), cycle));
  const totals = new Map<string, number>();
  keys.forEach((key, row) => {
    const value = values[row];
    totals.set(key, (totals.get(key) ?? 0) + (typeof value === 'number' ? value : 0));
  });
  for (const [key, total] of totals) totals.set(key, tidySum(total));
  return { keys, totals };
}

/** Puts one day in place of all that a period has, so that its rows are one group. */
export function oneDayFor(cycle: number): (day: unknown) => unknown {
  const first = new Map<string, unknown>();
  return (day) => {
    const key = getGroupByStatisticalCycle(parseDataByType(day), cycle);
    if (!first.has(key)) first.set(key, day);
    return first.get(key);
  };
}

/** What periods are made of that is more than the rows shown, or other groups of them. */
interface Periods {
  /** The periods that are shown. */
  own?: DatedValues;
  /** All there are, earlier ones too. */
  all?: DatedValues;
}

/** One result per row: that of the period in which its day lies. */
export function compare(shown: DatedValues, details: CalculationDetails, { own, all }: Periods = {}): unknown[] {
  const { statisticalCycle = MONTH, loopCycle = MONTH } = details;
  const { keys, totals: added } = totalsOf(shown, statisticalCycle);
  const totals = own ? totalsOf(own, statisticalCycle).totals : added;
  const known = all ? totalsOf(all, statisticalCycle).totals : totals;
  const isComparable = loopCycle >= statisticalCycle;
  const results = new Map<string, unknown>();
  for (const [key, count] of totals) {
    const contrast = key && isComparable ? getContrastKey(key, statisticalCycle, loopCycle) : undefined;
    const berforeCount = contrast === undefined ? undefined : known.get(contrast);
    results.set(key, calcOrderFun({ berforeCount, count }, details));
  }
  return keys.map((key) => results.get(key));
}
