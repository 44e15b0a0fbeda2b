/** How loaded tables and forms are described to the model, and how the loaders read their parameters. */

import { cutText } from '../cutText';
import { formatJson, parseJson } from './exactJson';

type DataRecord = Record<string, unknown>;

export interface LoadedTable {
  table_id: string;
  name?: string;
  note?: string;
  total_rows?: number;
  columns?: Record<string, { name?: string; aliases?: string[]; data_type?: string; note?: string }>;
  records?: DataRecord[];
}

export interface LoadedForm {
  form_id: string;
  name?: string;
  note?: string;
  /**
   * The size of the whole source, which may be more than the rows in `records`. Without it the
   * loaded rows are counted instead.
   */
  total_rows?: number;
  returned_rows?: number;
  columns?: unknown[];
  records?: DataRecord[];
  schema_summary?: { fields?: { key: string; title?: string }[] };
}

const CELL_WIDTH = 30;
const PREVIEWED_ROWS = 3;
const LISTED_FIELDS = 30;

/**
 * The first record alone decides the columns and their order: a key that only later records have
 * isn't shown, and a key that they lack gives an empty cell.
 */
export function recordsToTextTable(records: DataRecord[], cellWidth = CELL_WIDTH): string {
  const [first] = records;
  if (!first) return '';
  const columns = Object.keys(first);
  const cell = (value: unknown) => {
    if (value === undefined || value === null) return '';
    // Nested values go through `formatJson` because they may hold a bigint, on which a plain
    // `JSON.stringify` throws.
    const text = typeof value === 'object' ? formatJson(value) : String(value);
    // A line break inside a value would look like the start of a new row. Cutting comes first, so
    // the expression runs over a short text only.
    return cutText(text, cellWidth).replace(/[\r\n]+/g, ' ');
  };
  const lines = records.map((record) => columns.map((column) => cell(record[column])).join('  '));
  return [columns.join('  '), ...lines].join('\n');
}

const preview = (records: DataRecord[]) => recordsToTextTable(records.slice(0, PREVIEWED_ROWS)) || '(无数据)';

export function formatTableBlock(table: LoadedTable, savedPath: string): string {
  const records = table.records ?? [];
  // An empty type or description is turned into undefined so that JSON leaves its key out. The
  // list of aliases stays even when it is empty.
  const columns = Object.entries(table.columns ?? {}).map(([key, column]) => [
    key,
    {
      数据类型: column.data_type || undefined,
      描述: column.note || undefined,
      别名: [column.name, ...(column.aliases ?? [])].filter(Boolean),
    },
  ]);
  return [
    `--- 数据表: ${table.table_id} ---`,
    `文件路径: ${savedPath}`,
    `数据表描述: ${table.note || table.name || ''}`,
    `数据形状: ${table.total_rows ?? records.length}行 x ${columns.length}列`,
    '前3行预览:',
    preview(records),
    '',
    `列信息: ${formatJson(Object.fromEntries(columns))}`,
  ].join('\n');
}

export function formatFormBlock(form: LoadedForm, savedPath: string): string {
  const records = form.records ?? [];
  // The two counts fall back in turn: `returned_rows`, else the records at hand, and the total
  // falls back to that result. With 5 returned of 20 the line shows 5 and 20; with neither given
  // it shows the number of records twice.
  const loaded = form.returned_rows ?? records.length;
  const fields = (form.schema_summary?.fields ?? []).slice(0, LISTED_FIELDS);
  return [
    `--- 表单: ${form.form_id} ---`,
    `文件路径: ${savedPath}`,
    `表单描述: ${form.note || form.name || ''}`,
    `数据形状: ${loaded}行(共${form.total_rows ?? loaded}行) x ${form.columns?.length ?? 0}列`,
    '前3行预览:',
    preview(records),
    '',
    `字段: ${fields.map(({ key, title }) => `${key}(${title ?? ''})`).join(', ') || '(无)'}`,
  ].join('\n');
}

export interface TableParameters {
  table_ids: string[];
  limit?: number;
  offset?: number;
}

export interface FormParameters {
  form_ids?: string[];
  limit?: number;
}

/**
 * Agents name the ids in different ways; the first of the three names that is neither null nor
 * undefined wins. Without readable ids the list is empty, which the table tool refuses.
 */
export function normalizeTableParams(input: DataRecord): TableParameters {
  return {
    table_ids: readIds(input.table_ids ?? input.table_id ?? input.ids) ?? [],
    limit: readNumber(input.limit),
    offset: readNumber(input.offset),
  };
}

/**
 * Unlike for tables, missing ids stay undefined here: the form tool promises all usable forms in
 * that case.
 */
export function normalizeFormParams(input: DataRecord): FormParameters {
  return { form_ids: readIds(input.form_ids ?? input.form_id ?? input.ids), limit: readNumber(input.limit) };
}

/**
 * Accepts a list, a single id, or either of them as JSON text: '["1", 2, " "]' is parsed to a
 * list, trimmed, and gives "1" and "2". Anything else, such as an object, gives undefined.
 */
function readIds(value: unknown): string[] | undefined {
  let ids = value;
  if (typeof value === 'string') {
    try {
      const parsed = parseJson(value);
      // A long number would lose its last digits, and "1e5" is no table 100000: the text itself is the id.
      ids = typeof parsed === 'number' || typeof parsed === 'bigint' ? value : parsed;
    } catch {
      ids = value;
    }
  }
  if (typeof ids === 'string' || typeof ids === 'number') ids = [ids];
  if (!Array.isArray(ids)) return undefined;
  return ids.map((id) => String(id ?? '').trim()).filter(Boolean);
}

function readNumber(value: unknown): number | undefined {
  // `Number` would turn null and an empty text into 0, and so a missing limit into a limit of no
  // rows. A 0 that was really given is kept.
  const number = value === undefined || value === null || value === '' ? Number.NaN : Number(value);
  return Number.isFinite(number) ? number : undefined;
}
