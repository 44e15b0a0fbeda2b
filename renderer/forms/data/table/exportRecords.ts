/** All records of a form as a workbook: numbers and days stay such, so that it can go on computing. */
import type { FormRecord, FormSchema } from '../../../contracts/form';
import type { Id } from '../../../contracts/widget';
import { readDate } from '../../../kernel/dates';
import { tidy } from '../../../kernel/numbers';
import { downloadBlob, sanitizeFileName } from '../../../platform/download';
import { sheetDate, streamWorkbook } from '../../../platform/workbook';
import { getFormDataAPI } from '../../../services/form';
import { displayValue } from '../../render/displayValue';
import type { DisplayNames } from '../../render/registry';
import { flatOptions, wayTo } from '../../render/schema/options';
import { cellValue, fieldOf, keyOfRecord, toDisplayRows } from '../model/displayRows';
import type { RecordField } from '../model/fields';
import { NO_FILTER } from '../model/filters';

/** As many as one request may bring: 200,000 records in pages of 100 would take a quarter of an hour. */
const MOST_AT_ONCE = 2000;
/** So many rows are written before the page has its turn. */
const ROWS_IN_A_ROW = 100;

export interface ExportRequest {
  formId: Id;
  schema: FormSchema;
  fields: readonly RecordField[];
  names: DisplayNames;
  fileName: string;
  /** Stops it; the call then fails with the signal's reason. */
  signal?: AbortSignal;
  onProgress(percent: number): void;
}

/** Each record once, also when others are added or deleted meanwhile and move it to another page. */
export async function readAll({
  formId,
  signal,
  onProgress,
}: Pick<ExportRequest, 'formId' | 'signal' | 'onProgress'>): Promise<FormRecord[]> {
  const records = new Map<string, FormRecord>();
  let known = 0;
  let pages = 1;
  let size = MOST_AT_ONCE;
  for (let page = 1; page <= pages; page++) {
    const options = { skipErrorMessage: true, signal };
    const { results, count = 0 } = await getFormDataAPI(formId, { p: page, count: size }, options);
    signal?.throwIfAborted();
    for (const record of results) records.set(keyOfRecord(record), record);
    // A server may give fewer at once than it was asked for. Its pages are shorter then.
    if (page === 1 && results.length > 0 && results.length < Math.min(size, count)) size = results.length;
    pages = Math.ceil(count / size);
    onProgress(pages ? Math.min(100, Math.floor((page * 100) / pages)) : 100);
    // What moved up stands on pages that were read before.
    if (count < known) page = Math.max(0, page - 1 - Math.ceil((known - count) / size));
    known = count;
  }
  return [...records.values()];
}

const hasOwnText = ({ options, field, widget }: RecordField) =>
  options.length > 0 || field.type === 'array' || /upload|picker/i.test(widget);

/** A number or a day where the field holds one, else what people read. */
export function exportedValue(field: RecordField, value: unknown, names: DisplayNames): string | number | Date | null {
  if (value === undefined || value === null || value === '') return null;
  if (field.dataType === 'number' && typeof value === 'number' && !hasOwnText(field)) return tidy(value);
  const read = field.dataType === 'date' && typeof value === 'string' ? readDate(value) : undefined;
  if (read?.precision === 'day' || read?.precision === 'time') return sheetDate(read.date);
  const { text } = displayValue(field.field, value, names);
  // Of two entries of a tree with one name the way tells which it is.
  const isOneOfTwo =
    typeof value !== 'object' && flatOptions(field.options).filter(({ label }) => label === text).length > 1;
  return (isOneOfTwo && wayTo(field.options, value)) || text;
}

/** A column's whole name: two groups may have a field of the same one. */
const titleOf = (field: RecordField, fields: readonly RecordField[]): string =>
  fields.filter(({ title }) => title === field.title).length > 1
    ? [...field.groups.map(({ title }) => title), field.title].join('.')
    : field.title;

export async function exportRecords(request: ExportRequest): Promise<void> {
  const { schema, fields, names, fileName, onProgress } = request;
  onProgress(0);
  const records = await readAll(request);
  const rules = { schema, fields, filter: NO_FILTER, groups: [], labelOf: () => '' };
  const file = await streamWorkbook(async (workbook) => {
    const sheet = workbook.addWorksheet('Sheet1');
    sheet.columns = fields.map(({ field, dataType }) => ({
      width: 18,
      ...(dataType === 'date' && {
        style: { numFmt: field.format === 'dateTime' ? 'yyyy-mm-dd hh:mm:ss' : 'yyyy-mm-dd' },
      }),
    }));
    sheet.addRow(fields.map((field) => titleOf(field, fields))).commit();
    for (let start = 0; start < records.length; start += ROWS_IN_A_ROW) {
      request.signal?.throwIfAborted();
      for (const row of toDisplayRows(records.slice(start, start + ROWS_IN_A_ROW), rules)) {
        if (row.group) continue;
        sheet.addRow(fields.map((field) => exportedValue(fieldOf(row, field), cellValue(row, field), names))).commit();
      }
      await new Promise((resolve) => setTimeout(resolve)); // the page stays at hand
    }
  });
  downloadBlob(file, `${sanitizeFileName(fileName)}.xlsx`);
}
