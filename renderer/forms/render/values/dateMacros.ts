import dayjs, { type Dayjs } from 'dayjs';
import { writeStoredDate } from './storedDates';

const MACROS: Readonly<Record<string, (now: Dayjs) => Dayjs>> = {
  $today: (now) => now,
  $yesterday: (now) => now.subtract(1, 'day').startOf('day'),
  $weekAgo: (now) => now.subtract(7, 'day').startOf('day'),
  $monthStart: (now) => now.startOf('month'),
  $monthEnd: (now) => now.endOf('month').startOf('day'),
  // 31 March less a month is 3 March, as a calendar without a 31 February counts on.
  $monthAgo: (now) => dayjs(new Date(now.year(), now.month() - 1, now.date())),
  $yearStart: (now) => now.startOf('year'),
};

/** The date that a text such as "$monthStart" stands for, as a field of this format stores it. */
export function resolveDateMacro(text: string, format?: unknown, now = new Date()): string | undefined {
  const resolve = Object.hasOwn(MACROS, text) ? MACROS[text] : undefined;
  return resolve && writeStoredDate(resolve(dayjs(now)), format);
}
