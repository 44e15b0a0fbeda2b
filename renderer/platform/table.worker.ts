/** Reads the first worksheet of a workbook beside the page, which a large or a hostile file would hold up. */
import { answerWith } from './fileWorker';
import { writeDays } from './sheetDays';
import type { PlainTable } from './workbook';
import { loadPlainWorkbookReader } from './workbookReader';

answerWith(async (bytes): Promise<PlainTable> => {
  const { read, utils, SSF } = await loadPlainWorkbookReader();
  const workbook = read(bytes, { type: 'array', cellNF: true });
  const [name = ''] = workbook.SheetNames;
  const sheet = workbook.Sheets[name];
  if (!sheet) throw new Error('The workbook has no worksheet');
  writeDays(sheet, workbook, SSF);
  const [header = [], ...rows] = utils.sheet_to_json<unknown[]>(sheet, { header: 1, raw: true, blankrows: false });
  return { header: Array.from(header, (title) => String(title ?? '')), rows };
});
