/** Dates and ranges that are named by their distance from today. All lie at midnight, local time. */

const day = (date: Date, offset = 0) => new Date(date.getFullYear(), date.getMonth(), date.getDate() + offset);
const month = (date: Date, offset = 0) => new Date(date.getFullYear(), date.getMonth() + offset, 1);
const year = (date: Date, offset = 0) => new Date(date.getFullYear() + offset, 0, 1);
const quarter = (date: Date, offset = 0) =>
  new Date(date.getFullYear(), (Math.floor(date.getMonth() / 3) + offset) * 3, 1);
const monday = (date: Date, weeks = 0) => day(date, weeks * 7 - ((date.getDay() + 6) % 7));

/** The same day of another month; where that month is shorter, its last day. */
function sameDay(date: Date, months: number): Date {
  const target = month(date, months);
  const lastDay = new Date(target.getFullYear(), target.getMonth() + 1, 0).getDate();
  return new Date(target.getFullYear(), target.getMonth(), Math.min(date.getDate(), lastDay));
}

export const getQuarterEnd = (date: Date): Date => day(quarter(date, 1), -1);

/** The Saturday and the Sunday of the date's week, which begins on Monday. */
export const getWeekend = (date: Date): [Date, Date] => [day(monday(date), 5), day(monday(date), 6)];

const SINGLE_DATES: [code: string, label: string, read: (today: Date) => Date][] = [
  ['1', '今日', day],
  ['2', '本月初', month],
  ['3', '本年初', year],
  ['4', '本季度初', quarter],
  ['5', '本周一', monday],
  ['6', '本月末', (today) => day(month(today, 1), -1)],
  ['7', '本年末', (today) => day(year(today, 1), -1)],
  ['8', '本季度末', getQuarterEnd],
  ['9', '本周末', (today) => getWeekend(today)[1]],
  ['11', '昨日', (today) => day(today, -1)],
  ['12', '前天', (today) => day(today, -2)],
  ['13', '去年今日', (today) => sameDay(today, -12)],
  ['14', '上月今日', (today) => sameDay(today, -1)],
  ['21', '上月初', (today) => month(today, -1)],
  ['22', '去年本月初', (today) => month(today, -12)],
  ['31', '上年初', (today) => year(today, -1)],
  ['32', '前年初', (today) => year(today, -2)],
  ['41', '上季度初', (today) => quarter(today, -1)],
  ['42', '去年本季度初', (today) => quarter(today, -4)],
  ['43', '上周一', (today) => monday(today, -1)],
  ['51', '明年初', (today) => year(today, 1)],
  ['61', '后年初', (today) => year(today, 2)],
];

/** From the label of a relative date to its code as conditions store it: "今日" is "$(1)". */
export const DateTimeType: Readonly<Record<string, string>> = Object.fromEntries(
  SINGLE_DATES.map(([code, label]) => [label, `$(${code})`]),
);

const readers = new Map(SINGLE_DATES.map(([code, , read]) => [code, read]));

/** The date of a code, written "1" or "$(1)"; nothing for an unknown code. */
export function dateUtils(code: unknown, today = new Date()): Date | undefined {
  const bare = String(code).replace(/^\$\((\d+)\)$/, '$1');
  return readers.get(bare)?.(today);
}

const RANGES: Record<number, (today: Date) => [Date, Date]> = {
  7: (today) => [month(today), day(month(today, 1), -1)],
  8: (today) => [month(today, -1), day(month(today), -1)],
  9: (today) => [month(today, 1), day(month(today, 2), -1)],
  14: (today) => [year(today), day(year(today, 1), -1)],
  15: (today) => [year(today, -1), day(year(today), -1)],
  16: (today) => [year(today, 1), day(year(today, 2), -1)],
  17: (today) => [monday(today), day(monday(today), 6)],
  18: (today) => [monday(today, -1), day(monday(today), -1)],
  19: (today) => [monday(today, 1), day(monday(today, 2), -1)],
  20: (today) => [day(today, -6), day(today)],
  21: (today) => [day(today, -14), day(today)],
  22: (today) => [day(today, -29), day(today)],
  23: (today) => [day(today), day(today)],
  24: (today) => [day(today, -1), day(today, -1)],
};

/** The first and the last day of a preset range, today included; these codes are a set of their own. */
export function rangeDate(code: unknown, today = new Date()): [Date, Date] | undefined {
  return RANGES[Number(code)]?.(today);
}
