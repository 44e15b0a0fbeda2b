/** What a clock says: a moment and the author's settings in, four texts out. */

/** Some of the odd spellings are stored. */
export interface DateSettings {
  showYear?: boolean;
  showMounth?: boolean;
  showDay?: boolean;
  dateNumType?: unknown;
  dateJoinMark?: unknown;
}

export interface WeekSettings {
  isShowWeek?: boolean;
  weekType?: unknown;
}

export interface TimeSettings {
  showHour?: boolean;
  showMinute?: boolean;
  showSecond?: boolean;
  timeNumType?: unknown;
  timeJoinMark?: unknown;
  timeType?: unknown;
  timePeriods__type?: unknown;
}

export interface ClockTexts {
  date: string;
  week: string;
  time: string;
  /** Before or after noon. */
  period: string;
}

type Marks = readonly [string, string, string];

/**
 * The marks follow the year, the month and the day in this order. dateText compares the chosen row
 * by identity with row 2, so a copy of that row would lose its closing 日.
 */
const DATE_MARKS: Readonly<Record<number, Marks>> = {
  0: ['-', '-', '-'],
  1: ['/', '/', '/'],
  2: ['年', '月', '日'],
  3: ['.', '.', '.'],
};
const TIME_MARKS: Readonly<Record<number, Marks>> = { 0: [':', ':', ':'], 1: ['时', '分', '秒'] };
const PERIODS: Readonly<Record<string, readonly [string, string]>> = { en: ['AM', 'PM'], zh: ['上午', '下午'] };
/**
 * Lists of days begin with Sunday, since getDay() gives 0 for it.
 */
const SHORT_DAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];
const LONG_DAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];
const CHINESE_DAYS = [...'日一二三四五六'];
const WEEKDAYS: Readonly<Record<number, readonly string[]>> = {
  1: CHINESE_DAYS.map((day) => `周${day}`),
  2: SHORT_DAYS,
  3: CHINESE_DAYS.map((day) => `星期${day}`),
  4: LONG_DAYS,
};

const NUMERALS = [...'零一二三四五六七八九'];
const TEN = '十';

/** A number of one or two digits as people say it, or a year digit by digit. */
export function numToZh(text: string, isYear = false): string {
  // A character without a numeral of its own is kept as it is.
  const digits = [...text].map((digit) => NUMERALS[Number(digit)] ?? digit);
  if (digits.length === 1) return digits[0]!;
  if (isYear) return digits.join('').replaceAll('零', '〇');
  // Two digits from here on. 25 gives 二十 and 五, 10 gives 十 without a leading 一, 07 gives 零七, and
  // 00 gives a single 零.
  const [tens, ones] = text;
  const first = tens === '0' ? digits[0] : `${tens === '1' ? '' : digits[0]}${TEN}`;
  return `${first}${ones === '0' ? '' : digits[1]}`;
}

const twoDigits = (value: number): string => String(value).padStart(2, '0');

/**
 * A missing type counts as 0. A type that is not 0 as a number leads to Chinese numerals.
 */
const isArabic = (type: unknown): boolean => Number(type ?? 0) === 0;

/** The shown parts, each with its mark. The last mark stays where it is a word. */
function joined(parts: readonly string[], shown: readonly unknown[], marks: Marks, keepsLast: boolean): string {
  // A hidden part takes its mark with it, so no mark is left over at the start or in the middle.
  const text = parts.map((part, place) => (shown[place] ? part + marks[place] : '')).join('');
  // Cutting one character is enough because each mark is one character long. With all parts hidden
  // the text is empty and stays so.
  return keepsLast ? text : text.slice(0, -1);
}

function dateText(now: Date, { showYear, showMounth, showDay, dateNumType, dateJoinMark }: DateSettings): string {
  const [year, month, day] = [now.getFullYear(), now.getMonth() + 1, now.getDate()];
  // Chinese months and days are passed without a leading zero, so 5 becomes 五 and not 零五. The time
  // does keep its zeros.
  const parts = isArabic(dateNumType)
    ? [String(year), twoDigits(month), twoDigits(day)]
    : [numToZh(String(year), true), numToZh(String(month)), numToZh(String(day))];
  const marks = DATE_MARKS[Number(dateJoinMark)] ?? DATE_MARKS[0]!;
  return joined(parts, [showYear, showMounth, showDay], marks, marks === DATE_MARKS[2]);
}

function timeText(now: Date, settings: TimeSettings): string {
  const { showHour, showMinute, showSecond, timeNumType, timeJoinMark, timeType } = settings;
  const hours = now.getHours();
  const isShort = Number(timeType) === 12;
  // In 12 hours 15 becomes 3 without a zero and midnight becomes 12. Noon and the morning take the
  // last branch, so 9 is still 09.
  const hour = isShort && hours > 12 ? String(hours - 12) : isShort && hours === 0 ? '12' : twoDigits(hours);
  const all = [hour, twoDigits(now.getMinutes()), twoDigits(now.getSeconds())];
  const parts = isArabic(timeNumType) ? all : all.map((part) => numToZh(part));
  const marks = TIME_MARKS[Number(timeJoinMark)] ?? TIME_MARKS[0]!;
  return joined(parts, [showHour, showMinute, showSecond], marks, marks === TIME_MARKS[1]);
}

/**
 * All four texts come from the one moment passed in, so they cannot disagree around midnight. The
 * week is empty unless it is to be shown, but the period is filled in any case: hiding it is left
 * to the caller.
 */
export function clockTexts(
  now: Date,
  settings: { date: DateSettings; week: WeekSettings; time: TimeSettings },
): ClockTexts {
  const { date, week, time } = settings;
  // Codes are turned into numbers first, so 2 and '2' choose the same names. An unknown or missing
  // code falls back to 星期 names, and likewise the periods fall back to AM and PM.
  const names = WEEKDAYS[Number(week.weekType)] ?? WEEKDAYS[3]!;
  const periods = PERIODS[String(time.timePeriods__type)] ?? PERIODS.en!;
  return {
    date: dateText(now, date),
    week: week.isShowWeek ? names[now.getDay()]! : '',
    time: timeText(now, time),
    period: periods[now.getHours() < 12 ? 0 : 1]!,
  };
}
