import type { Select } from '../Database';
import { writtenTime } from '../where';
import { sql } from './compose';

/** The time of a value; nothing for what is none. */
export const timeOf = (operand: Select): Select => ({ ...operand, sql: `datetime(${writtenTime(operand.sql)})` });

const PARTS: Record<string, string> = {
  year: "cast(strftime('%Y', t) as integer)",
  quarter: "(cast(strftime('%m', t) as integer) + 2) / 3",
  month: "cast(strftime('%m', t) as integer)",
  week: "(cast(strftime('%j', date(t, '-3 days', 'weekday 4')) as integer) - 1) / 7 + 1",
  day: "cast(strftime('%d', t) as integer)",
  hour: "cast(strftime('%H', t) as integer)",
};

/** A part of a time as a number; weeks begin on Monday, and the first one holds the year's first Thursday. */
export const partOf = (operand: Select, part: string): Select =>
  sql`(select ${PARTS[part] ?? PARTS.month!} from (select ${timeOf(operand)} as t))`;

const SECONDS: Record<string, number> = { day: 86_400, hour: 3600, minute: 60, second: 1 };

/** Whole units between two times; months and years by the calendar. */
export function difference(later: Select, earlier: Select, unit: string): Select {
  const seconds = SECONDS[unit];
  const months = `(strftime('%Y', a) - strftime('%Y', b)) * 12 + strftime('%m', a) - strftime('%m', b)
    - case when a >= b then strftime('%d %H:%M:%S', a) < strftime('%d %H:%M:%S', b)
      else -(strftime('%d %H:%M:%S', a) > strftime('%d %H:%M:%S', b)) end`;
  const units = seconds
    ? `cast(round((julianday(a) - julianday(b)) * 86400) as integer) / ${seconds}`
    : `(${months}) / ${unit === 'year' ? 12 : 1}`;
  return sql`(select ${units} from (select ${timeOf(later)} as a, ${timeOf(earlier)} as b))`;
}
