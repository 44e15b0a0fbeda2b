/** Reads the first worksheet of a workbook beside the page, which a large or a hostile file would hold up. */
import { answerWith } from './fileWorker';
import type { PlainTable } from './workbook';
import { loadPlainWorkbookReader } from './workbookReader';

const two = (value: number) => String(Math.floor(value)).padStart(2, '0');

answerWith(async (bytes): Promise<PlainTable> => {
  const { read, utils, SSF } = await loadPlainWorkbookReader();
  const workbook = read(bytes, { type: 'array', cellNF: true });
  const [name = ''] = workbook.SheetNames;
  const sheet = workbook.Sheets[name];
  if (!sheet) throw new Error('The workbook has no worksheet');
  // Days are numbers in a workbook, and only their format tells. Some workbooks count them from 1904.
  const { date1904 } = workbook.Workbook?.WBProps ?? {};
  for (const cell of Object.values(sheet) as { t?: string; v?: unknown; z?: string }[]) {
    if (cell?.t !== 'n' || typeof cell.v !== 'number' || !cell.z || !SSF.is_date(cell.z)) continue;
    const { y, m, d, H, M, S } = SSF.parse_date_code(cell.v, { date1904 });
    const time = H || M || S ? ` ${two(H)}:${two(M)}:${two(S)}` : '';
    Object.assign(cell, { t: 's', v: `${y}-${two(m)}-${two(d)}${time}` });
  }
  const [header = [], ...rows] = utils.sheet_to_json<unknown[]>(sheet, { header: 1, raw: true, blankrows: false });
  return { header: Array.from(header, (title) => String(title ?? '')), rows };
});
