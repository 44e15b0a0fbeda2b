/** Reads the first worksheet of a workbook beside the page, which a large or a hostile file would hold up. */
import { answerWith } from './fileWorker';
import { openWorkbook, rowsOf } from './sheetRows';
import type { PlainTable } from './workbook';
import { loadPlainWorkbookReader } from './workbookReader';

answerWith(async (bytes): Promise<PlainTable> => {
  const workbook = openWorkbook(bytes, await loadPlainWorkbookReader());
  const [name = ''] = workbook.SheetNames;
  if (!workbook.Sheets[name]) throw new Error('The workbook has no worksheet');
  const [header = [], ...rows] = rowsOf(workbook, name).rows;
  return { header: Array.from(header, (title) => String(title ?? '')), rows };
});
