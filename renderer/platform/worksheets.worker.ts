/** Reads the names of a workbook's worksheets and the first rows of each. */
import { answerWith } from './fileWorker';
import type { WorksheetStart } from './workbook';
import { loadPlainWorkbookReader } from './workbookReader';

const FIRST_ROWS = 20;
const SIMPLIFIED_CHINESE = 936; // older files don't name their characters

answerWith(async (bytes): Promise<WorksheetStart[]> => {
  const { read, utils } = await loadPlainWorkbookReader();
  const workbook = read(bytes, { type: 'array', codepage: SIMPLIFIED_CHINESE, sheetRows: FIRST_ROWS });
  return workbook.SheetNames.map((name) => {
    const rows = utils.sheet_to_json<unknown[]>(workbook.Sheets[name]!, { header: 1, raw: false });
    return { name, rows: rows.map((row) => Array.from(row, (cell) => String(cell ?? ''))) };
  });
});
