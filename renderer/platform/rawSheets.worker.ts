/** Reads all rows of a workbook beside the page, and hands them over in parts that it takes in without a halt. */
import { answerWith } from './fileWorker';
import { openWorkbook, rowsOf } from './sheetRows';
import type { RawSheet } from './workbook';
import { loadPlainWorkbookReader } from './workbookReader';

const ROWS_AT_ONCE = 1000;

answerWith(async (bytes, tell): Promise<void> => {
  const workbook = openWorkbook(bytes, await loadPlainWorkbookReader());
  for (const name of workbook.SheetNames) {
    const { rows, ...about } = rowsOf(workbook, name);
    await tell({ name, ...about, rows: [] } satisfies RawSheet);
    for (let start = 0; start < rows.length; start += ROWS_AT_ONCE) {
      await tell({ name, ...about, rows: rows.slice(start, start + ROWS_AT_ONCE) } satisfies RawSheet);
    }
  }
});
