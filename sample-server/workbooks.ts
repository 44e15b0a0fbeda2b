import { type CellObject, read, utils, write } from 'xlsx';
import { dayNumber, dayText, readableText, refuseGiant, withDayNumbers } from '../bridge/workbooks.mjs';
import { decodeText } from '../renderer/kernel/decodeText';
import { tidy } from '../renderer/kernel/numbers';
import { fitText, sheetName } from '../renderer/kernel/workbookLimits';
import { RefusedRequest } from './http';
import type { Cell, QueryResult } from './store';

/** Days are milliseconds. */
export interface Worksheet extends QueryResult {
  isDate: boolean[];
}

export const sheetNames = (content: Buffer): string[] => openWorkbook(content).SheetNames;

/** The rows of a worksheet below its `header` lines, which name the columns; from a column on, such as "C". */
export function worksheetOf(content: Buffer | undefined, name: string, header: number, startColumn = 'A'): Worksheet {
  const sheet = content && openWorkbook(content).Sheets[name];
  if (!sheet) throw new RefusedRequest(400, `找不到工作表“${name}”`);
  const first = utils.decode_col(startColumn.toUpperCase()) - utils.decode_range(sheet['!ref'] ?? 'A1').s.c;
  const rows = utils
    .sheet_to_json<unknown[]>(sheet, { header: 1, defval: null, blankrows: false })
    .map((row) => row.slice(Math.max(0, first)));
  const heads = rows.slice(0, Math.max(1, Number(header) || 1));
  const width = Math.max(0, ...rows.map((row) => row.length));
  const titleOf = (place: number) =>
    heads
      .map((head) => head[place] ?? '')
      .join(' ')
      .trim() || `字段${place + 1}`;
  const places = Array.from({ length: width }, (_, place) => place);
  const body = rows.slice(heads.length);
  const isDate = places.map((place) => {
    const values = body.flatMap((row) => row[place] ?? []);
    return values.length > 0 && values.every((value) => value instanceof Date);
  });
  const cellOf = (value: unknown, place: number): Cell => {
    if (value instanceof Date) return isDate[place] ? value.getTime() : dayOrMoment(value);
    if (typeof value === 'number') return tidy(value);
    return value === null ? value : String(value);
  };
  return {
    columns: places.map(titleOf),
    data: body.map((row) => places.map((place) => cellOf(row[place] ?? null, place))),
    isDate,
  };
}

/** From here on all programs count alike: some know a 29th of February before. */
const FIRST_MARCH_1900 = 61;

/** A date as workbooks have it, from milliseconds or a text such as "2026-03-31 14:05:00"; other texts stay as they are. */
export function dateCell(value: Cell): Cell | CellObject {
  const date = typeof value === 'number' ? new Date(value) : typed(String(value ?? ''));
  if (!(date instanceof Date) || Number.isNaN(date.getTime())) return value;
  const v = dayNumber(date, false);
  if (v < FIRST_MARCH_1900) return dayOrMoment(date);
  return { t: 'n', v, z: v % 1 ? 'yyyy-mm-dd hh:mm:ss' : 'yyyy-mm-dd' };
}

/** A workbook with these tables, each below its name. */
export function writeWorkbook(tables: readonly (readonly [name: string, rows: unknown[][]])[]): Buffer {
  const book = utils.book_new();
  for (const [name, rows] of tables) {
    const sheet = utils.aoa_to_sheet(rows.map((row) => row.map(fitText)));
    utils.book_append_sheet(book, sheet, sheetName(name, book.SheetNames));
  }
  return write(book, { type: 'buffer', bookType: 'xlsx', compression: true });
}

/** Among texts a date is one, too. */
const dayOrMoment = (date: Date) => date.toISOString().slice(0, 19).replace('T', ' ').replace(' 00:00:00', '');

/** Unpacked. Everybody waits while one is read. */
const MOST_BYTES = 250 * 1024 * 1024;

const isText = (content: Buffer) => !['PK\x03\x04', '\xd0\xcf\x11\xe0'].includes(content.toString('latin1', 0, 4));

const A_DAY = /^(\d{4})-(\d\d?)-(\d\d?)(?:[ T](\d\d?):(\d\d)(?::(\d\d))?)?$/;

/** Text tables carry no types: "12.5" is a number, "00123" is a code that keeps its zeros. */
function typed(text: string): string | number | Date {
  const number = Number(text);
  if (Number.isFinite(number) && String(number) === text) return number;
  const [, year, month, day, hour = 0, minute = 0, second = 0] = A_DAY.exec(text) ?? [];
  const time = [Number(hour), Number(minute), Number(second)] as const;
  const date = new Date(Date.UTC(Number(year), Number(month) - 1, Number(day), ...time));
  // There is no 30 February, and the year 1 is not 1901.
  return date.getUTCFullYear() === Number(year) && date.getUTCMonth() === Number(month) - 1 ? date : text;
}

function openWorkbook(content: Buffer) {
  const isTable = isText(content);
  try {
    refuseGiant(content, MOST_BYTES);
    const workbook = isTable
      ? read(readableText(decodeText(content)), { type: 'string', raw: true, cellNF: true })
      : read(withDayNumbers(content), { cellNF: true });
    const from1904 = workbook.Workbook?.WBProps?.date1904;
    const textOf = (cell: CellObject) => {
      if (cell.t === 'e') return cell.w;
      return isTable && cell.t === 's' ? String(cell.v) : dayText(cell, from1904);
    };
    for (const cell of Object.values(workbook.Sheets).flatMap<CellObject>(Object.values)) {
      const text = textOf(cell);
      // A day that a formula takes from an empty cell is 0.
      const isNone = cell.v === 0 && /[yd]/i.test(String(cell.z));
      if (text !== undefined) Object.assign(cell, isNone ? { t: 'z', v: undefined } : { t: 's', v: typed(text) });
    }
    return workbook;
  } catch {
    throw new RefusedRequest(400, '不是可以读取的工作簿');
  }
}
