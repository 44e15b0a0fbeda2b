import type { CellArea, Rect } from '../../contracts/sheet';

/** Cells as people write them ("B12"), and as programs count them: rows and columns from 0. */
export interface CellPosition {
  row: number;
  col: number;
}

const ADDRESS = /^\$?([A-Z]{1,4})\$?([1-9]\d{0,8})$/i;

/** "A" for column 0, "Z" for 25, "AA" for 26. */
export function columnName(column: number): string {
  let name = '';
  for (let rest = column + 1; rest > 0; rest = Math.floor((rest - 1) / 26)) {
    name = String.fromCharCode(65 + ((rest - 1) % 26)) + name;
  }
  return name;
}

export function columnIndex(name: string): number {
  let count = 0;
  for (const letter of name.toUpperCase()) count = count * 26 + letter.charCodeAt(0) - 64;
  return count - 1;
}

export const cellName = (row: number, col: number): string => columnName(col) + (row + 1);

/** Reads "B12", also with "$" and in small letters; nothing for any other text. */
export function parseCell(text: string): CellPosition | undefined {
  const match = ADDRESS.exec(text.trim());
  return match ? { row: Number(match[2]) - 1, col: columnIndex(match[1]!) } : undefined;
}

/** "A1:B2", also for a single cell. */
export const rangeName = ({ sr, sc, er, ec }: Rect): string => `${cellName(sr, sc)}:${cellName(er, ec)}`;

/** Reads "A1:B2", whichever corners are named, and a single cell as the range that it is. */
export function parseRange(text: string): Rect | undefined {
  const colon = text.indexOf(':');
  const first = parseCell(colon < 0 ? text : text.slice(0, colon));
  const last = colon < 0 ? first : parseCell(text.slice(colon + 1));
  return (
    first &&
    last && {
      sr: Math.min(first.row, last.row),
      sc: Math.min(first.col, last.col),
      er: Math.max(first.row, last.row),
      ec: Math.max(first.col, last.col),
    }
  );
}

export const areaOf = ({ sr, sc, er, ec }: Rect): CellArea => ({ sri: sr, sci: sc, eri: er, eci: ec });
export const rectOf = ({ sri, sci, eri, eci }: CellArea): Rect => ({ sr: sri, sc: sci, er: eri, ec: eci });

export const holdsCell = ({ sr, sc, er, ec }: Rect, row: number, col: number): boolean =>
  row >= sr && row <= er && col >= sc && col <= ec;

/** Whether the whole of `inner` lies in `outer`. */
export const holdsRange = (outer: Rect, inner: Rect): boolean =>
  holdsCell(outer, inner.sr, inner.sc) && holdsCell(outer, inner.er, inner.ec);

/** The cells that both ranges have; nothing when they don't meet. */
export function intersection(one: Rect, other: Rect): Rect | undefined {
  const common = {
    sr: Math.max(one.sr, other.sr),
    sc: Math.max(one.sc, other.sc),
    er: Math.min(one.er, other.er),
    ec: Math.min(one.ec, other.ec),
  };
  return common.sr <= common.er && common.sc <= common.ec ? common : undefined;
}

/** The key of a cell of a finished sheet, as formula bindings and cell maps write it: "12,3" is row 12, column 3. */
export const cellKey = (row: number, col: number): string => `${row},${col}`;

export function parseCellKey(key: string): CellPosition {
  const comma = key.indexOf(',');
  return { row: Number(key.slice(0, comma)), col: Number(key.slice(comma + 1)) };
}

/** Ranges come in both forms. */
export const toRect = (range: Rect | CellArea): Rect => ('sri' in range ? rectOf(range) : range);
