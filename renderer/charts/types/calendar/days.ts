import { formatDate, readColumnDate } from '../../../kernel/dates';

/** The day on which a moment lies here. A date without a time is that very day. */
export function dayOf(value: unknown): string | undefined {
  const date = readColumnDate(value)?.date;
  return date && formatDate(date, 'yyyy-MM-dd');
}

/** The years that a calendar has to show: one, or the first and the last day of several. */
export function inferDateRange(dates: readonly unknown[] | null | undefined): string | [string, string] {
  const years = (dates ?? []).flatMap((date) => dayOf(date)?.slice(0, 4) ?? []).sort();
  const [first = String(new Date().getFullYear()), last = first] = [years[0], years.at(-1)];
  return first === last ? first : [`${first}-01-01`, `${last}-12-31`];
}
