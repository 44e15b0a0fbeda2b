/** Days as spreadsheets count them, from the end of 1899: with them dates are added and taken away, in no time zone. */

const DATE = /^(\d{4})([-/])(\d{1,2})\2(\d{1,2})(?:[T ]+(\d{1,2}):(\d{1,2})(?::(\d{1,2})(?:\.\d*)?)?)?$/;
const DAY_MS = 86_400_000;
/** 1 January 1970 */
const EPOCH = 25_569;

/** The day of a text such as "2024-03-01", "2024/3/1" or "2024-03-01 13:45", with the time as its fraction. */
export function serialOf(text: string): number | undefined {
  // Most texts are no dates, and this is seen at their fifth letter.
  if (text.length < 8 || !/[-/]/.test(text[4] ?? '')) return undefined;
  const [, year, , month, day, hour = 0, minute = 0, second = 0] = DATE.exec(text) ?? [];
  if (!year || Number(hour) > 24 || Number(minute) > 59 || Number(second) > 59) return undefined;
  const midnight = new Date(Date.UTC(Number(year), Number(month) - 1, Number(day)));
  // There is no 31 April.
  if (midnight.getUTCMonth() !== Number(month) - 1) return undefined;
  const time = (Number(hour) * 60 + Number(minute)) * 60 + Number(second);
  return midnight.getTime() / DAY_MS + EPOCH + time / 86_400;
}

/** A date whose UTC fields are those of the day. */
export const utcDate = (serial: number): Date => new Date(Math.round((serial - EPOCH) * 86_400) * 1000);

/** The day of a year, month and day; what is too much goes into the next month or year. Months count from 1. */
export const serialOfDay = (year: number, month: number, day: number): number => {
  const date = new Date(0);
  date.setUTCFullYear(year, month - 1, day);
  return date.getTime() / DAY_MS + EPOCH;
};

/** "2024-03-01", with the time when it has one. */
export function dateText(serial: number): string {
  const iso = utcDate(serial).toISOString();
  const time = iso.slice(11, 19);
  return time === '00:00:00' ? iso.slice(0, 10) : `${iso.slice(0, 10)} ${time}`;
}

/** The moment now on the clock of this machine. */
export function serialNow(): number {
  const now = new Date();
  return (now.getTime() - now.getTimezoneOffset() * 60_000) / DAY_MS + EPOCH;
}
