/** The one way from a spreadsheet file of any program to the values of its cells. */
import type { CellObject, ParsingOptions, SSF, WorkBook } from 'xlsx';
import { decodeText } from '../kernel/decodeText';
import { tidy } from '../kernel/numbers';

type Reader = Pick<typeof import('xlsx'), 'read' | 'SSF'>;

const SIMPLIFIED_CHINESE = 936; // older files don't name their characters

/** Archives, compound files, and what came before them. All else is text, in which the first of these bytes may come too. */
const WORKBOOKS = ['PK\x03\x04', '\xd0\xcf\x11\xe0', '\x09\x00', '\x09\x02', '\x09\x04', '\x09\x08'];

export function isWorkbook(bytes: Uint8Array): boolean {
  const beginning = String.fromCharCode(...bytes.subarray(0, 4));
  return WORKBOOKS.some((mark) => beginning.startsWith(mark));
}

/** The text of a table, for the library: it takes one that begins with "TABLE" for another format. */
export function tableText(bytes: Uint8Array): string {
  const text = decodeText(bytes);
  return text.startsWith('TABL') ? `\n${text}` : text;
}

/** Texts stay as they are written: "00123" is a code, and long numbers keep their digits. */
export function openWorkbook(bytes: Uint8Array, { read }: Reader, options: ParsingOptions = {}): WorkBook {
  const all: ParsingOptions = { dense: true, cellNF: true, sheetStubs: true, ...options };
  return isWorkbook(bytes)
    ? read(bytes, { ...all, type: 'array', codepage: SIMPLIFIED_CHINESE })
    : read(tableText(bytes), { ...all, type: 'string', raw: true });
}

const two = (value: number) => String(Math.floor(value)).padStart(2, '0');
/** Hours beyond a day: 30:05. */
const ELAPSED_TIME = /\[(?:h+|m+|s+)\]/i;

/** Days are numbers in a workbook, and only their format tells: they become texts. Some workbooks count them from 1904. */
function cellValue(cell: CellObject, { format, date1904 }: { format: typeof SSF; date1904?: boolean }): unknown {
  const { t, v, w, z } = cell;
  if (t === 'e') return w ?? '#ERROR!';
  if (t !== 'n' || typeof v !== 'number') return v;
  if (!z || !format.is_date(String(z))) return tidy(v);
  if (ELAPSED_TIME.test(String(z))) return w ?? format.format(String(z), v);
  const { y, m, d, H, M, S } = format.parse_date_code(v, { date1904 });
  const time = `${two(H)}:${two(M)}:${two(S)}`;
  const day = `${y}-${two(m)}-${two(d)}`;
  if (v >= 0 && v < 1) return time;
  return H || M || S ? `${day} ${time}` : day;
}

export interface SheetRows {
  /** Without the rows and the columns in which nothing stands. */
  rows: unknown[][];
  /** The places of columns with formulas that no program has computed yet. */
  uncomputed: number[];
  /** Of merged cells only the first has the value. */
  isMerged: boolean;
}

const isFilled = (value: unknown) => value !== undefined && value !== null && String(value).trim() !== '';

/** Goes through the cells that are there: one in the last corner makes a sheet no larger. */
export function rowsOf(workbook: WorkBook, name: string, { SSF: format }: Reader): SheetRows {
  const sheet = workbook.Sheets[name] as unknown as (CellObject[] | undefined)[] & { '!merges'?: unknown[] };
  const { date1904 } = workbook.Workbook?.WBProps ?? {};
  const filled: Map<number, unknown>[] = [];
  const places = new Set<number>();
  const formulas = new Set<number>();
  // A sheet of charts is no list.
  if (Array.isArray(sheet)) {
    sheet.forEach((cells) => {
      const row = new Map<number, unknown>();
      cells?.forEach((cell, place) => {
        const value = cell.t === 'z' ? undefined : cellValue(cell, { format, date1904 });
        if (isFilled(value)) row.set(place, value);
        else if (cell.t === 'z' && cell.f) formulas.add(place);
        else return;
        places.add(place);
      });
      if (row.size > 0) filled.push(row);
    });
  }
  const columns = [...places].sort((one, other) => one - other);
  return {
    rows: filled.map((row) => columns.map((place) => row.get(place))),
    uncomputed: columns.flatMap((place, column) => (formulas.has(place) ? [column] : [])),
    isMerged: (sheet?.['!merges']?.length ?? 0) > 0,
  };
}
