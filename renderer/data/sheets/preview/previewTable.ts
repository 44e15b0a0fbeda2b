/** A preview's answer as a table: its columns, and its rows in the order and on the page that the reader wants. */
import type { DatasheetColumn, PreviewAnswer } from '../../../contracts/data';
import { FieldType, type Json } from '../../../contracts/widget';
import { readColumnDate } from '../../../kernel/dates';
import { askedAmount, tidyText } from '../../../kernel/numbers';
import { isAbsent } from '../../../kernel/records';
import type { SortOrder } from '../../../shell/ui/table/gridColumns';

export interface PreviewColumn {
  key: string;
  title: string;
  data_type?: number;
}

type AnswerColumn = string | (Partial<DatasheetColumn> & { field?: string; label?: string });
/** Sources of outside applications may also hold rows without anything. */
export type PreviewRow = unknown[] | Json | null;

const numbered = (position: number) => `列${position + 1}`;

function columnOf(column: AnswerColumn | null, position: number): PreviewColumn {
  if (typeof column === 'string') {
    return { key: column || String(position), title: column || numbered(position) };
  }
  const { field, o_name, name, label, data_type } = column ?? {};
  const key = field || o_name || name || String(position);
  return { key, title: name || field || label || numbered(position), data_type };
}

const sheetColumn = ({ o_name, name, data_type }: DatasheetColumn, position: number): PreviewColumn => ({
  key: o_name || name || String(position),
  title: name || o_name || numbered(position),
  data_type,
});

export const validColumns = (columns: readonly DatasheetColumn[]): PreviewColumn[] =>
  columns.filter(({ valid }) => valid !== false).map(sheetColumn);

/** The answer's columns, else the sheet's. What the answer doesn't say of a column's type, the sheet does. */
export function columnsOf({ columns }: PreviewAnswer, sheetColumns: readonly DatasheetColumn[]): PreviewColumn[] {
  if (!columns?.length) return sheetColumns.map(sheetColumn);
  const types = new Map(
    sheetColumns.flatMap(({ o_name, name, data_type }) => [
      [name, data_type],
      [o_name, data_type],
    ]),
  );
  return columns.map((column, position) => {
    const shown = columnOf(column as AnswerColumn, position);
    return { ...shown, data_type: shown.data_type ?? types.get(shown.key) };
  });
}

/** The value of a row in a column; rows are lists in column order, or records. */
export const cellOf = (row: PreviewRow, { key }: PreviewColumn, position: number): unknown =>
  Array.isArray(row) ? row[position] : row?.[key];

export interface Sorting {
  position: number;
  order: SortOrder;
}

const collator = new Intl.Collator('zh-CN', { numeric: true });

/** Databases send decimals as texts, and people write days and amounts in any way. */
function sizeOf(value: unknown, { data_type }: PreviewColumn): number {
  if (data_type === FieldType.date) return readColumnDate(value)?.date.getTime() ?? Number.NaN;
  return (typeof value === 'number' || data_type === FieldType.number ? askedAmount(value) : undefined) ?? Number.NaN;
}

/** A sorted copy. Numbers go by size, all else as texts in which numbers count as such; empty cells stay last. */
export function sortRows(
  rows: readonly PreviewRow[],
  columns: readonly PreviewColumn[],
  sorting?: Sorting,
): PreviewRow[] {
  const column = sorting?.order && columns[sorting.position];
  if (!column) return [...rows];
  const filled: { row: PreviewRow; value: unknown; rank: number }[] = [];
  const empty: PreviewRow[] = [];
  for (const row of rows) {
    const value = cellOf(row, column, sorting.position);
    if (isAbsent(value) || (value === '' && column.data_type === FieldType.number)) empty.push(row);
    else filled.push({ row, value, rank: sizeOf(value, column) });
  }
  if (filled.some(({ rank }) => Number.isNaN(rank))) {
    // Each text is compared once, however many rows have it.
    const texts = [...new Set(filled.map(({ value }) => String(value)))].sort(collator.compare);
    const ranks = new Map(texts.map((text, place) => [text, place]));
    for (const entry of filled) entry.rank = ranks.get(String(entry.value)) ?? 0;
  }
  const sign = sorting.order === 'descend' ? -1 : 1;
  filled.sort((one, other) => sign * (one.rank - other.rank));
  return [...filled.map(({ row }) => row), ...empty];
}

/** The rows of a page; one past the last gives the last. */
export function pageOf(
  rows: readonly PreviewRow[],
  { current, pageSize, total }: { current: number; pageSize: number; total: number },
) {
  const last = Math.max(1, Math.ceil(total / pageSize));
  const page = Math.min(current, last);
  return { page, rows: rows.slice((page - 1) * pageSize, page * pageSize) };
}

const two = (value: number) => String(value).padStart(2, '0');

/** Milliseconds as a date in UTC. A year or a day written with digits alone is a text as any other. */
export function formatDateValue(value: unknown): string {
  if (value === null || value === undefined) return '';
  const isTime = typeof value === 'number' || /^\d{12,13}$/.test(String(value));
  const date = new Date(isTime ? Number(value) : Number.NaN);
  if (Number.isNaN(date.getTime())) return String(value);
  const day = [date.getUTCFullYear(), two(date.getUTCMonth() + 1), two(date.getUTCDate())].join('-');
  return `${day} ${[date.getUTCHours(), date.getUTCMinutes(), date.getUTCSeconds()].map(two).join(':')}`;
}

/** What a cell shows. */
export function cellText(value: unknown, { data_type }: PreviewColumn): string {
  if (data_type === FieldType.date) return formatDateValue(value);
  if (value === null || value === undefined) return '';
  return typeof value === 'object' ? JSON.stringify(value) : tidyText(value);
}
