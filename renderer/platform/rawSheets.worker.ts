/** Reads all rows of a workbook beside the page, and hands them over in parts that it takes in without a halt. */
import { answerWith } from './fileWorker';
import { writeDays } from './sheetDays';
import type { RawSheet } from './workbook';
import { loadPlainWorkbookReader } from './workbookReader';

const ROWS_AT_ONCE = 1000;
const SIMPLIFIED_CHINESE = 936; // older files don't name their characters

const isFilled = (cell: unknown) => cell !== undefined && cell !== null && String(cell).trim() !== '';

/** Without the rows and the columns in which nothing stands. */
function withoutBlanks(rows: unknown[][]): unknown[][] {
  const filled = rows.filter((row) => row.some(isFilled));
  const width = filled.reduce((most, row) => Math.max(most, row.length), 0);
  const kept = Array.from({ length: width }, (_, place) => place).filter((place) =>
    filled.some((row) => isFilled(row[place])),
  );
  return filled.map((row) => kept.map((place) => row[place]));
}

/** Text files don't say in which characters they are written. */
function decode(bytes: Uint8Array<ArrayBuffer>): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder('gb18030').decode(bytes);
  }
}

/** Workbooks are archives ("PK") or older compound files. */
const isWorkbook = ([first, second]: Uint8Array) =>
  (first === 0x50 && second === 0x4b) || (first === 0xd0 && second === 0xcf);

answerWith(async (bytes, tell): Promise<void> => {
  const { read, utils, SSF } = await loadPlainWorkbookReader();
  const workbook = isWorkbook(bytes)
    ? read(bytes, { type: 'array', cellNF: true, codepage: SIMPLIFIED_CHINESE })
    : read(decode(bytes), { type: 'string', raw: true });
  for (const name of workbook.SheetNames) {
    const sheet = workbook.Sheets[name]!;
    writeDays(sheet, workbook, SSF);
    const rows = withoutBlanks(utils.sheet_to_json<unknown[]>(sheet, { header: 1, raw: true, blankrows: false }));
    await tell({ name, rows: [] } satisfies RawSheet);
    for (let start = 0; start < rows.length; start += ROWS_AT_ONCE) {
      await tell({ name, rows: rows.slice(start, start + ROWS_AT_ONCE) } satisfies RawSheet);
    }
  }
});
