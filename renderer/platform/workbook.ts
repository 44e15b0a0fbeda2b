/** Workbook files that pages and engines write, and tables that they read from one. */
import { tidy } from '../kernel/numbers';
import { fitText } from '../kernel/workbookLimits';
import { downloadBlob } from './download';
import { runFileWorker } from './fileWorker';
import type { SheetRows } from './sheetRows';
import { _loadStyledWorkbookReader } from './workbookReader';

type Workbook = InstanceType<Awaited<ReturnType<typeof _loadStyledWorkbookReader>>['Workbook']>;

const XLSX_TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';
const READ_LIMIT_MS = 30_000;

/** An empty one. The library loads with the first. */
export async function newWorkbook(): Promise<Workbook> {
  const { Workbook } = await _loadStyledWorkbookReader();
  return new Workbook();
}

export type StreamedWorkbook = InstanceType<Awaited<ReturnType<typeof _loadStyledWorkbookReader>>['WorkbookWriter']>;

/** A workbook that is written row by row: rows that are committed take no more memory, and the page answers meanwhile. */
export async function streamWorkbook(write: (workbook: StreamedWorkbook) => Promise<void>): Promise<Blob> {
  const { WorkbookWriter } = await _loadStyledWorkbookReader();
  const parts: BlobPart[] = [];
  const stream = new WritableStream<Uint8Array<ArrayBuffer>>({ write: (part) => void parts.push(part.slice()) });
  const workbook = new WorkbookWriter({ stream, useStyles: true, useSharedStrings: true });
  const texts = workbook.sharedStrings;
  const add = texts.add.bind(texts);
  texts.add = (text) => add(fitText(text));
  await write(workbook);
  await workbook.commit();
  return new Blob(parts, { type: XLSX_TYPE });
}

export async function workbookFile(workbook: Workbook): Promise<Blob> {
  workbook.eachSheet((sheet) => {
    sheet.eachRow((row) => {
      row.eachCell((cell) => {
        const value = fitText(cell.value);
        if (value !== cell.value) cell.value = value;
      });
    });
  });
  return new Blob([(await workbook.xlsx.writeBuffer()) as BlobPart], { type: XLSX_TYPE });
}

/** Workbooks know no time zones: what a clock here shows, a cell shows everywhere. */
export function sheetDate(date: Date): Date {
  const shown = new Date(0);
  shown.setUTCFullYear(date.getFullYear(), date.getMonth(), date.getDate());
  shown.setUTCHours(date.getHours(), date.getMinutes(), date.getSeconds(), date.getMilliseconds());
  return shown;
}

interface TableColumn {
  title?: unknown;
  dataIndex?: unknown;
}

type TableRow = Record<string, unknown>;

/** What a cell takes as it is; a text that begins with "=" stays a text. */
function cellValue(value: unknown): string | number | boolean | Date | null {
  if (value === undefined || value === null) return null;
  if (value instanceof Date) return sheetDate(value);
  if (typeof value === 'number') return tidy(value);
  if (typeof value === 'boolean') return value;
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
}

/** Saves the rows of a table as a workbook. @public */
export async function getExeclForAntd({
  columns = [],
  dataSource = [],
  fileName = '新建文件',
}: {
  columns?: readonly TableColumn[];
  dataSource?: readonly TableRow[];
  fileName?: string;
}): Promise<void> {
  const workbook = await newWorkbook();
  const sheet = workbook.addWorksheet('Sheet1');
  if (columns.length) sheet.addRow(columns.map(({ title }) => cellValue(title)));
  for (const row of dataSource) sheet.addRow(columns.map(({ dataIndex }) => cellValue(row[String(dataIndex)])));
  downloadBlob(await workbookFile(workbook), `${fileName}.xlsx`);
}

/** What the worker reads of a file. */
export interface PlainTable {
  header: string[];
  rows: unknown[][];
}

/**
 * The first worksheet of a workbook: its first row names the columns, each later one is a record by these names. Days
 * come as texts. Fails for a file that is no workbook, or that takes too long.
 */
export async function getAntdTableForExcel(file: Blob) {
  const worker = new Worker(new URL('./table.worker.ts', import.meta.url), { type: 'module' });
  const { header, rows } = await runFileWorker<PlainTable>(worker, file, new AbortController().signal, READ_LIMIT_MS);
  const names = header.map((title, place) => ({ title, place })).filter(({ title }) => title !== '');
  return {
    columns: names.map(({ title }) => ({ title, dataIndex: title, key: title })),
    dataSource: rows.map((row) => {
      const record: TableRow = Object.create(null); // a column may be named "__proto__"
      for (const { title, place } of names) if (row[place] !== undefined) record[title] = row[place];
      return record;
    }),
  };
}

export interface WorksheetStart {
  name: string;
  /** The texts of the first rows. */
  rows: string[][];
}

/** The worksheets of a workbook, each with its first rows. Fails for a file that is no workbook. */
export function readWorksheets(file: Blob, signal: AbortSignal): Promise<WorksheetStart[]> {
  const worker = new Worker(new URL('./worksheets.worker.ts', import.meta.url), { type: 'module' });
  return runFileWorker<WorksheetStart[]>(worker, file, signal, READ_LIMIT_MS);
}

/** A worksheet without blank rows and columns. Days are texts. */
export interface RawSheet extends SheetRows {
  name: string;
}

/** All rows of a workbook, or of a text file with commas. Fails for what is neither. */
export async function readRawSheets(file: Blob, signal: AbortSignal): Promise<RawSheet[]> {
  const worker = new Worker(new URL('./rawSheets.worker.ts', import.meta.url), { type: 'module' });
  const sheets = new Map<string, RawSheet>();
  await runFileWorker<void>(worker, file, signal, undefined, (part) => {
    const next = part as RawSheet;
    const sheet = sheets.get(next.name);
    if (sheet) sheet.rows.push(...next.rows);
    else sheets.set(next.name, next);
  });
  return [...sheets.values()];
}
