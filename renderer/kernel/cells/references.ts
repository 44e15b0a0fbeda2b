import type { Rect } from '../../contracts/sheet';
import { cellName, columnIndex, columnName, holdsRange, parseCell } from './addresses';
import { type StructureChange, shift } from './shift';

/** One end of a reference. A whole column has no row, a whole row no column. */
interface End {
  row?: number;
  col?: number;
  /** With a "$" before it: it keeps its place where a formula is filled into other cells. */
  fixedRow: boolean;
  fixedCol: boolean;
}

interface Reference {
  first: End;
  last?: End;
  /** Nothing means the sheet of the formula itself. */
  sheet?: string;
  /** The sheet as it is written, with its quotes. */
  writtenSheet?: string;
}

const CELL = String.raw`\$?[A-Za-z]{1,3}\$?[1-9]\d*`;
const NAME = String.raw`[\p{L}\p{N}_.]`;
const COLUMN = String.raw`\$?[A-Za-z]{1,3}`;
const ROW = String.raw`\$?[1-9]\d*`;
/**
 * Quoted text, parameter names and longer names (LOG10, A1B) are matched first or whole, so that nothing in them counts
 * as a cell. Whole rows need a sheet before them: "1:3" alone also stands in brackets behind an address.
 */
const PARTS = new RegExp(
  [
    String.raw`"(?:[^"\\]|\\.|"")*"?`,
    String.raw`\$PARAM\([^)]*`,
    `(?<sheet>'(?:[^']|'')+'|${NAME}+(?::${NAME}+)?)!(?:(?<there>${CELL})(?::(?<thereLast>${CELL}))?|(?<lines>${COLUMN}:${COLUMN}|${ROW}:${ROW}))(?!${NAME}|[(!])`,
    String.raw`'(?:[^'\\]|\\.|'')*'?`,
    `(?:(?<here>${CELL})(?::(?<hereLast>${CELL}))?|(?<columns>${COLUMN}:${COLUMN}))(?!${NAME}|[(!])`,
    String.raw`(?:${NAME}|\$)+`,
  ].join('|'),
  'gsu',
);

function readEnd(text: string): End {
  const [, fixedCol, letters, fixedRow, digits] = /^(\$?)([A-Za-z]*)(\$?)(\d*)$/.exec(text)!;
  return {
    row: digits ? Number(digits) - 1 : undefined,
    col: letters ? columnIndex(letters) : undefined,
    fixedRow: Boolean(fixedRow || (fixedCol && !letters)),
    fixedCol: Boolean(fixedCol && letters),
  };
}

const writeEnd = ({ row, col, fixedRow, fixedCol }: End): string =>
  (col === undefined ? '' : (fixedCol ? '$' : '') + columnName(col)) +
  (row === undefined ? '' : (fixedRow ? '$' : '') + (row + 1));

/** Puts another text in place of each reference to cells; nothing leaves it as it is written. */
function rewriteReferences(formula: unknown, rewrite: (reference: Reference) => string | undefined): string {
  if (typeof formula !== 'string') return formula as string;
  if (!formula.startsWith('=')) return formula;
  return formula.replace(PARTS, (text, ...more) => {
    const found = more.at(-1) as Record<string, string | undefined>;
    const [first, last] = (found.lines ?? found.columns)?.split(':') ?? [
      found.there ?? found.here,
      found.thereLast ?? found.hereLast,
    ];
    if (!first) return text;
    const writtenSheet = found.sheet;
    const sheet = writtenSheet && unquote(writtenSheet);
    return rewrite({ sheet, writtenSheet, first: readEnd(first), last: last ? readEnd(last) : undefined }) ?? text;
  });
}

const inSheet = (writtenSheet: string | undefined, cells: string): string =>
  writtenSheet === undefined ? cells : `${writtenSheet}!${cells}`;

/** The cells of a reference. A range may be written from any corner. */
function rangeOf({ first, last = first }: Reference): Rect {
  const rows = [first.row ?? 0, last.row ?? Infinity] as const;
  const columns = [first.col ?? 0, last.col ?? Infinity] as const;
  return { sr: Math.min(...rows), er: Math.max(...rows), sc: Math.min(...columns), ec: Math.max(...columns) };
}

/** Other cells in the form of the reference: its ends keep their places in the text, and what is fixed stays so. */
function writeCells({ first, last }: Reference, { sr, sc, er, ec }: Rect): string {
  const isUpward = (first.row ?? 0) > (last?.row ?? Infinity);
  const isLeftward = (first.col ?? 0) > (last?.col ?? Infinity);
  const place = (end: End, atStart: boolean): string =>
    writeEnd({
      ...end,
      row: end.row === undefined ? undefined : atStart !== isUpward ? sr : er,
      col: end.col === undefined ? undefined : atStart !== isLeftward ? sc : ec,
    });
  return last ? `${place(first, true)}:${place(last, false)}` : place(first, true);
}

/** What a formula shows in place of cells that are gone. */
const LOST = '#REF!';

const PLAIN_NAME = /^[\p{L}_][\p{L}\p{N}_.]*$/u;
const LIKE_CELL = /^(?:[A-Z]{1,3}\d+|R\d*C\d*)$/i;

/** The name of a sheet as formulas write it. */
export const quoteSheetName = (name: string): string =>
  PLAIN_NAME.test(name) && !LIKE_CELL.test(name) ? name : `'${name.replaceAll("'", "''")}'`;

/** Sheets go by their names without regard to case. */
export const isSameName = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

const unquote = (written: string): string =>
  written.startsWith("'") ? written.slice(1, -1).replaceAll("''", "'") : written;

/** The names of the sheets that a formula reads, in lower case. */
export function sheetsIn(formula: string): string[] {
  if (!formula.includes('!')) return [];
  return [...formula.matchAll(PARTS)].flatMap(({ groups }) => {
    const name = groups?.sheet && unquote(groups.sheet).toLowerCase();
    return name ? [name, ...name.split(':')] : [];
  });
}

/** The formula after a sheet got another name. Without a new name the sheet is gone, and references to it are lost. */
export function renameSheet(formula: string, before: string, after?: string): string {
  if (typeof formula !== 'string' || !formula.startsWith('=') || !formula.includes('!')) return formula;
  return formula.replace(PARTS, (text, ...more) => {
    const { sheet } = more.at(-1) as { sheet?: string };
    if (sheet === undefined) return text;
    const whole = unquote(sheet);
    // "First:Last" names all sheets from one to the other, unless a sheet itself is called so.
    const ends = isSameName(whole, before) ? [whole] : whole.split(':');
    if (!ends.some((name) => isSameName(name, before))) return text;
    if (after === undefined) return LOST;
    const renamed = ends.map((name) => (isSameName(name, before) ? after : name));
    const written = renamed.every((name) => quoteSheetName(name) === name)
      ? renamed.join(':')
      : `'${renamed.join(':').replaceAll("'", "''")}'`;
    return written + text.slice(sheet.length);
  });
}

/** The references of a formula that was filled into a cell some rows and columns away. */
export function moveReferences(formula: string, rows: number, columns: number): string {
  const move = (end: End): End => {
    const row = end.row === undefined || end.fixedRow ? end.row : end.row + rows;
    const col = end.col === undefined || end.fixedCol ? end.col : end.col + columns;
    // Before the first row or column there is nothing to point to.
    return (row ?? 0) < 0 || (col ?? 0) < 0 ? end : { ...end, row, col };
  };
  return rewriteReferences(formula, ({ first, last, writtenSheet }) => {
    const cells = [first, ...(last ? [last] : [])].map((end) => writeEnd(move(end)));
    return inSheet(writtenSheet, cells.join(':'));
  });
}

/** Where the cells of a sheet went; nothing for those that are gone. */
export type Relocation = (range: Rect) => Rect | undefined;

/** The same for "B2", "A1:C4" and "A1-C4". What names no cells stays as it is. */
export function relocateName(name: string, relocate: Relocation): string | undefined {
  const [, first = name, separator, last] = /^(.+)([:-])(.+)$/.exec(name) ?? [];
  const start = parseCell(first);
  const end = last === undefined ? start : parseCell(last);
  if (!start || !end) return name;
  const range = relocate({ sr: start.row, sc: start.col, er: end.row, ec: end.col });
  if (!range) return undefined;
  const anchor = cellName(range.sr, range.sc);
  return separator ? anchor + separator + cellName(range.er, range.ec) : anchor;
}

/**
 * The formula that points to the same cells as before, after the cells of one sheet went elsewhere. `concerns` tells
 * whether a reference names that sheet.
 */
export function followCells(
  formula: string,
  relocate: Relocation,
  concerns: (sheet: string | undefined) => boolean,
): string {
  return rewriteReferences(formula, (reference) => {
    if (!concerns(reference.sheet)) return undefined;
    const range = rangeOf(reference);
    const moved = relocate(range);
    if (!moved) return LOST;
    return isSameRange(moved, range) ? undefined : inSheet(reference.writtenSheet, writeCells(reference, moved));
  });
}

const isSameRange = (one: Rect, other: Rect): boolean =>
  one.sr === other.sr && one.er === other.er && one.sc === other.sc && one.ec === other.ec;

/** Cells that went from one sheet to another. The relocation tells nothing for those that stayed. */
export interface SheetMove {
  from: string;
  to: string;
  relocate: Relocation;
}

/**
 * The formula that points to the same cells as before, after some of them went to another sheet. It may have gone with
 * them: it stood in the sheet `before`, and stands in `after`.
 */
export function followToSheet(formula: string, { from, to, relocate }: SheetMove, before: string, after = before) {
  return rewriteReferences(formula, (reference) => {
    const { sheet = before } = reference;
    const range = rangeOf(reference);
    const moved = isSameName(sheet, from) ? relocate(range) : undefined;
    if (!moved && (reference.sheet !== undefined || isSameName(before, after))) return undefined;
    const sheetNow = moved ? to : sheet;
    const isOwn = reference.sheet === undefined && isSameName(sheetNow, after);
    return inSheet(isOwn ? undefined : quoteSheetName(sheetNow), writeCells(reference, moved ?? range));
  });
}

export const shifted =
  (change: StructureChange): Relocation =>
  (range) =>
    shift(range, change);

/** Cells that were moved together: only ranges that lie wholly in `from` go with them. */
export const moved =
  (from: Rect, rows: number, columns: number): Relocation =>
  (range) =>
    holdsRange(from, range)
      ? { sr: range.sr + rows, sc: range.sc + columns, er: range.er + rows, ec: range.ec + columns }
      : range;

/** The same for cells that went away: of others it tells nothing. */
export const onlyMoved =
  (from: Rect, rows: number, columns: number): Relocation =>
  (range) =>
    holdsRange(from, range) ? moved(from, rows, columns)(range) : undefined;
