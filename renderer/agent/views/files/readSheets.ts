import type { CleanHtml } from '../../../kernel/html/markup';
import { runFileWorker } from '../../../platform/fileWorker';

export interface SheetTable {
  name: string;
  /** A table; all that comes from the file is escaped in it. */
  html: CleanHtml;
  /** Rows at the end that are left out. */
  hiddenRows: number;
  hiddenColumns: number;
}

/** The sheets of a spreadsheet file. */
export const readSheets = (file: Blob, signal: AbortSignal): Promise<SheetTable[]> =>
  runFileWorker(new Worker(new URL('./sheets.worker.ts', import.meta.url), { type: 'module' }), file, signal);
