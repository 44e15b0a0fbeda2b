/** How exactly a date was written. */
export type DatePrecision = 'year' | 'month' | 'day' | 'time';

export interface WrittenDate {
  date: Date;
  precision: DatePrecision;
}

const NUMERIC =
  /^(?<year>\d{4})(?:[-/.](?<month>\d{1,2})(?:[-/.](?<day>\d{1,2})(?:[T ]+(?<time>\d{1,2}:\d{2}(?::\d{2}(?:\.\d+)?)?)(?<zone>Z|[+-]\d{2}:?\d{2})?)?)?)?$/i;
/** "Tue, 05 Mar 2024 06:07:09 GMT". Other words before a number are no date, whatever the page's own reader says. */
const WITH_NAMES = /^(mon|tue|wed|thu|fri|sat|sun|jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)[a-z]*\W.*\d{4}/i;
const MINUTE = 60_000;

/**
 * Reads a date, a number of milliseconds, or a text. A text without a zone is local time, also when it has no time of
 * day, so that a day is the same day everywhere.
 */
export function readDate(value: unknown): WrittenDate | undefined {
  if (typeof value === 'number' || value instanceof Date) return valid(new Date(value), 'time');
  if (typeof value !== 'string') return undefined;
  const text = value.trim();
  const written = NUMERIC.exec(text)?.groups;
  if (!written) return WITH_NAMES.test(text) ? valid(new Date(text), 'time') : undefined;

  const month = Number(written.month ?? 1) - 1;
  const day = Number(written.day ?? 1);
  const [hour = 0, minute = 0, seconds = 0] = written.time?.split(':').map(Number) ?? [];
  const clock: [number, number, number, number] = [hour, minute, Math.floor(seconds), Math.round((seconds % 1) * 1000)];
  const date = new Date(Number(written.year), month, day, ...clock);
  // 31 April is no date, and neither is the thirteenth month.
  if (new Date(Number(written.year), month, day).getMonth() !== month) return undefined;
  if (written.zone)
    date.setTime(Date.UTC(Number(written.year), month, day, ...clock) - zoneMinutes(written.zone) * MINUTE);
  return valid(date, written.time ? 'time' : written.day ? 'day' : written.month ? 'month' : 'year');
}

const valid = (date: Date, precision: DatePrecision) =>
  Number.isNaN(date.getTime()) ? undefined : { date, precision };

function zoneMinutes(zone: string): number {
  if (/z/i.test(zone)) return 0;
  const minutes = Number(zone.slice(1, 3)) * 60 + Number(zone.slice(-2));
  return zone.startsWith('-') ? -minutes : minutes;
}

/** The first moment of the year, month or day that holds a date; for "time" the date itself. */
export function startOf(date: Date, precision: DatePrecision): Date {
  if (precision === 'time') return date;
  const month = precision === 'year' ? 0 : date.getMonth();
  return new Date(date.getFullYear(), month, precision === 'day' ? date.getDate() : 1);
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
