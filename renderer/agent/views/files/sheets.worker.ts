/** Reads a spreadsheet file beside the page, which a large or a broken file would hold up. */

import { answerWith } from '../../../platform/fileWorker';
import { isWorkbook, openWorkbook, tableText } from '../../../platform/sheetRows';
import { trimWorkbook } from '../../../platform/trimWorkbook';
import { _loadStyledWorkbookReader, loadPlainWorkbookReader } from '../../../platform/workbookReader';
import type { SheetTable } from './readSheets';
import { _worksheetToHtml, plainWorksheetToHtml } from './sheetHtml';

/** More cells than a page can lay out in a moment are left out. */
const MOST_CELLS = 60_000;
const LEAST_ROWS = 100;
const MOST_COLUMNS = MOST_CELLS / LEAST_ROWS;

const rowLimit = (columns: number) => Math.max(LEAST_ROWS, Math.floor(MOST_CELLS / Math.max(1, columns)));
const hidden = (rows: number, columns: number) => ({
  hiddenRows: Math.max(0, rows),
  hiddenColumns: Math.max(0, columns - MOST_COLUMNS),
});
const isZip = (bytes: Uint8Array) => bytes[0] === 0x50 && bytes[1] === 0x4b;

async function readStyled(bytes: Uint8Array<ArrayBuffer>): Promise<SheetTable[]> {
  const [{ Workbook }, { SSF }] = await Promise.all([_loadStyledWorkbookReader(), loadPlainWorkbookReader()]);
  const workbook = new Workbook();
  await workbook.xlsx.load(trimWorkbook(bytes, MOST_CELLS, LEAST_ROWS).buffer);
  const { date1904 } = workbook.properties;
  const format = (code: string, value: number) => SSF.format(code, value, { date1904 });
  return workbook.worksheets
    .filter((sheet) => sheet.state === 'visible')
    .map((sheet) => {
      const { name, rowCount, columnCount } = sheet;
      const limit = rowLimit(columnCount);
      const html = _worksheetToHtml(sheet, format, limit, MOST_COLUMNS);
      return { name, html, ...hidden(rowCount - limit, columnCount) };
    });
}

async function readPlain(bytes: Uint8Array): Promise<SheetTable[]> {
  const { read, utils } = await loadPlainWorkbookReader();
  const rowsOf = (sheet: Parameters<typeof utils.sheet_to_json>[0]) =>
    utils.sheet_to_json<string[]>(sheet, { header: 1, raw: false, defval: '', blankrows: true });
  const isBinary = isWorkbook(bytes);
  const text = isBinary ? '' : tableText(bytes);
  const readText = (sheetRows?: number) => read(text, { type: 'string', raw: true, sheetRows });
  // Reading all lines of a long text takes many seconds: the first ones tell for how many there is room.
  const lines = text.startsWith('<') ? 0 : countLines(text);
  let workbook = isBinary ? openWorkbook(bytes, { read }, { sheetStubs: false }) : readText(lines && LEAST_ROWS);
  if (lines > LEAST_ROWS) workbook = readText(rowLimit(columnsOf(Object.values(workbook.Sheets).flatMap(rowsOf))));
  return workbook.SheetNames.map((name) => {
    const sheet = workbook.Sheets[name] ?? {};
    const rows = rowsOf(sheet);
    const columnCount = columnsOf(rows);
    const limit = rowLimit(columnCount);
    const shown = rows.slice(0, limit).map((row) => row.slice(0, MOST_COLUMNS));
    const html = plainWorksheetToHtml({ rows: shown, merges: sheet['!merges'] ?? [] });
    return { name, html, ...hidden(Math.max(rows.length, lines) - limit, columnCount) };
  });
}

const columnsOf = (rows: string[][]) => rows.reduce((longest, row) => Math.max(longest, row.length), 1);

/** A value in quotation marks may hold several lines; within a value the mark is an ordinary character. */
const countLines = (text: string) =>
  text
    .replace(/(?<=^|[",;|\t\r\n])"[^"]*"/g, '')
    .trimEnd()
    .split(/\r\n?|\n/).length;

answerWith((bytes) => (isZip(bytes) ? readStyled(bytes) : readPlain(bytes)));
