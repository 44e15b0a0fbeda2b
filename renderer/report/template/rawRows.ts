import type { RawData, RawRows } from '../../contracts/reportTemplate';
import type { CellValue, ReportDataset } from '../../contracts/sheet';
import { isRecord, type PlainRecord } from '../../kernel/records';

const NO_ROWS: RawRows = [];

/** The rows of all datasets by name. A later dataset of the same name replaces an earlier one. */
export function buildRawData(datasets: readonly ReportDataset[] | undefined): RawData {
  const named = (Array.isArray(datasets) ? datasets : []).flatMap((dataset): [string, RawRows][] => {
    const name = dataset?.name || dataset?.oname;
    return name ? [[name, normalizeRawRows('response_data' in dataset ? dataset.response_data : dataset.data)]] : [];
  });
  return Object.fromEntries(named);
}

/** The rows of a dataset's answer. Those that came as lists beside their column names stay lists where they are marked so. */
export function normalizeRawRows(payload: unknown): RawRows {
  if (Array.isArray(payload)) return payload;
  if (!isRecord(payload)) return NO_ROWS;
  if (isColumnarRawRows(payload)) return payload;
  const { rows, columns } = readPayload(payload);
  const isColumnar = payload.columnar === true || payload.__lmUseColumnarRows === true;
  return isColumnar && columns.length > 0 ? { columnarRows: true, columns, data: rows } : toRecords(rows, columns);
}

/** The same, but always as records. */
export function normalizeRawRowsToObjects(payload: unknown): Record<string, CellValue>[] {
  const rows = normalizeRawRows(payload);
  return Array.isArray(rows) ? rows : toRecords(rows.data, rows.columns);
}

const isColumnarRawRows = (payload: PlainRecord): payload is PlainRecord & Extract<RawRows, { columnarRows: true }> =>
  payload.columnarRows === true && Array.isArray(payload.columns) && Array.isArray(payload.data);

function readPayload({ data, rows, results, columns }: PlainRecord) {
  const lists = [data, rows, results].find(Array.isArray) ?? [];
  const names = (Array.isArray(columns) ? columns : []).map(getColumnName);
  return { rows: lists as CellValue[][], columns: names.some(Boolean) ? names : [] };
}

/** Columns come by name, or as records of a data sheet. */
const getColumnName = (column: unknown): string =>
  isRecord(column) ? String(column.name ?? column.o_name ?? column.field ?? '') : String(column ?? '');

function toRecords(rows: readonly CellValue[][], columns: readonly string[]): Record<string, CellValue>[] {
  if (columns.length === 0) return rows as unknown as Record<string, CellValue>[];
  const named = [...columns.entries()].filter(([, name]) => name && name !== '__proto__');
  return rows.map((row) => {
    if (!Array.isArray(row)) return row;
    const record: Record<string, CellValue> = {};
    for (const [place, name] of named) record[name] = row[place];
    return record;
  });
}
