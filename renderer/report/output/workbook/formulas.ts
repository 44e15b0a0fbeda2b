import type { FormulaReference, Rect, SheetCell } from '../../../contracts/sheet';
import { cellName, rangeName } from '../../../kernel/cells/addresses';
import { eachSetCell } from '../../engine';
import { functionTable, type KnownTo } from '../../formula/library/functionTable';
import type { CellRef, FormulaNode } from '../../formula/syntax';
import { parseFormulaText, REPORT } from '../../formula/syntax';

/** Where a cell stands in the file; nothing when it isn't in it. Without a sheet it is the formula's own. */
export type Place = (row: number, column: number, sheet?: string) => { row: number; col: number } | undefined;

const knownTo = (name: string): KnownTo => (Object.hasOwn(functionTable, name) ? functionTable[name]![1] : 'here');

/** Files mark the functions that came after their format. */
function markOf(name: string): string {
  if (name === 'SORT') return '_xlfn._xlws.';
  return knownTo(name) === 'later' ? '_xlfn.' : '';
}

const LONGEST = 8000;
const MOST_PARTS = 200;

interface Part {
  start: number;
  end: number;
  text: string | undefined;
}

const quotedSheet = (name: string) => `'${name.replaceAll("'", "''")}'!`;

/** A formula as spreadsheet programs read it; nothing for one that means anything else there. */
export function exportedFormula({ text, formulaBinding }: SheetCell, place: Place): string | undefined {
  const formula = String(text);
  const tree = parseFormulaText(formula, REPORT);
  if (!tree) return undefined;
  const parts: Part[] = [];
  const mark = (node: FormulaNode) => {
    const text = node.kind === 'function' ? markOf(node.name.toUpperCase()) : '';
    if (text) parts.push({ start: node.start, end: node.start, text });
    return true;
  };
  const isKnown = formulaBinding
    ? formulaBinding.refs.every(({ sourceSpan, ...reference }) => {
        if (!sourceSpan) return false;
        parts.push({ ...sourceSpan, text: writeBound(reference as FormulaReference, place) });
        return true;
      }) && visit(tree, mark)
    : visit(tree, (node) => {
        const part = writeNode(node, place);
        if (part !== null) parts.push({ start: node.start, end: node.end, text: part });
        return mark(node);
      });
  if (!isKnown || parts.some((part) => part.text === undefined)) return undefined;
  let written = formula;
  for (const { start, end, text: own } of parts.sort((one, other) => other.start - one.start)) {
    written = written.slice(0, start) + own + written.slice(end);
  }
  return written.length <= LONGEST ? written.slice(1) : undefined;
}

/** Goes through a formula. False as soon as something in it is unknown to other programs. */
function visit(node: FormulaNode, see: (node: FormulaNode) => boolean): boolean {
  if (!see(node)) return false;
  switch (node.kind) {
    case 'function':
      return knownTo(node.name.toUpperCase()) !== 'here' && node.args.every((argument) => visit(argument, see));
    case 'binary':
      return visit(node.left, see) && visit(node.right, see);
    case 'unary':
      return visit(node.argument, see);
    case 'array':
      return node.rows.flat().every((entry) => visit(entry, see));
    case 'name':
    case 'invalid':
      return false;
    default:
      return true;
  }
}

/** The text of a reference in the file; null for what is none. */
function writeNode(node: FormulaNode, place: Place): string | undefined | null {
  if (node.kind === 'reference') {
    if (node.qualifiers.length > 0 || node.lastSheetName) return undefined;
    return writeRange(node.ref, node.ref, node.sheetName, place);
  }
  if (node.kind === 'range') {
    return node.lastSheetName ? undefined : writeRange(node.first, node.last, node.sheetName, place);
  }
  return null;
}

function writeRange(first: CellRef, last: CellRef, sheet: string | undefined, place: Place): string | undefined {
  if (!Number.isFinite(last.row) || !Number.isFinite(last.col)) return undefined;
  const [from, to] = [place(first.row, first.col, sheet), place(last.row, last.col, sheet)];
  if (!from || !to) return undefined;
  const start = cellName(from.row, from.col);
  const end = cellName(to.row, to.col);
  return (sheet === undefined ? '' : quotedSheet(sheet)) + (start === end ? start : `${start}:${end}`);
}

function writeBound(reference: FormulaReference, place: Place): string | undefined {
  if (reference.kind === 'literal') return JSON.stringify(reference.value ?? '');
  if (reference.kind === 'scalar') {
    const { runtimeRow, runtimeCol, runtimeKey } = reference;
    const [row = 0, column = 0] = runtimeKey.split(',').map(Number);
    const cell = place(runtimeRow ?? row, runtimeCol ?? column);
    return cell && cellName(cell.row, cell.col);
  }
  if (reference.kind !== 'set') return undefined;
  const cells: CellRef[] = [];
  let isWhole = true;
  eachSetCell(reference, (row, col) => {
    const cell = place(row, col);
    if (cell) cells.push(cell);
    else isWhole = false;
  });
  const ranges = columnRuns(cells);
  return isWhole && ranges.length > 0 && ranges.length <= MOST_PARTS ? ranges.map(nameOf).join(',') : undefined;
}

const nameOf = (range: Rect) =>
  range.sr === range.er && range.sc === range.ec ? cellName(range.sr, range.sc) : rangeName(range);

/** Cells below one another as ranges. */
function columnRuns(cells: readonly CellRef[]): Rect[] {
  const runs: Rect[] = [];
  for (const { row, col } of cells.toSorted((one, other) => one.col - other.col || one.row - other.row)) {
    const last = runs.at(-1);
    if (last && last.sc === col && last.er === row - 1) last.er = row;
    else if (!last || last.sc !== col || last.er !== row) runs.push({ sr: row, er: row, sc: col, ec: col });
  }
  return runs;
}
