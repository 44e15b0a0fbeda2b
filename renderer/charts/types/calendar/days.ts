import { formatDate, readColumnDate } from '../../../kernel/dates';

/** The day on which a moment lies here. A date without a time is that very day. */
export function dayOf(value: unknown): string | undefined {
  const date = readColumnDate(value)?.date;
  return date && formatDate(date, 'yyyy-MM-dd');
}

/** Of more, a day would be narrower than a hair. "9999-12-31" often means that there is no end. */
const MOST_YEARS = 30;

/** The years that a calendar has to show: one, or the first and the last day of several. Of too many, those with most days. */
export function inferDateRange(dates: readonly unknown[] | null | undefined): string | [string, string] {
  const years = (dates ?? []).flatMap((date) => dayOf(date)?.slice(0, 4) ?? []).sort();
  let [start, end] = [0, 0];
  for (let from = 0, to = 0; to < years.length; to++) {
    while (Number(years[to]) - Number(years[from]) >= MOST_YEARS) from++;
    if (to - from > end - start) [start, end] = [from, to];
  }
  const [first = String(new Date().getFullYear()), last = first] = [years[start], years[end]];
  return first === last ? first : [`${first}-01-01`, `${last}-12-31`];
}
