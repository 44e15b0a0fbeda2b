import { chartshow } from '../../../../../charts/core/base/chartshow';

/**
 * Time as clocks and calendars show it, as a number of milliseconds. Every day has 24 hours, also when summer time begins, so
 * that bars, columns and labels agree.
 */
export type WallTime = number;

export const HOUR = 3_600_000;
export const DAY = 24 * HOUR;

export function wallTimeOf(date: Date): WallTime {
  const time = new Date(0);
  time.setUTCFullYear(date.getFullYear(), date.getMonth(), date.getDate());
  return time.setUTCHours(date.getHours(), date.getMinutes(), date.getSeconds(), date.getMilliseconds());
}

export function dateOf(time: WallTime): Date {
  const wall = new Date(time);
  const date = new Date(0);
  date.setFullYear(wall.getUTCFullYear(), wall.getUTCMonth(), wall.getUTCDate());
  date.setHours(wall.getUTCHours(), wall.getUTCMinutes(), wall.getUTCSeconds(), wall.getUTCMilliseconds());
  return date;
}

export const startOfDay = (time: WallTime): WallTime => Math.floor(time / DAY) * DAY;

export function startOfYear(time: WallTime): WallTime {
  const date = new Date(startOfDay(time));
  return date.setUTCMonth(0, 1);
}

/** The same day of another month; where that month is shorter, its last day. */
export function addMonths(time: WallTime, months: number): WallTime {
  const date = new Date(time);
  const day = date.getUTCDate();
  date.setUTCMonth(date.getUTCMonth() + months);
  return date.getUTCDate() === day ? date.getTime() : date.setUTCDate(0);
}

const formatters = new Map<string, Intl.DateTimeFormat>();

/** Writes a moment in the language of the page; in English, the day may stand first. */
export function textOfTime(time: WallTime, parts: Intl.DateTimeFormatOptions, isDayFirst = false): string {
  const language = chartshow.getLang();
  const locale = isDayFirst && language === 'en' ? 'en-GB' : language;
  const key = locale + JSON.stringify(parts);
  // Making one takes longer than all the writing.
  const formatter = formatters.get(key) ?? new Intl.DateTimeFormat(locale, { ...parts, timeZone: 'UTC' });
  formatters.set(key, formatter);
  return formatter.format(time);
}
