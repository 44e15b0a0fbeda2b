import { formatDate, readDate, startOf } from '../../kernel/dates';

export { formatDate };

export const twoDigits = (value: number): string => String(value).padStart(2, '0');

export type DateValue = Date | string | number | null | undefined;

/** The day of a date or of a text, which may be written in the picker's own format. Null when it names none. */
export function parseDay(value: DateValue, format: string): Date | null {
  const date = readDate(value)?.date ?? (typeof value === 'string' ? readByFormat(value, format) : undefined);
  return date ? startOf(date, 'day') : null;
}

/** Reads a text such as "2024年05月" by its format "YYYY年MM月". */
function readByFormat(text: string, format: string): Date | undefined {
  const tokens: string[] = [];
  const pattern = format.replace(/[.*+?^${}()|[\]\\]/g, '\\$&').replace(/YYYY|MM|DD/g, (token) => {
    tokens.push(token);
    return `(\\d{${token.length}})`;
  });
  const numbers = new RegExp(`^${pattern}$`).exec(text.trim())?.slice(1);
  if (!numbers || !tokens.includes('YYYY')) return undefined;
  const read = (token: string) => numbers[tokens.indexOf(token)] ?? '01';
  return readDate(`${read('YYYY')}-${read('MM')}-${read('DD')}`)?.date;
}
