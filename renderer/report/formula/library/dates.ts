/*
 * Computes with dates as serials, in which the whole part counts days and the fraction is the time
 * of day. Arguments become serials through `day`, `partsOf` splits them into year, month and day,
 * and `serialOfDay` puts such parts together again. Much of the month arithmetic relies on
 * `serialOfDay` carrying over months past 12 and reading day 0 as the last day of the month
 * before. Results that are dates go back through `date`, while parts and differences stay plain
 * numbers.
 */
import { flat } from '../lists';
import { serialNow, serialOf, serialOfDay, utcDate } from '../serials';
import { date, day, errors, flag, isEmpty, number, text, type Value, whole } from '../values';
import { type LibraryFunction, ofLists, ofValues, optional } from './adapter';

function partsOf(serial: number): { year: number; month: number; day: number } {
  // An empty cell.
  if (serial < 1) return { year: 1900, month: 1, day: 0 };
  // Read in UTC, so that the local time zone can't move the day.
  const read = utcDate(Math.floor(serial));
  return { year: read.getUTCFullYear(), month: read.getUTCMonth() + 1, day: read.getUTCDate() };
}
const daysOfMonth = (year: number, month: number) => partsOf(serialOfDay(year, month + 1, 0)).day;

/** The same day some months on, or the last day of that month. */
function addMonths(serial: number, months: number): number {
  const { year, month, day: dayOfMonth } = partsOf(serial);
  const last = partsOf(serialOfDay(year, month + months + 1, 0));
  // One month after 2024-01-31, `last` is 2024-02-29, and the smaller of 31 and 29 gives the day.
  // The time of day is dropped.
  return serialOfDay(last.year, last.month, Math.min(dayOfMonth, last.day));
}

const TIME = /^\s*(\d{1,2}):(\d{1,2})(?::(\d{1,2}))?\s*$/;

/** The seconds since midnight of a date, of a part of a day, or of "13:45:10". */
function secondsOf(value: Value): number {
  const [, hours, minutes, seconds = 0] = (typeof value === 'string' && TIME.exec(value)) || [];
  // `hours` is still text here, so "0" counts as found. "13:45:10" gives (13 * 60 + 45) * 60 + 10
  // = 49510.
  if (hours) return (Number(hours) * 60 + Number(minutes)) * 60 + Number(seconds);
  // Fractions of a day are inexact, hence the rounding; the last remainder turns a time rounded up
  // to midnight into 0.
  return Math.round((day(value) % 1) * 86_400) % 86_400;
}

/** Monday is 0. */
const weekday = (serial: number) => (((Math.floor(serial) - 2) % 7) + 7) % 7;

/** The day with which a week begins, by the codes of WEEKDAY and WEEKNUM; Monday is 0. */
function firstDayOfWeek(type: number): number {
  if (type === 1 || type === 17) return 6;
  if (type === 2 || type === 11 || type === 21) return 0;
  // 12 is Tuesday, place 1, and 16 is Saturday, place 5.
  if (type > 11 && type < 17) return type - 11;
  throw errors.num;
}

function isoWeek(serial: number): number {
  // A week belongs to the year of its Thursday.
  const thursday = Math.floor(serial) - weekday(serial) + 3;
  // 2024-12-30 has its Thursday on 2025-01-02, one day after New Year, and so falls in week 1.
  return Math.floor((thursday - serialOfDay(partsOf(thursday).year, 1, 1)) / 7) + 1;
}

/** The days off of a week, as a number from 1 on or as "0000011", which begins with Monday. */
function daysOff(weekend: Value): boolean[] {
  if (typeof weekend === 'string' && /^[01]{7}$/.test(weekend)) return [...weekend].map((sign) => sign === '1');
  const code = optional(weekend, whole, 1);
  if (!((code >= 1 && code <= 7) || (code >= 11 && code <= 17))) throw errors.num;
  // Codes up to 7 mean two days in a row: 1 gives place 5, Saturday, and the day after. Codes from
  // 11 on mean one day: 11 gives place 6, Sunday.
  const first = (code + (code > 10 ? 2 : 4)) % 7;
  return Array.from({ length: 7 }, (_, place) => place === first || (code < 10 && place === (first + 1) % 7));
}

function workCalendar(weekend: Value, holidays: Value) {
  const off = daysOff(weekend);
  // Without a working day in the week, `workdaysLater` would find nothing to count.
  if (off.every(Boolean)) throw errors.value;
  const free = new Set(flat(holidays).flatMap((value) => (isEmpty(value) ? [] : [Math.floor(day(value))])));
  // Expects a whole serial, since holidays are stored without their time and must match exactly.
  return (serial: number) => !off[weekday(serial)] && !free.has(serial);
}

/** Working days from one date to another, both counted. */
const workdaysBetween: LibraryFunction = (from, to, weekend, holidays) => {
  const isWorkday = workCalendar(weekend, holidays);
  const [first, last] = [Math.floor(day(from)), Math.floor(day(to))].sort((one, other) => one - other) as [
    number,
    number,
  ];
  let count = 0;
  for (let serial = first; serial <= last; serial++) if (isWorkday(serial)) count++;
  // The loop ran upwards whatever the order of the dates, so the sign is put back here.
  return day(from) > day(to) ? -count : count;
};

const workdaysLater: LibraryFunction = (from, days, weekend, holidays) => {
  const isWorkday = workCalendar(weekend, holidays);
  // For 0 days the loop below doesn't run, and the start is returned even if it is a day off.
  const step = Math.sign(whole(days));
  let serial = Math.floor(day(from));
  for (let left = Math.abs(whole(days)); left > 0; ) {
    serial += step;
    if (isWorkday(serial)) left--;
    // Fails past the last date.
    day(serial);
  }
  return date(serial);
};

/** Every month has 30 days. The 31st ends its month, except after a day before the 30th. */
function days360(from: number, to: number, isEuropean: boolean): number {
  const [start, end] = [partsOf(from), partsOf(to)];
  // Outside the European way, a start on the last day of February counts as the 30th: from
  // 2023-02-28 to 2023-03-31 makes 30 days.
  const isEndOfFebruary = start.month === 2 && start.day === daysOfMonth(start.year, 2);
  const startDay = start.day === 31 || (!isEuropean && isEndOfFebruary) ? 30 : start.day;
  const endDay = end.day === 31 && (isEuropean || startDay === 30) ? 30 : end.day;
  return (end.year - start.year) * 360 + (end.month - start.month) * 30 + endDay - startDay;
}

/** Days in the years that a span touches, as actual dates count them. */
function yearLength(from: number, to: number): number {
  const [first, last] = [partsOf(from), partsOf(to)];
  const lengthOf = (year: number) => serialOfDay(year + 1, 1, 1) - serialOfDay(year, 1, 1);
  // Beyond one year, the average length of all calendar years touched is used.
  if (addMonths(from, 12) < to) {
    return (serialOfDay(last.year + 1, 1, 1) - serialOfDay(first.year, 1, 1)) / (last.year - first.year + 1);
  }
  const leapDay = [first.year, last.year].some((year) => {
    const leap = serialOfDay(year, 2, 29);
    // In a common year February 29 carries over to March 1, so the length of the year has to be
    // checked too.
    return lengthOf(year) === 366 && leap >= from && leap <= to;
  });
  return leapDay || (first.year === last.year && lengthOf(first.year) === 366) ? 366 : 365;
}

function yearFraction(one: number, other: number, basis: number): number {
  // Put in order first, so the fraction is never negative.
  const [from, to] = one < other ? [one, other] : [other, one];
  const days = to - from;
  const ways = [
    () => days360(from, to, false) / 360,
    () => days / yearLength(from, to),
    () => days / 360,
    () => days / 365,
    () => days360(from, to, true) / 360,
  ];
  // The basis is the place in the list, 0 to 4; anything else, such as 1.5, finds no way.
  const way = ways[basis];
  if (!way) throw errors.num;
  return way();
}

/** Whole months between two dates. */
function monthsBetween(from: number, to: number): number {
  const [start, end] = [partsOf(from), partsOf(to)];
  // A last month that isn't complete is taken off: from 2023-01-31 to 2024-03-01 is 14 - 1 = 13.
  return (end.year - start.year) * 12 + end.month - start.month - (end.day < start.day ? 1 : 0);
}

/**
 * These expect whole serials with `from` not after `to`, which DATEDIF sees to.
 */
const differences: Record<string, (from: number, to: number) => number> = {
  Y: (from, to) => Math.floor(monthsBetween(from, to) / 12),
  M: monthsBetween,
  D: (from, to) => to - from,
  YM: (from, to) => monthsBetween(from, to) % 12,
  // From 2023-01-15 to 2024-03-20 are 14 whole months, which lead to 2024-03-15 and leave 5 days.
  MD: (from, to) => to - addMonths(from, monthsBetween(from, to)),
  YD: (from, to) => to - addMonths(from, Math.floor(monthsBetween(from, to) / 12) * 12),
};

export const dates = {
  ...ofLists({
    TODAY: () => date(Math.floor(serialNow())),
    NOW: () => date(serialNow()),
    NETWORKDAYS: (from, to, holidays) => workdaysBetween(from, to, undefined, holidays),
    'NETWORKDAYS.INTL': workdaysBetween,
    WORKDAY: (from, days, holidays) => workdaysLater(from, days, undefined, holidays),
    'WORKDAY.INTL': workdaysLater,
  }),
  ...ofValues({
    DATE: (year, month, dayOfMonth) => {
      const given = whole(year);
      // Years below 1900 are counted from 1900, so 24 means 1924.
      return date(serialOfDay(given < 1900 ? given + 1900 : given, whole(month), whole(dayOfMonth)));
    },
    DATEVALUE: (value) => {
      const serial = serialOf(text(value).trim());
      return serial === undefined ? errors.value : date(Math.floor(serial));
    },
    TIME: (hours, minutes, seconds) => {
      const total = (whole(hours) * 60 + whole(minutes)) * 60 + whole(seconds);
      // Whole days drop out: 25 hours leave 3600 seconds, or 1/24.
      return total < 0 ? errors.num : (total % 86_400) / 86_400;
    },
    TIMEVALUE: (value) => secondsOf(value) / 86_400,
    YEAR: (value) => partsOf(day(value)).year,
    MONTH: (value) => partsOf(day(value)).month,
    DAY: (value) => partsOf(day(value)).day,
    HOUR: (value) => Math.floor(secondsOf(value) / 3600),
    MINUTE: (value) => Math.floor(secondsOf(value) / 60) % 60,
    SECOND: (value) => secondsOf(value) % 60,
    WEEKDAY: (value, type) => {
      const code = optional(type, whole, 1);
      // Only code 3 counts from 0.
      return code === 3 ? weekday(day(value)) : ((weekday(day(value)) - firstDayOfWeek(code) + 7) % 7) + 1;
    },
    WEEKNUM: (value, type) => {
      const serial = Math.floor(day(value));
      const code = optional(type, whole, 1);
      if (code === 21) return isoWeek(serial);
      const newYear = serialOfDay(partsOf(serial).year, 1, 1);
      // Adds the days by which New Year lies after the start of its week. 2024 began on a Monday,
      // so for weeks from Sunday January 7 gives (6 + 1) / 7 + 1 = 2.
      return Math.floor((serial - newYear + ((weekday(newYear) - firstDayOfWeek(code) + 7) % 7)) / 7) + 1;
    },
    ISOWEEKNUM: (value) => isoWeek(day(value)),
    EDATE: (value, months) => date(addMonths(day(value), whole(months))),
    EOMONTH: (value, months) => {
      const { year, month } = partsOf(day(value));
      // Day 0 of the month after the wanted one is the last day of the wanted one.
      return date(serialOfDay(year, month + whole(months) + 1, 0));
    },
    DAYS: (to, from) => Math.floor(day(to)) - Math.floor(day(from)),
    DAYS360: (from, to, isEuropean) => days360(day(from), day(to), flag(isEuropean)),
    YEARFRAC: (from, to, basis) => yearFraction(Math.floor(day(from)), Math.floor(day(to)), number(basis)),
    DATEDIF: (from, to, unit) => {
      const difference = differences[text(unit).toUpperCase()];
      const [start, end] = [Math.floor(day(from)), Math.floor(day(to))];
      // An unknown unit fails just as dates in the wrong order do.
      return difference && start <= end ? difference(start, end) : errors.num;
    },
  }),
};
