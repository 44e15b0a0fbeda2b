import type { FormulaBinding, FormulaReference, Rect } from '../../../contracts/sheet';
import { parseCellKey } from '../../../kernel/cells/addresses';
import { isSameName } from '../../../kernel/cells/references';
import type { FormulaSheet } from '../contracts';
import { rowsOf } from '../lists';
import { errorOf, errors, readCellText, type Value } from '../values';
import type { Place, ReferenceNode } from './compile';

/** A formula cell, or a formula on its own, that shall be computed. */
export interface Subject {
  sheet: FormulaSheet;
  row: number;
  col: number;
  text: string;
  binding?: FormulaBinding;
}

/** What a reference means: a value, one cell, or a list of cells. */
export type Target = { value: Value } | Cell | Cells;

export interface Cell {
  sheet: FormulaSheet;
  row: number;
  col: number;
}

export interface Cells {
  sheets: readonly FormulaSheet[];
  areas: readonly Rect[];
}

const normalized = (token: string) => token.replaceAll(/\s/g, '').toUpperCase();

/**
 * The cells that the expansion of the report has found for a reference. The same place in the same text is certain; a
 * text that was changed since is searched for the same token.
 */
function boundReference(node: ReferenceNode, { text, binding }: Subject): FormulaReference | undefined {
  if (!binding?.refs.length) return undefined;
  if (binding.source === text) {
    const found = binding.refs.find(
      ({ sourceSpan }) => sourceSpan?.start === node.start && sourceSpan.end === node.end,
    );
    if (found) return found;
  }
  const token = normalized(text.slice(node.start, node.end));
  return binding.refs.find((reference) => normalized(reference.token) === token);
}

/** Cells that stand below one another are one area. */
function areasOfKeys(keys: readonly string[]): Rect[] {
  const areas: Rect[] = [];
  for (const key of keys) {
    const { row, col } = parseCellKey(key);
    if (!Number.isInteger(row) || !Number.isInteger(col)) continue;
    const last = areas.at(-1);
    if (last?.ec === col && last.er === row - 1) last.er = row;
    else areas.push({ sr: row, sc: col, er: row, ec: col });
  }
  return areas;
}

/** The cells of a set. */
export const areasOf = ({ runtimeRanges, runtimeKeys }: Extract<FormulaReference, { kind: 'set' }>): readonly Rect[] =>
  runtimeRanges ?? areasOfKeys(runtimeKeys);

function targetOfBinding(reference: FormulaReference, sheet: FormulaSheet): Target | undefined {
  switch (reference.kind) {
    case 'invalid':
      return { value: errorOf(reference.error || '#REF!') };
    case 'literal':
      return { value: readCellText(reference.value) };
    case 'scalar': {
      const [area] = areasOfKeys([reference.runtimeKey ?? '']);
      const { runtimeRow: row, runtimeCol: col } = reference;
      if (area) return { sheet, row: area.sr, col: area.sc };
      return row === undefined || col === undefined ? undefined : { sheet, row, col };
    }
    case 'set':
      return { sheets: [sheet], areas: areasOf(reference) };
    default:
      return undefined;
  }
}

function sheetsOf(node: ReferenceNode, own: FormulaSheet): readonly FormulaSheet[] | undefined {
  const { spreadsheet } = own;
  const { sheetName = '', lastSheetName } = node;
  if (lastSheetName === undefined) {
    const isOwn = isSameName(sheetName, own.name);
    const sheet = spreadsheet ? spreadsheet.getSheetByName(sheetName) : isOwn ? own : undefined;
    return sheet && [sheet];
  }
  const [first, last] = [sheetName, lastSheetName].map((name) => spreadsheet?.getSheetIndexByName(name) ?? -1);
  const sheets = first! < 0 || last! < first! ? [] : spreadsheet!.datas.slice(first, last! + 1);
  return sheets.length > 0 ? sheets : undefined;
}

export function targetOf(node: ReferenceNode, subject: Subject): Target {
  const { sheet } = subject;
  if (node.sheetName !== undefined) {
    const sheets = sheetsOf(node, sheet);
    return sheets ? elsewhere(node, sheets) : { value: errors.ref };
  }
  const bound = subject.binding && boundReference(node, subject);
  const target = bound && targetOfBinding(bound, sheet);
  if (target) return target;
  if (node.kind === 'reference') return { sheet, row: node.ref.row, col: node.ref.col };
  const { first, last } = node;
  // A sheet doesn't read its own whole columns and rows: they are zeros.
  if (last.row === Number.POSITIVE_INFINITY) return { value: [zeros(last.col - first.col)] };
  if (last.col === Number.POSITIVE_INFINITY) return { value: zeros(last.row - first.row).map((zero) => [zero]) };
  const isBackward = last.row < first.row || last.col < first.col;
  return { sheets: [sheet], areas: isBackward ? [] : [{ sr: first.row, sc: first.col, er: last.row, ec: last.col }] };
}

/** Other sheets are read from any corner. */
function elsewhere(node: ReferenceNode, sheets: readonly FormulaSheet[]): Target {
  const [sheet] = sheets;
  const [first, last] = node.kind === 'range' ? [node.first, node.last] : [node.ref, node.ref];
  if (node.kind === 'reference' && sheets.length === 1) return { sheet: sheet!, ...node.ref };
  const [rows, columns] = [
    [first.row, last.row],
    [first.col, last.col],
  ];
  const area = { sr: Math.min(...rows), sc: Math.min(...columns), er: Math.max(...rows), ec: Math.max(...columns) };
  return { sheets, areas: [area] };
}

const zeros = (distance: number): number[] => new Array(Math.abs(distance) + 1).fill(0);

const MOST_ROWS = 1_048_576;

/** An area without endless sides: whole columns and rows end with the sheet. */
const bounded = ({ sr, sc, er, ec }: Rect, { reader }: FormulaSheet): Rect => ({
  sr,
  sc,
  er: er === Number.POSITIVE_INFINITY ? Math.max(sr, reader.rowCount - 1) : Math.min(er, sr + MOST_ROWS - 1),
  ec: ec === Number.POSITIVE_INFINITY ? Math.max(sc, reader.colCount - 1) : ec,
});

/** Users write A1:Z1000000 for all that is there. */
const MOST_CELLS = 2 * MOST_ROWS;

/** What is read of an area: one that is far larger than its sheet ends with it. */
export function readable(area: Rect, sheet: FormulaSheet): Rect {
  const { sr, sc, er, ec } = bounded(area, sheet);
  if ((er - sr + 1) * (ec - sc + 1) <= MOST_CELLS) return { sr, sc, er, ec };
  const { rowCount, colCount } = sheet.reader;
  return { sr, sc, er: Math.max(sr, Math.min(er, rowCount - 1)), ec: Math.max(sc, Math.min(ec, colCount - 1)) };
}

/** Where the cells of a reference stand. */
export function placeOf(target: Target): Place | undefined {
  if ('value' in target) {
    const rows = rowsOf(target.value);
    return { row: 0, col: 0, rows: rows.length, columns: rows[0]?.length ?? 0 };
  }
  if ('sheet' in target) return { row: target.row, col: target.col, rows: 1, columns: 1 };
  const areas = target.areas.map((area) => bounded(area, target.sheets[0]!));
  if (areas.length === 0) return undefined;
  const [row, col] = [Math.min(...areas.map(({ sr }) => sr)), Math.min(...areas.map(({ sc }) => sc))];
  const [lastRow, lastCol] = [Math.max(...areas.map(({ er }) => er)), Math.max(...areas.map(({ ec }) => ec))];
  return { row, col, rows: lastRow - row + 1, columns: lastCol - col + 1 };
}
