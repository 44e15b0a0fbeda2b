import { endOf, readDate } from '../renderer/kernel/dates';

/** What tells the time, such as the server. */
export interface Clock {
  readonly now: Date;
}

/**
 * Whether a moment lies between two limits. A limit that names its zone is exact, a day alone is one of the server's clock;
 * the second or day of the upper one counts whole.
 */
export function isWithin(moment: string | undefined, from?: string, to?: string): boolean {
  const at = readDate(moment)?.date.getTime() ?? Number.NaN;
  const [first, last] = [readDate(from), readDate(to)];
  const end =
    last && (last.precision === 'time' ? last.date.getTime() + 999 : endOf(last.date, last.precision).getTime());
  return (!first || at >= first.date.getTime()) && (end === undefined || at <= end);
}
