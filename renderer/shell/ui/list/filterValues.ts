import dayjs, { isDayjs } from 'dayjs';
import { readDate } from '../../../kernel/dates';
import { formatFormValues } from '../formValues';
import type { QueryCondition } from './queryCondition';

type Values = Record<string, unknown>;

/** With its zone, in which the server would have another day. */
const MOMENT = 'YYYY-MM-DDTHH:mm:ssZ';

/**
 * The values of a filter bar as query parameters: dates as texts, a date range under the two names of its `dateKey`. Without
 * a format of its own, a range is the reader's first and last moment.
 */
export function toQueryValues(conditions: readonly QueryCondition[], values: Values): Values {
  const query: Values = {};
  for (const { key, type, dateKey, dateFormat, showTime } of conditions) {
    const value = values[key];
    if (type !== 'dateRange') query[key] = value === '' ? undefined : formatFormValues(value, dateFormat);
    else {
      const [from, to] = Array.isArray(value) ? value : [];
      // Whoever chooses days means the whole of the last one.
      const range = showTime ? [from, to] : [edgeOfDay(from, 'startOf'), edgeOfDay(to, 'endOf')];
      const texts = formatFormValues(range, dateFormat ?? MOMENT);
      if (dateKey) for (const [place, name] of dateKey.entries()) query[name] = texts[place];
      else query[key] = value && texts;
    }
  }
  return query;
}

const edgeOfDay = (day: unknown, edge: 'startOf' | 'endOf') => (isDayjs(day) ? day[edge]('day') : day);

/** The way back: what the fields show for a query. */
export function toFormValues(conditions: readonly QueryCondition[], query: Values): Values {
  const day = (value: unknown) => {
    const date =
      readDate(value) ??
      readDate(
        String(value ?? '')
          .replace(/^(\d{4})(\d\d)(\d\d)/, '$1-$2-$3 ')
          .trim(),
      );
    return date && dayjs(date.date);
  };
  return Object.fromEntries(
    conditions.map(({ key, type, dateKey }) => {
      if (type === 'datePicker') return [key, day(query[key])];
      if (type !== 'dateRange') return [key, query[key]];
      const range = dateKey ? dateKey.map((name) => query[name]) : query[key];
      return [key, Array.isArray(range) && range.some(Boolean) ? range.map(day) : undefined];
    }),
  );
}
