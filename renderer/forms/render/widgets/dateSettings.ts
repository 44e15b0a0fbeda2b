import type { DatePickerProps } from 'antd';
import type { Dayjs } from 'dayjs';
import 'dayjs/locale/en-gb';
import { isEmptyValue, plainDisplay } from '../displayValue';
import type { DisplayNames, DisplayValue, FormField } from '../registry';
import { storedPattern, writeStoredDate } from '../values/storedDates';
import { fixedText } from './fixedTexts';

const PICKERS = ['week', 'month', 'quarter', 'year'] as const;
const KINDS = ['date', 'dateTime', 'time', ...PICKERS];

/** Stored weeks begin on Monday in every language, and so do those that an English picker offers. */
const MONDAYS = { lang: { locale: 'en_GB' } } as DatePickerProps['locale'];

/** How the library's date pickers show a `format`; a pattern of the author's own is shown as it is written. */
export function pickerSettings(format = 'date', locale: DisplayNames['locale'] = 'zh-CN') {
  const picker = PICKERS.find((kind) => kind === format);
  const isOwn = !KINDS.includes(format);
  return {
    ...(picker && { picker }),
    ...(format === 'week' && locale === 'en-US' && { locale: MONDAYS }),
    ...(isOwn && { format }),
    showTime: format === 'dateTime' || (isOwn && /[Hhms]/.test(format)),
  };
}

/** English dates have the month or the day first: the empty field shows how they are written here. */
export const hintOf = (format: unknown, locale: DisplayNames['locale']): string | undefined =>
  locale === 'en-US' && format !== 'week' && format !== 'quarter'
    ? storedPattern(format).replace(':ss', '')
    : undefined;

export const writeDates = (dates: readonly (Dayjs | null)[] | null, format: string | undefined): string[] | null =>
  dates?.[0] && dates[1] ? [writeStoredDate(dates[0], format), writeStoredDate(dates[1], format)] : null;

/** One placeholder stands in both ends. */
export const twice = (placeholder: unknown): { placeholder?: [string, string] } =>
  typeof placeholder === 'string' && placeholder ? { placeholder: [placeholder, placeholder] } : {};

/** Weeks and quarters are stored as "2025-1"; everything else reads as it is stored. */
export function dateText(value: unknown, format: unknown, locale: DisplayNames['locale']): string {
  const [, year = '', count = ''] = /^(\d{4})-(\d{1,2})$/.exec(String(value)) ?? [];
  if (!year || (format !== 'week' && format !== 'quarter')) return String(value);
  return fixedText(format === 'week' ? 'week_of_year' : 'quarter_of_year', locale)
    .replace('{year}', year)
    .replace('{count}', count);
}

export function displayRange(value: unknown, { format }: FormField, { locale }: DisplayNames): DisplayValue {
  if (!Array.isArray(value) || value.length !== 2 || value.some(isEmptyValue))
    return plainDisplay(JSON.stringify(value));
  return plainDisplay(value.map((end) => dateText(end, format, locale)).join(' ~ '));
}
