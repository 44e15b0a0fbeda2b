/** How exactly a date was written. */
export type DatePrecision = 'year' | 'month' | 'day' | 'time';

export interface WrittenDate {
  date: Date;
  precision: DatePrecision;
}

const NUMERIC =
  /^(?<year>\d{4})(?:[-/.](?<month>\d{1,2})(?:[-/.](?<day>\d{1,2})(?:[T ]+(?<hour>[01]?\d|2[0-4]):(?<minute>[0-5]\d)(?::(?<second>[0-5]\d)(?:\.(?<fraction>\d+))?)?(?<zone>Z| ?[+-]\d{2}(?::?\d{2})?)?)?)?)?$/i;
const MONTH =
  '(?:jan(?:uary)?|feb(?:ruary)?|mar(?:ch)?|apr(?:il)?|may|june?|july?|aug(?:ust)?|sept?(?:ember)?|oct(?:ober)?|nov(?:ember)?|dec(?:ember)?)';
/** "Tue, 05 Mar 2024 06:07:09 GMT". The page's own reader takes "Marketing 2024" for a date too. */
const WITH_NAMES = new RegExp(
  `^(?:(?:mon|tue|wed|thu|fri|sat|sun)[a-z]*,? )?(?:\\d{1,2} ${MONTH}|${MONTH} \\d{1,2}),? \\d{4}\\b`,
  'i',
);

const NAMED_ZONE = /(?<=\d:\d\d) *(?:[A-Z]{1,4})?(?:[+-]\d{4})?(?: *\(.*\))?$/;

/**
 * Reads a date, a number of milliseconds, or a text. A text without a zone is local time, also when it has no time of
 * day, so that a day is the same day everywhere.
 */
export function readDate(value: unknown): WrittenDate | undefined {
  if (typeof value === 'number' || value instanceof Date) return valid(new Date(value), 'time');
  return typeof value === 'string' ? readText(value.trim(), { hasZone: true }) : undefined;
}

function readText(text: string, { hasZone }: { hasZone: boolean }): WrittenDate | undefined {
  const written = NUMERIC.exec(text)?.groups;
  if (!written) {
    return WITH_NAMES.test(text) ? valid(new Date(hasZone ? text : text.replace(NAMED_ZONE, '')), 'time') : undefined;
  }
  const { hour = 0, minute = 0, second = 0, fraction = '' } = written;
  const zone = hasZone ? written.zone : undefined;
  const day = [Number(written.year), Number(written.month ?? 1) - 1, Number(written.day ?? 1)] as const;
  // 31 April is no date, and neither is the thirteenth month.
  if (new Date(...day).getMonth() !== day[1]) return undefined;
  // The last moment of a day stays in it, however exactly it is written.
  const clock = [Number(second), Number(fraction.slice(0, 3).padEnd(3, '0'))] as const;
  // Set apart from the rest, the year 1 is not taken for 1901.
  const date = new Date(0);
  if (zone) {
    date.setUTCFullYear(...day);
    date.setUTCHours(Number(hour), Number(minute) - zoneMinutes(zone.trim()), ...clock);
  } else {
    date.setFullYear(...day);
    date.setHours(Number(hour), Number(minute), ...clock);
    if (written.hour) keepHour(date, Number(hour) % 24);
  }
  return valid(date, written.hour ? 'time' : written.day ? 'day' : written.month ? 'month' : 'year');
}

/** An hour that the reader's clocks skip in spring is one all the same where the date was written. */
function keepHour(date: Date, hour: number): void {
  if (date.getHours() !== hour) Object.defineProperty(date, 'getHours', { value: () => hour });
}

/** One digit is enough for a month or day that has a sign of its own behind it or before it. */
const ANY_PATTERN =
  /^(\d{4})(?:[-/.年](?:(\d{1,2})(?:[-/.月](?:(\d{1,2})日?)?)?)?|(\d{2})(\d{2})?)?( \d{1,2}:\d\d(?::\d\d)?)?$/;

/** A date in whatever pattern an author has chosen, "202603" or "2026年03月", written so that `readDate` knows it. */
export function plainDate(text: string): string | undefined {
  if (readDate(text)) return text;
  const [, year, month, day, nextMonth = month, nextDay = day, time = ''] = ANY_PATTERN.exec(text.trim()) ?? [];
  return year && [year, nextMonth, nextDay].filter(Boolean).join('-') + time;
}

/** Numbers from 0 to here are no moments, but 2026, 202603 or 20260315. */
const FIRST_MOMENT = 100_000_000;

const isMoment = (value: unknown): value is number =>
  typeof value === 'number' && (value < 0 || value >= FIRST_MOMENT) && Math.abs(value) <= 8.64e15;

/**
 * A value from a column of dates as its database has it. Servers send some as milliseconds that have it in their UTC
 * fields: "2026-04-01 18:30:00" is the same day and hour for every reader.
 */
export const columnDateText = (value: unknown): unknown => (isMoment(value) ? clockText(value) : value);

const clockText = (time: number): string => new Date(time).toISOString().replace('T', ' ').replace(/\..*/, '');

/**
 * Reads a value from a column of dates in order to show it. The day that is written counts, whatever zone stands behind it.
 * A text in a pattern of its own is to stay as it is.
 */
export function readShownDate(value: unknown): WrittenDate | undefined {
  const written = isMoment(value)
    ? columnDateText(value)
    : typeof value === 'number'
      ? plainDate(String(value))
      : value;
  if (typeof written !== 'string') return readDate(written);
  const text = written.trim();
  return readText(text, { hasZone: false }) ?? (longPeriodOf(text) && readShownDate(text.split(',', 1)[0]));
}

/**
 * No single date says a quarter or an hour. `periodIn` writes them as their months, and as their first and last minute:
 * whoever takes these for several values, or for a range, means the same.
 */
const QUARTER = /^(\d{4})-(?:01,\1-02,\1-03|04,\1-05,\1-06|07,\1-08,\1-09|10,\1-11,\1-12)$/;
const HOUR = /^(?<hour>\d{4}-\d\d-\d\d \d\d:)00,\k<hour>59$/;

const longPeriodOf = (text: string) => (QUARTER.test(text) ? 'quarter' : HOUR.test(text) ? 'hour' : undefined);

/** Reads a value from a column of dates, in whatever pattern that is filled. */
export const readColumnDate = (value: unknown): WrittenDate | undefined =>
  readShownDate(value) ?? (typeof value === 'string' ? readDate(plainDate(value)) : undefined);

/** How exactly dates are compared, the longest first: what is written as "18:30" stands for that whole minute. */
const EXACTNESS = ['year', 'quarter', 'month', 'day', 'hour', 'minute', 'second', 'time'] as const;
export type Exactness = (typeof EXACTNESS)[number];

export interface ExpectedDate {
  date: Date;
  precision: Exactness;
}

/** Reads a date that those of a column are compared with. */
export function readExpectedDate(value: unknown): ExpectedDate | undefined {
  const read = readColumnDate(value);
  if (!read || typeof value !== 'string') return read;
  const text = value.trim();
  const clock = read.precision === 'time' ? /^[^:]+:\d\d(:\d\d)?$/.exec(text) : null;
  const precision = clock ? (clock[1] ? 'second' : 'minute') : (longPeriodOf(text) ?? read.precision);
  return { date: read.date, precision };
}

/**
 * When the year, month or minute begins that holds a date: milliseconds whose UTC fields have what clocks showed there. The
 * reader's own clocks skip an hour in spring that the dates of a database may have.
 */
export function clockStart({ date, precision }: ExpectedDate): number {
  const depth = EXACTNESS.indexOf(precision);
  const month = date.getMonth();
  const start = new Date(0);
  const firstMonth = depth === 0 ? 0 : depth === 1 ? month - (month % 3) : month;
  start.setUTCFullYear(date.getFullYear(), firstMonth, depth > 2 ? date.getDate() : 1);
  if (depth <= 3) return start.getTime();
  const [minutes, seconds] = [depth > 4 ? date.getMinutes() : 0, depth > 5 ? date.getSeconds() : 0];
  return start.setUTCHours(date.getHours(), minutes, seconds, depth > 6 ? date.getMilliseconds() : 0);
}

const MONTHS: Partial<Record<Exactness, number>> = { year: 12, quarter: 3, month: 1 };
const LENGTHS: Partial<Record<Exactness, number>> = { day: 86_400_000, hour: 3_600_000, minute: 60_000 };

/** Where what equals an expected date begins, and where the next one does: "2026-01-01 00:00:00" and "2026-04-01 00:00:00". */
export function clockBounds(expected: ExpectedDate): readonly [first: string, next: string] {
  const start = clockStart(expected);
  const next = new Date(start);
  const months = MONTHS[expected.precision];
  const end = months ? next.setUTCMonth(next.getUTCMonth() + months) : start + (LENGTHS[expected.precision] ?? 1000);
  return [clockText(start), clockText(end)];
}

/** The bounds of a value that is neither a single date nor a list of them to whoever doesn't know how we write it. */
export const longPeriodBounds = (value: unknown): ReturnType<typeof clockBounds> | undefined =>
  typeof value === 'string' && longPeriodOf(value) ? clockBounds(readExpectedDate(value)!) : undefined;

const valid = (date: Date, precision: DatePrecision) =>
  Number.isNaN(date.getTime()) ? undefined : { date, precision };

function zoneMinutes(zone: string): number {
  if (/z/i.test(zone)) return 0;
  const minutes = Number(zone.slice(1, 3)) * 60 + (zone.length > 3 ? Number(zone.slice(-2)) : 0);
  return zone.startsWith('-') ? -minutes : minutes;
}

/** The first moment of the year, month or day that holds a date; for "time" the date itself. */
export function startOf(date: Date, precision: DatePrecision): Date {
  if (precision === 'time') return date;
  const start = new Date(date);
  if (precision !== 'day') start.setMonth(precision === 'year' ? 0 : start.getMonth(), 1);
  start.setHours(0, 0, 0, 0);
  return start;
}

/** The last moment of the year, month or day that holds a date; for "time" the date itself. */
export function endOf(date: Date, precision: DatePrecision): Date {
  const next = new Date(startOf(date, precision));
  if (precision === 'time') return next;
  if (precision === 'year') next.setFullYear(next.getFullYear() + 1);
  else if (precision === 'month') next.setMonth(next.getMonth() + 1);
  else next.setDate(next.getDate() + 1);
  next.setHours(0, 0, 0, 0); // the first day may have begun at 1:00, where clocks change at midnight
  return new Date(next.getTime() - 1);
}

const WEEKDAYS = '日一二三四五六';

function weekday(date: Date, length: number): string {
  const prefix = length > 2 ? '星期' : length === 2 ? '周' : '';
  return prefix + WEEKDAYS[date.getDay()];
}

/** The letters of a pattern, in the order in which they are replaced. */
const TOKENS: [RegExp, (date: Date) => number][] = [
  [/M+/, (date) => date.getMonth() + 1],
  [/d+/, (date) => date.getDate()],
  [/D+/, (date) => date.getDate()],
  [/h+/, (date) => date.getHours() % 12 || 12],
  [/H+/, (date) => date.getHours()],
  [/m+/, (date) => date.getMinutes()],
  [/s+/, (date) => date.getSeconds()],
  [/q+/, (date) => Math.floor(date.getMonth() / 3) + 1],
  [/S+/, (date) => date.getMilliseconds()],
];

/** Writes a date by a pattern such as "yyyy-MM-dd HH:mm:ss". Of each letter only the first run counts. */
export function formatDate(date: Date, pattern: string): string {
  const named = pattern
    .replace(/y+/i, ({ length }) => String(date.getFullYear()).padStart(4, '0').slice(-length))
    .replace(/e+/i, ({ length }) => weekday(date, length));
  return TOKENS.reduce(
    (text, [token, read]) => text.replace(token, ({ length }) => String(read(date)).padStart(length > 1 ? 2 : 1, '0')),
    named,
  );
}
