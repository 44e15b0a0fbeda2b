/** How values compare that people have entered into forms: by what they mean, in whatever way they are written. */
import { readDate, startOf } from '../dates';
import { amountOf, askedAmount } from '../numbers';

/** No date or amount is longer, and no script gets hold of long work by comparing texts. */
const LONGEST = 40;

const readIn = (value: unknown, read: (value: unknown) => number | undefined): number | undefined =>
  typeof value === 'string' && value.length > LONGEST ? undefined : read(value);

/** A text such as "35%". */
const isPercentage = (value: unknown): boolean =>
  typeof value === 'string' && /[%％]$/.test(value) && readIn(value, amountOf) !== undefined;

/** A text that can only be an amount, such as "35%" or "1,250". Plain digits may be a code or a piece of one. */
export const isAmount = (value: unknown): boolean =>
  typeof value === 'string' && /[%％,¥￥$€£]/.test(value) && readIn(value, amountOf) !== undefined;

/** What operators compute with. */
export const toNumber = (value: unknown): number =>
  (typeof value === 'string' ? readIn(value, askedAmount) : undefined) ?? Number(value);

const CLOCK = /^(\d{1,2}):(\d{2})(?::(\d{2}))?$/;

const secondsOf = (text: string): number | undefined => {
  const [, hour, minute, second = 0] = CLOCK.exec(text) ?? [];
  return hour === undefined ? undefined : Number(hour) * 3600 + Number(minute) * 60 + Number(second);
};

type Ranks = readonly [number, number];

const both = (read: (text: string) => number | undefined, one: string, other: string): Ranks | undefined => {
  const first = read(one);
  const second = first === undefined ? undefined : read(other);
  return second === undefined ? undefined : [first!, second];
};

/** Days, moments and times of day by when they are. Beside a day, a moment counts as its day: "up to 31 March" holds until midnight. */
function momentRanks(one: string, other: string): Ranks | undefined {
  if (Math.max(one.length, other.length) > LONGEST) return undefined;
  const clocks = both(secondsOf, one, other);
  if (clocks) return clocks;
  const [first, second] = [readDate(one), readDate(other)];
  if (!first || !second || [first, second].some(({ precision }) => !['day', 'time'].includes(precision)))
    return undefined;
  const isWholeDay = first.precision === 'day' || second.precision === 'day';
  const rankOf = ({ date }: typeof first) => (isWholeDay ? startOf(date, 'day') : date).getTime();
  return [rankOf(first), rankOf(second)];
}

const COUNTED = /^(\d{4})(?:-(\d{1,2}))?$/;

/** Years and their weeks, months and quarters: "2026-9" comes before "2026-10". */
const countOf = (text: string): number | undefined => {
  const [, year, count = 0] = COUNTED.exec(text) ?? [];
  return year === undefined ? undefined : Number(year) * 100 + Number(count);
};

/** Beside a percentage "35" and 35 mean 35%, as 0.35 does. */
const besidePercentage = (value: string | number, amount: number): number =>
  typeof value === 'string' || Math.abs(amount) > 1 ? amount / 100 : amount;

/** By what two stored dates of one field are put in order. */
export const dateRanks = (one: string, other: string): Ranks | undefined =>
  both(countOf, one, other) ?? momentRanks(one, other);

/** Numbers, and texts that stand for some. */
function amountRanks(one: unknown, other: unknown): Ranks | undefined {
  // Of a text that is compared with a number, a number is meant.
  const read = typeof one === 'number' || typeof other === 'number' ? askedAmount : amountOf;
  const [first, second] = [readIn(one, read), readIn(other, read)];
  if (first === undefined || second === undefined) return undefined;
  if (isPercentage(one) === isPercentage(other)) return [first, second];
  return isPercentage(one)
    ? [first, besidePercentage(other as string | number, second)]
    : [besidePercentage(one as string | number, first), second];
}

/** By what two values are put in order; texts that are nothing else stay as they are. */
export function inOrder(one: unknown, other: unknown): readonly [unknown, unknown] {
  const written = typeof one === 'string' && typeof other === 'string' ? dateRanks(one, other) : undefined;
  return written ?? amountRanks(one, other) ?? [one, other];
}

/** Whether two values that differ as texts mean the same day, time or percentage. Codes that only look alike do not. */
export function isSameMeaning(one: unknown, other: unknown): boolean {
  const ranks =
    isPercentage(one) || isPercentage(other)
      ? amountRanks(one, other)
      : typeof one === 'string' && typeof other === 'string'
        ? momentRanks(one, other)
        : undefined;
  return ranks !== undefined && ranks[0] === ranks[1];
}
