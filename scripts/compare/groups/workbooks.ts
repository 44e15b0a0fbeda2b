/** What the client reads in workbooks. */
import { pick } from '../../../e2e/kit/plainFigures';
import { newWorkbook, readRawSheets, workbookFile } from '../../../renderer/platform/workbook';
import { comparison } from '../Comparison';
import { VALUES } from '../values';

/**
 * Parts in quotes are written out as they are. These formats are also part of FORMATS, so they
 * meet general values as well as moments.
 */
const DATES = ['yyyy-mm-dd', 'm/d/yy', 'yyyy"年"m"月"d"日"', 'h:mm', 'h:mm:ss', '[h]:mm', 'yyyy-mm-dd hh:mm', 'mmm-yy'];
const FORMATS = ['General', '0.00', '#,##0', '0%', '@', '¥#,##0.00', '"共"0"天"', ...DATES];
/** Databases end a day three thousandths of a second before the next one. */
const MOMENTS = [
  '2026-01-31',
  '2026-01-31 08:30',
  '2026-01-31 08:30:15',
  '2026-01-31 23:59:59.997',
  '1899-12-31 08:30',
];

/**
 * Writes one cell into a new workbook, makes a file of it and reads that with the client's own
 * reader, so the output shows what survives both ways. The signal is never aborted.
 */
async function readAgain(value: unknown, numFmt: string) {
  const workbook = await newWorkbook();
  Object.assign(workbook.addWorksheet('A').getCell('A1'), { value, numFmt });
  const [sheet] = await readRawSheets(await workbookFile(workbook), new AbortController().signal);
  return sheet!.rows;
}

export default {
  'values in workbooks': comparison({
    names: () => FORMATS,
    times: 15,
    input: (format) => ({ value: pick(VALUES), format }),
    output: ({ value, format }) => readAgain(value, format),
  }),
  'dates in workbooks': comparison({
    names: () => DATES,
    times: 8,
    input: (format) => ({ date: pick(MOMENTS), format }),
    // The `Z` reads each moment as UTC, whatever the machine's time zone: `2026-01-31 08:30`
    // becomes `2026-01-31T08:30Z`, and a day alone gets `T00:00Z`.
    output: ({ date, format }) =>
      readAgain(new Date(`${date.replace(' ', 'T')}${date.includes(' ') ? '' : 'T00:00'}Z`), format),
  }),
};
