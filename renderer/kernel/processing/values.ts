/** Rows and values of a sheet that is processed. */
import type { DatasheetColumn } from '../../contracts/data';
import { FieldType } from '../../contracts/widget';
import { plainDate, readDate } from '../dates';
import { askedAmount, isLongWhole } from '../numbers';
import { isRecord, recordOf } from '../records';
import type { Row } from './records';

type WrittenField = Partial<DatasheetColumn> & { field?: string; label?: string };

/** The key under which rows hold a field's values. */
export function fieldKey(field: unknown, position: number): string {
  if (!isRecord(field)) return String(field ?? position);
  const { o_name, field: key, name, label } = field as WrittenField;
  return o_name || key || name || label || String(position);
}

/** Columns of any answer as fields; one that is a name alone holds texts. */
export const normalizeFields = (columns: readonly unknown[] = []): DatasheetColumn[] =>
  columns.map((column, position) => {
    const o_name = fieldKey(column, position);
    const known = isRecord(column) ? (column as unknown as DatasheetColumn) : undefined;
    return { data_type: FieldType.text, valid: true, ...known, o_name, name: known?.name || o_name };
  });

/** The rows of an answer as records, however it holds them. */
export function normalizeRows(payload: unknown, fields: readonly DatasheetColumn[] = []): Row[] {
  const { data, rows, columns } = recordOf(payload);
  const list = [payload, data, rows].find(Array.isArray) ?? [];
  const keys = (Array.isArray(columns) && columns.length ? columns : fields).map(fieldKey);
  return list.map((row: unknown) =>
    Array.isArray(row) ? Object.fromEntries(keys.map((key, place) => [key, row[place]])) : { ...(row as Row) },
  );
}

const WRITTEN_DAY = /^(?:19|20)\d{2}(?:0[1-9]|1[0-2])[0-3]\d$/;

/** A text without a zone is UTC, as previews show it. */
function readTime(value: unknown): number | undefined {
  // 20240305 is a day, and no moment of 1970.
  if (typeof value === 'number' && WRITTEN_DAY.test(String(value))) return readTime(String(value));
  if (typeof value !== 'string') return readDate(value)?.date.getTime();
  const text = value.trim();
  for (const rest of ['Z', ' 00:00Z', '-01 00:00Z', '-01-01 00:00Z', '']) {
    const found = readDate(text + rest);
    if (found) return found.date.getTime();
  }
  const plain = plainDate(text);
  return plain && plain !== text ? readTime(plain) : undefined;
}

function readNumber(value: unknown): number | undefined {
  if (typeof value === 'string') return isLongWhole(value.trim()) ? undefined : askedAmount(value);
  const number = value instanceof Date ? value.getTime() : Number(value);
  return Number.isFinite(number) ? number : undefined;
}

export type Converted = { value: unknown } | { message: string };

/** A value as another type: 1 date, 2 number, 3 text, 4 whole number. What is empty stays so, blanks count as empty. */
export function convertValue(value: unknown, dataType: unknown): Converted {
  if (value === null || value === undefined || value === '') return { value };
  const type = Number(dataType);
  if (type === 3) return { value: value instanceof Date ? value.toISOString() : String(value) };
  if (![1, 2, 4].includes(type)) return { value };
  if (typeof value === 'string' && !value.trim()) return { value: '' };
  if (type === 1) {
    const time = readTime(value);
    return time === undefined ? { message: '无法转换为日期' } : { value: time };
  }
  const number = readNumber(value);
  if (number === undefined) return { message: type === 2 ? '无法转换为数字' : '无法转换为整数' };
  return { value: type === 2 ? number : Math.trunc(number) };
}

/** The texts that a field holds, each once, as choices. */
export function getUniqueFieldValues(rows: readonly Row[], key?: string): { value: string; label: string }[] {
  if (!key) return [];
  const texts = new Set(rows.map((row) => String(row[key] ?? '')));
  texts.delete('');
  return [...texts].map((text) => ({ value: text, label: text }));
}
