import { callWorker } from './callWorker';

/** Spreadsheet files of the host. The libraries run in a process of their own: a large file would block the client. */

export type CellValue = string | number | boolean | null;

export interface SheetToWrite {
  name: string;
  rows: CellValue[][];
}

export interface SheetPreview {
  name: string;
  header: string[];
  /** The first data rows, as wide as the header. */
  preview: CellValue[][];
  /** Data rows below the header. */
  total: number;
}

const worker = new URL('./workbook.worker.mjs', import.meta.url);
const limits = { timeoutMs: 120_000, memoryMb: 2048 };

export function writeWorkbook(sheets: SheetToWrite[], signal?: AbortSignal): Promise<Uint8Array> {
  return callWorker(worker, { write: sheets }, { ...limits, signal });
}

/** A file, and what it was when its path was checked. */
export interface CheckedFile {
  path: string;
  dev: number;
  ino: number;
}

/** All sheet names, and the structure of the one asked for or of all. Reads .xlsx, .xls and text tables. */
export function previewWorkbook(
  file: CheckedFile,
  rowLimit: number,
  sheet?: string,
  signal?: AbortSignal,
): Promise<{ names: string[]; sheets: SheetPreview[] }> {
  return callWorker(worker, { preview: { file, rowLimit, sheet } }, { ...limits, signal });
}
