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

/** The first day of a month, quarter or year, so that formulas can go on with it. */
export const firstDayOf = (period: unknown): unknown =>
  typeof period === 'string' && /^\d{4}(?:-\d\d)?(?:,|$)/.test(period)
    ? `${period.split(',', 1)[0]}-01-01`.slice(0, 10)
    : period;
