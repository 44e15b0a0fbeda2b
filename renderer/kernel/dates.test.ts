/*
 * Pins down how dates are read, written and moved, mostly through tables of inputs and expected
 * texts. Results are usually compared as formatted local time, so those rows hold in whatever zone
 * the tests run. Where the zone itself matters, a test compares UTC instants or sets TZ for its
 * own duration. The relative dates and ranges get a fixed today, which keeps them independent of
 * the clock.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { endOf, formatDate, plainDate, readColumnDate, readDate, readShownDate } from './dates';
import { DateTimeType, dateUtils, rangeDate } from './relativeDates';

// Without this, a zone set by one test would still apply to the tests after it.
afterEach(() => void vi.unstubAllEnvs());

// Impossible dates must not roll over: 29 February 2023 is unreadable, not 1 March. Extra digits
// of a second are cut, since rounding .9999999 up would land in the next year.
test.each<[unknown, string | undefined, string?]>([
  ['2024-03-05', '2024-03-05 00:00:00.0', 'day'],
  ['2024/3/5 14:07', '2024-03-05 14:07:00.0', 'time'],
  ['2024-03-05T14:07:09.25', '2024-03-05 14:07:09.250', 'time'],
  ['2024-03', '2024-03-01 00:00:00.0', 'month'],
  ['2024', '2024-01-01 00:00:00.0', 'year'],
  [new Date(2024, 2, 5).getTime(), '2024-03-05 00:00:00.0', 'time'],
  ['0001-01-01', '0001-01-01 00:00:00.0', 'day'],
  ['2024-12-31 23:59:59.9999999', '2024-12-31 23:59:59.999', 'time'],
  ['2023-02-29', undefined],
  ['2024-03-05 25:10', undefined],
  ['2024-13-01', undefined],
  ['soon', undefined],
  ['Room 12', undefined],
  ['Marketing 2024', undefined],
  [null, undefined],
])('%s reads as %s', (value, local, precision) => {
  const read = readDate(value);
  expect(read && formatDate(read.date, 'yyyy-MM-dd HH:mm:ss.S')).toBe(local);
  expect(read?.precision).toBe(precision);
});

// An offset shifts the instant: 01:07 at +08:00 is 17:07 UTC on the day before.
test.each([
  ['2024-03-05T14:07:09Z', '2024-03-05T14:07:09.000Z'],
  ['2024-03-05 01:07:09+08:00', '2024-03-04T17:07:09.000Z'],
  ['2024-03-05 01:07:09 +08', '2024-03-04T17:07:09.000Z'],
  ['0001-01-01T00:00:00Z', '0001-01-01T00:00:00.000Z'],
  ['Tue, 05 Mar 2024 06:07:09 GMT', '2024-03-05T06:07:09.000Z'],
])('%s keeps its zone', (value, instant) => {
  expect(readDate(value)?.date.toISOString()).toBe(instant);
});

// The number of E's picks the form of the weekday, from the bare 二 through 周二 to 星期二. MMM gives
// the month in digits, like MM.
test.each([
  ['yyyy-MM-dd HH:mm:ss', '2024-03-05 14:07:09'],
  ['yy/M/d h:m', '24/3/5 2:7'],
  ['yyyy年第q季度 EEE', '2024年第1季度 星期二'],
  ['E EE', '二 EE'],
  ['EE', '周二'],
  ['dd.MMM', '05.03'],
])('the pattern %s gives %s', (pattern, text) => {
  expect(formatDate(new Date(2024, 2, 5, 14, 7, 9), pattern)).toBe(text);
});

test('midnight is twelve on the twelve-hour clock', () => {
  expect(formatDate(new Date(2024, 2, 5, 0, 30), 'h')).toBe('12');
});

/**
 * Each date strains something else: a day missing in other years, a day missing in shorter months,
 * and a Monday that also begins a month and a quarter. All are at 15:00, so a result at midnight
 * shows that the time was really cleared.
 */
const dates = {
  leapDay: new Date(2024, 1, 29, 15),
  endOfMarch: new Date(2025, 2, 31, 15),
  monday: new Date(2024, 3, 1, 15),
};

// The columns follow the order of the dates above. A day that the target month lacks becomes its
// last one: a month before 31 March 2025 is 28 February.
test.each([
  ['今日', '2024-02-29', '2025-03-31', '2024-04-01'],
  ['本月初', '2024-02-01', '2025-03-01', '2024-04-01'],
  ['本年初', '2024-01-01', '2025-01-01', '2024-01-01'],
  ['本季度初', '2024-01-01', '2025-01-01', '2024-04-01'],
  ['本周一', '2024-02-26', '2025-03-31', '2024-04-01'],
  ['本月末', '2024-02-29', '2025-03-31', '2024-04-30'],
  ['本年末', '2024-12-31', '2025-12-31', '2024-12-31'],
  ['本季度末', '2024-03-31', '2025-03-31', '2024-06-30'],
  ['本周末', '2024-03-03', '2025-04-06', '2024-04-07'],
  ['昨日', '2024-02-28', '2025-03-30', '2024-03-31'],
  ['前天', '2024-02-27', '2025-03-29', '2024-03-30'],
  ['去年今日', '2023-02-28', '2024-03-31', '2023-04-01'],
  ['上月今日', '2024-01-29', '2025-02-28', '2024-03-01'],
  ['上月初', '2024-01-01', '2025-02-01', '2024-03-01'],
  ['去年本月初', '2023-02-01', '2024-03-01', '2023-04-01'],
  ['上年初', '2023-01-01', '2024-01-01', '2023-01-01'],
  ['前年初', '2022-01-01', '2023-01-01', '2022-01-01'],
  ['上季度初', '2023-10-01', '2024-10-01', '2024-01-01'],
  ['去年本季度初', '2023-01-01', '2024-01-01', '2023-04-01'],
  ['上周一', '2024-02-19', '2025-03-24', '2024-03-25'],
  ['明年初', '2025-01-01', '2026-01-01', '2025-01-01'],
  ['后年初', '2026-01-01', '2027-01-01', '2026-01-01'],
])('%s', (label, onLeapDay, onEndOfMarch, onMonday) => {
  const found = Object.values(dates).map((today) => dateUtils(DateTimeType[label], today)!);
  expect(found.map((date) => formatDate(date, 'yyyy-MM-dd'))).toEqual([onLeapDay, onEndOfMarch, onMonday]);
  expect(found.every((date) => date.getHours() === 0)).toBe(true);
});

// Plain numbers can be a year, a year with month, a full day or milliseconds. Milliseconds count
// by their UTC day, but a text with an offset keeps the day it is written with: 02:00+08:00 on 1
// April stays there, although UTC is still in March.
test.each<[unknown, string | undefined]>([
  [2026, '2026-01-01'],
  [202603, '2026-03-01'],
  ['2026年03月', '2026-03-01'],
  [20260315, '2026-03-15'],
  [Date.UTC(2026, 2, 15, 23), '2026-03-15'],
  [Date.UTC(1965, 2, 15), '1965-03-15'],
  ['2026-03-31T23:30:00Z', '2026-03-31'],
  ['2026-04-01 02:00:00+08:00', '2026-04-01'],
  ['Tue, 31 Mar 2026 23:30:00 GMT', '2026-03-31'],
  ['soon', undefined],
  [null, undefined],
  [7, undefined],
])('%j in a column of dates is %s', (value, day) => {
  // One zone lies ahead of UTC and one behind, so a shift of the day in either direction would
  // show.
  for (const zone of ['Asia/Shanghai', 'America/New_York']) {
    vi.stubEnv('TZ', zone);
    const read = readColumnDate(value);
    expect(read && formatDate(read.date, 'yyyy-MM-dd')).toBe(day);
  }
});

// These days last 23 or 25 hours, so adding 24 hours to their start would miss the end.
test.each([
  ['Africa/Cairo', '2025-04-25'], // begins at 1:00
  ['Africa/Cairo', '2025-10-30'], // has its last hour twice
  ['America/New_York', '2026-03-08'],
])('in %s, %s ends before the next day begins', (zone, day) => {
  vi.stubEnv('TZ', zone);
  const end = endOf(readDate(day)!.date, 'day');
  const write = (date: Date) => formatDate(date, 'yyyy-MM-dd HH:mm:ss');
  // One millisecond later must be midnight, which proves that the end is the day's last moment and
  // not the first of two passes through 23:59:59.
  expect([write(end), write(new Date(end.getTime() + 1)).slice(-8)]).toEqual([`${day} 23:59:59`, '00:00:00']);
});

// A local Date can't hold 02:02 on this day, as the clocks go from 2:00 to 3:00.
test('an hour that the clocks of New York skip is shown as it was written', () => {
  vi.stubEnv('TZ', 'America/New_York');
  const written = '2026-03-08 02:02:00';
  expect(formatDate(readShownDate(written)!.date, 'yyyy-MM-dd HH:mm:ss')).toBe(written);
});

// 11 January 2026 is a Sunday, for which getDay() gives 0; its week must still be the one that
// began on 5 January.
test('a Sunday ends its week', () => {
  const days = ['5', '43', '9'].map((code) => dateUtils(code, new Date(2026, 0, 11, 15))!);
  expect(days.map((date) => formatDate(date, 'yyyy-MM-dd'))).toEqual(['2026-01-05', '2025-12-29', '2026-01-11']);
});

// The last column is the end of the period at the precision read: a month ends on its last day,
// while a text with a time stays at that time.
test.each([
  ['202402', '2024-02', '2024-02-29 23:59:59'],
  ['2024年02月', '2024-02', '2024-02-29 23:59:59'],
  ['2024年2月', '2024-2', '2024-02-29 23:59:59'],
  ['2024年2月1日', '2024-2-1', '2024-02-01 23:59:59'],
  ['20241231', '2024-12-31', '2024-12-31 23:59:59'],
  ['2024', '2024', '2024-12-31 23:59:59'],
  ['2024/02/01 10:30', '2024/02/01 10:30', '2024-02-01 10:30:00'],
])('%s in an author’s pattern reads as a date', (text, plain, end) => {
  const { date, precision } = readDate(plainDate(text))!;
  expect([plainDate(text), formatDate(endOf(date, precision), 'yyyy-MM-dd HH:mm:ss')]).toEqual([plain, end]);
  // The whole text has to match, so one stray character at the end makes it unreadable.
  expect(plainDate(`${text}x`)).toBeUndefined();
});

// Both ends are included, and today counts: code 20 gives 23 to 29 February, seven days, and 22
// gives thirty. Codes may come as numbers or as texts.
test.each([
  [7, '2024-02-01', '2024-02-29'],
  [8, '2024-01-01', '2024-01-31'],
  [9, '2024-03-01', '2024-03-31'],
  [14, '2024-01-01', '2024-12-31'],
  [15, '2023-01-01', '2023-12-31'],
  [16, '2025-01-01', '2025-12-31'],
  [17, '2024-02-26', '2024-03-03'],
  [18, '2024-02-19', '2024-02-25'],
  [19, '2024-03-04', '2024-03-10'],
  [20, '2024-02-23', '2024-02-29'],
  [21, '2024-02-15', '2024-02-29'],
  ['22', '2024-01-31', '2024-02-29'],
  [23, '2024-02-29', '2024-02-29'],
  [24, '2024-02-28', '2024-02-28'],
])('preset range %s', (code, first, last) => {
  expect(rangeDate(code, dates.leapDay)?.map((date) => formatDate(date, 'yyyy-MM-dd'))).toEqual([first, last]);
});
