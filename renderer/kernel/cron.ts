/** Cron expressions of five fields: minute, hour, day of the month, month, weekday. */
import { Cron } from 'croner';

/** What the editor offers; all else is written as an expression. */
export type CronMode = 'daily' | 'weekly' | 'monthly' | 'yearly';

export interface CronState {
  mode: CronMode;
  time: { hour: number; minute: number };
  /** 1 is Monday, 7 Sunday. */
  weekdays: number[];
  /** Days of the month; "L" is the last one. */
  days: (number | string)[];
  months: number[];
}

export const newCronState = (): CronState => ({
  mode: 'daily',
  time: { hour: 8, minute: 0 },
  weekdays: [1],
  days: [1],
  months: [1],
});

/** Empty when the state names no day. */
export function stateToCron(given: Partial<CronState> = {}): string {
  const state = { ...newCronState(), ...given };
  const days = daysText(state);
  return days && `${finite(state.time.minute)} ${finite(state.time.hour)} ${days}`;
}

const finite = (value: number) => (Number.isFinite(value) ? value : 0);

function daysText({ mode, weekdays, days, months }: CronState): string {
  if (mode === 'daily') return '* * *';
  if (mode === 'weekly') {
    const list = numberList(weekdays.map((day) => (day === 7 ? 0 : day)));
    return list && `* * ${list}`;
  }
  if (mode !== 'monthly' && mode !== 'yearly') return '';
  const numbers = numberList(days, 1, 31);
  const hasLast = days.some((day) => String(day).toUpperCase() === 'L');
  const dayList = [numbers, hasLast && 'L'].filter(Boolean).join();
  if (mode === 'monthly') return dayList && `${dayList} * *`;
  const monthList = numberList(months, 1, 12);
  return dayList && monthList && `${dayList} ${monthList} *`;
}

function numberList(values: readonly unknown[], least = Number.MIN_SAFE_INTEGER, most = Number.MAX_SAFE_INTEGER) {
  const numbers = values.filter((value): value is number => Number.isFinite(value));
  const wanted = new Set(numbers.filter((value) => value >= least && value <= most));
  return [...wanted].sort((one, other) => one - other).join();
}

/** The five fields, or null for what is no such expression. */
export function parseCronParts(text: unknown): string[] | null {
  if (typeof text !== 'string') return null;
  const parts = text.trim().split(/\s+/);
  if (parts.length !== 5) return null;
  return /[L#W]/.test(text) || nextRun(text) !== undefined ? parts : null;
}

/** When an expression comes true next; null when it never does, undefined when it can't be read. */
export function nextRun(text: string, after = new Date()): Date | null | undefined {
  try {
    // "5/15" begins at 5 and goes on to the end, as servers read it.
    return new Cron(text.trim(), { sloppyRanges: true }).nextRun(after);
  } catch {
    return undefined;
  }
}

/** Whether something would ever run by this expression. */
export const comesTrue = (text: string): boolean => parseCronParts(text) !== null && Boolean(nextRun(text));

/** The numbers of a field, ranges written out; null where it means every value, or has none that can be read. */
export function parseList(field: string | undefined): number[] | null {
  if (!field || field === '*' || field === '?') return null;
  const numbers = field.split(',').flatMap((item) => {
    const text = item.trim();
    const [from = Number.NaN, to = from] = text.split('-').map((end) => (end.trim() ? Number(end) : Number.NaN));
    if (!Number.isFinite(from) || !Number.isFinite(to)) return [];
    const least = Math.min(from, to);
    return Array.from({ length: Math.abs(to - from) + 1 }, (_, step) => least + step);
  });
  return numbers.length ? numbers : null;
}

/** The first time of day that the fields name. */
export function parseFirstTime(minutes?: string, hours?: string): CronState['time'] | null {
  const minute = firstNumber(minutes);
  const hour = firstNumber(hours);
  const isTime = minute >= 0 && minute <= 59 && hour >= 0 && hour <= 23;
  return isTime ? { hour, minute } : null;
}

/** NaN where the field names none. */
function firstNumber(field = ''): number {
  const [first = ''] = field.split(',', 1);
  const [start = ''] = first.split('/', 1);
  return parseList(start.trim())?.[0] ?? Number.NaN;
}

const NUMBERS = /^\d+(-\d+)?(,\d+(-\d+)?)*$/;
const EVERY = /^[*?]$/;

/** An expression as the editor's choices; nothing for one that they can't say. */
export function readCron(text: string): CronState | undefined {
  if (nextRun(text) === undefined) return undefined; // such as a range that is too long to be written out
  const [minute = '', hour = '', day = '', month = '', weekday = ''] = parseCronParts(text) ?? [];
  const time = /^\d+$/.test(minute) && /^\d+$/.test(hour) && parseFirstTime(minute, hour);
  if (!time) return undefined;
  const state = { ...newCronState(), time };
  const days = day.split(',');
  const isDayList = days.every((item) => item === 'L' || NUMBERS.test(item));
  if (EVERY.test(day) && EVERY.test(month)) {
    if (EVERY.test(weekday)) return state;
    if (!NUMBERS.test(weekday)) return undefined;
    return { ...state, mode: 'weekly', weekdays: (parseList(weekday) ?? []).map((number) => number || 7) };
  }
  if (!isDayList || !EVERY.test(weekday)) return undefined;
  const chosen = [...(parseList(day) ?? []), ...(days.includes('L') ? ['L'] : [])];
  if (EVERY.test(month)) return { ...state, mode: 'monthly', days: chosen };
  return NUMBERS.test(month) ? { ...state, mode: 'yearly', days: chosen, months: parseList(month) ?? [] } : undefined;
}
