/** The one way from a spreadsheet file of any program to the values of its cells. */
import type { CellObject, ParsingOptions, WorkBook } from 'xlsx';
import { dayText, readableText, refuseGiant, withDayNumbers } from '../../bridge/workbooks.mjs';
import { decodeText } from '../kernel/decodeText';
import { tidy } from '../kernel/numbers';

type Reader = Pick<typeof import('xlsx'), 'read'>;

const SIMPLIFIED_CHINESE = 936; // older files don't name their characters

/** Archives, compound files, and what came before them. All else is text, in which the first of these bytes may come too. */
const WORKBOOKS = ['PK\x03\x04', '\xd0\xcf\x11\xe0', '\x09\x00', '\x09\x02', '\x09\x04', '\x09\x08'];

export function isWorkbook(bytes: Uint8Array): boolean {
  const beginning = String.fromCharCode(...bytes.subarray(0, 4));
  return WORKBOOKS.some((mark) => beginning.startsWith(mark));
}

export const tableText = (bytes: Uint8Array): string => readableText(decodeText(bytes));

/** The cells of a larger one take all the memory that a window may have, and end it. */
const MOST_BYTES = 250 * 1024 * 1024;

/** Texts stay as they are written: "00123" is a code, and long numbers keep their digits. */
export function openWorkbook(bytes: Uint8Array, { read }: Reader, options: ParsingOptions = {}): WorkBook {
  if (options.sheetRows === undefined) refuseGiant(bytes, MOST_BYTES);
  // The format that follows the country of the reader would be that of one country.
  const all: ParsingOptions = { dense: true, cellNF: true, sheetStubs: true, dateNF: 'yyyy-mm-dd', ...options };
  return isWorkbook(bytes)
    ? read(withDayNumbers(bytes), { ...all, type: 'array', codepage: SIMPLIFIED_CHINESE })
    : read(tableText(bytes), { ...all, type: 'string', raw: true });
}

/** Days are numbers in a workbook, and only their format tells: they become texts. */
function cellValue(cell: CellObject, from1904?: boolean): unknown {
  const { t, v, w } = cell;
  if (t === 'e') return w ?? '#ERROR!';
  return dayText(cell, from1904) ?? (typeof v === 'number' ? tidy(v) : v);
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
export function rowsOf(workbook: WorkBook, name: string): SheetRows {
  const sheet = workbook.Sheets[name] as unknown as (CellObject[] | undefined)[] & { '!merges'?: unknown[] };
  const from1904 = workbook.Workbook?.WBProps?.date1904;
  const filled: Map<number, unknown>[] = [];
  const places = new Set<number>();
  const formulas = new Set<number>();
  // A sheet of charts is no list.
  if (Array.isArray(sheet)) {
    sheet.forEach((cells) => {
      const row = new Map<number, unknown>();
      cells?.forEach((cell, place) => {
        const value = cell.t === 'z' ? undefined : cellValue(cell, from1904);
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
