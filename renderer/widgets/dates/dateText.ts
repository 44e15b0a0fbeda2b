import { formatDate, plainDate, readDate, startOf } from '../../kernel/dates';

export { formatDate };

export const twoDigits = (value: number): string => String(value).padStart(2, '0');

export type DateValue = Date | string | number | null | undefined;

/** Whether a format names a time of day too. */
export const hasTime = (format: string): boolean => format.includes('HH');

/** The date of a value, which may be a text in the picker's own format, as exactly as the format has it. Else null. */
export function parseDate(value: DateValue, format: string): Date | null {
  const written = typeof value === 'string' ? plainDate(value) : value;
  const date = readDate(written)?.date ?? (typeof value === 'string' ? readByFormat(value, format) : undefined);
  if (!date) return null;
  if (!hasTime(format)) return startOf(date, 'day');
  const exact = new Date(date);
  exact.setHours(
    date.getHours(),
    format.includes('mm') ? date.getMinutes() : 0,
    format.includes('ss') ? date.getSeconds() : 0,
    0,
  );
  return exact;
}

/** Reads a text such as "2024年05月" by its format "YYYY年MM月". */
function readByFormat(text: string, format: string): Date | undefined {
  const tokens: string[] = [];
  const pattern = format.replace(/[.*+?^${}()|[\]\\]/g, '\\$&').replace(/YYYY|yyyy|MM|DD|dd|HH|mm|ss/g, (token) => {
    tokens.push(token === 'yyyy' || token === 'dd' ? token.toUpperCase() : token);
    return `(\\d{${token.length}})`;
  });
  const numbers = new RegExp(`^${pattern}$`).exec(text.trim())?.slice(1);
  if (!numbers || !tokens.includes('YYYY')) return undefined;
  const read = (token: string, missing: string) => numbers[tokens.indexOf(token)] ?? missing;
  const day = `${read('YYYY', '')}-${read('MM', '01')}-${read('DD', '01')}`;
  return readDate(`${day} ${read('HH', '00')}:${read('mm', '00')}:${read('ss', '00')}`)?.date;
}
