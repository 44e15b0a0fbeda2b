/** Reads the names of a workbook's worksheets and the first rows of each. */
import { answerWith } from './fileWorker';
import { openWorkbook } from './sheetRows';
import type { WorksheetStart } from './workbook';
import { loadPlainWorkbookReader } from './workbookReader';

const FIRST_ROWS = 20;

answerWith(async (bytes): Promise<WorksheetStart[]> => {
  const reader = await loadPlainWorkbookReader();
  const { utils } = reader;
  // Parsing stops after the first rows, so a long worksheet costs little.
  const workbook = openWorkbook(bytes, reader, { sheetRows: FIRST_ROWS, sheetStubs: false });
  return workbook.SheetNames.map((name) => {
    // `header: 1` gives arrays instead of records, `raw: false` the formatted texts.
    const rows = utils.sheet_to_json<unknown[]>(workbook.Sheets[name]!, { header: 1, raw: false });
    // `Array.from` also visits the holes of a row, which `map` would skip, so empty cells become
    // ''.
    return { name, rows: rows.map((row) => Array.from(row, (cell) => String(cell ?? ''))) };
  });
});
