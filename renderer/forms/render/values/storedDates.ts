/** How date and time widgets store their values: always as text, in the format text of the field's `format`. */
import dayjs, { type Dayjs } from 'dayjs';
import customParseFormat from 'dayjs/plugin/customParseFormat';

dayjs.extend(customParseFormat);

const PATTERNS: Readonly<Record<string, string>> = {
  date: 'YYYY-MM-DD',
  dateTime: 'YYYY-MM-DD HH:mm:ss',
  time: 'HH:mm:ss',
  month: 'YYYY-MM',
  year: 'YYYY',
};

/** Any other format is a pattern of its own. Weeks and quarters have none: `writeStoredDate` writes them. */
export const storedPattern = (format: unknown = 'date'): string =>
  typeof format === 'string' && format ? (PATTERNS[format] ?? format) : PATTERNS.date!;

const monday = (date: Dayjs): Dayjs => date.startOf('day').subtract((date.day() + 6) % 7, 'day');

/** The Monday of the week that holds 4 January: the first of its year, in every language of the client. */
const firstWeek = (year: number): Dayjs => monday(dayjs(new Date(year, 0, 4)));

export function writeStoredDate(date: Dayjs, format?: unknown): string {
  if (format === 'quarter') return `${date.year()}-${Math.floor(date.month() / 3) + 1}`;
  if (format !== 'week') return date.format(storedPattern(format));
  // 30 December 2024 lies in the first week of 2025.
  const year = monday(date).add(3, 'day').year();
  return `${year}-${Math.round(monday(date).diff(firstWeek(year), 'day', true) / 7) + 1}`;
}

/** Nothing for what is no date of this format. */
export function readStoredDate(value: unknown, format?: unknown): Dayjs | undefined {
  if (typeof value !== 'string' || value === '') return undefined;
  const [, year, count] = /^(\d{4})-(\d{1,2})$/.exec(value) ?? [];
  if (format === 'week') return year && count ? firstWeek(Number(year)).add(Number(count) - 1, 'week') : undefined;
  if (format === 'quarter')
    return year && count ? dayjs(new Date(Number(year), (Number(count) - 1) * 3, 1)) : undefined;
  const exact = dayjs(value, storedPattern(format), true);
  if (exact.isValid()) return exact;
  const loose = dayjs(value);
  return format !== 'time' && loose.isValid() ? loose : undefined;
}
