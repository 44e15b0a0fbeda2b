import type { FormulaReference, Rect, SheetCell } from '../../../contracts/sheet';
import { cellName, columnName, parseCellKey, rangeName } from '../../../kernel/cells/addresses';
import type { ReferenceNode } from '../../formula/evaluate/compile';
import { areasOf } from '../../formula/evaluate/references';
import { functionTable, type KnownTo } from '../../formula/library/functionTable';
import type { CellRef, FormulaNode } from '../../formula/syntax';
import { parseFormulaText, REPORT } from '../../formula/syntax';

/**
 * Where a cell stands in the file; nothing when it isn't in it. Without a sheet it is the formula's own. An endless row is
 * there when all rows are.
 */
export type Place = (row: number, column: number, sheet?: string) => { row: number; col: number } | undefined;

const knownTo = (name: string): KnownTo => (Object.hasOwn(functionTable, name) ? functionTable[name]![1] : 'here');

/** Files mark the functions that came after their format. */
function markOf(name: string): string {
  if (name === 'SORT') return '_xlfn._xlws.';
  return knownTo(name) === 'later' ? '_xlfn.' : '';
}

const LONGEST = 8000;
const MOST_PARTS = 200;

/** Whether a function takes its cells from any number of areas: "number...", or "function_num, range...". */
function takesAreas(name: string): boolean {
  const parameters = Object.hasOwn(functionTable, name) ? functionTable[name]![2] : '';
  return /^(?:(?:number|value|logical)(?::\w+)?|function_num, .*range)\.\.\.$/.test(parameters ?? '');
}

interface Part {
  start: number;
  end: number;
  text: string;
}

const quotedSheet = (name: string) => `'${name.replaceAll("'", "''")}'!`;

/** Writes the formulas of a sheet as spreadsheet programs read them; nothing for one that means anything else there. */
export function formulaWriter(place: Place): (cell: SheetCell) => string | undefined {
  /** Thousands of formulas may share the list of cells that they mean. */
  const known = new WeakMap<object, readonly Rect[]>();
  const areasIn = (reference: SetReference) => {
    const members = reference.runtimeRanges ?? reference.runtimeKeys;
    const areas = known.get(members) ?? placed(areasOf(reference), place);
    known.set(members, areas);
    return areas;
  };
  return (cell) => writeFormula(cell, place, areasIn);
}

type SetReference = Extract<FormulaReference, { kind: 'set' }>;
type AreasIn = (reference: SetReference) => readonly Rect[];

function writeFormula({ text, formulaBinding }: SheetCell, place: Place, areasIn: AreasIn): string | undefined {
  const formula = String(text);
  const tree = parseFormulaText(formula, REPORT);
  const bound = new Map(formulaBinding?.refs.map((reference) => [reference.sourceSpan?.start, reference]));
  if (!tree || bound.has(undefined)) return undefined;
  const parts: Part[] = [];
  /** Where references stand that may become several areas. */
  const ofAreas = new Set<number>();
  const isKnown = visit(tree, (node) => {
    const { start, end } = node;
    if (node.kind === 'function') {
      const name = node.name.toUpperCase();
      parts.push({ start, end: start, text: markOf(name) });
      if (takesAreas(name)) for (const argument of node.args) ofAreas.add(argument.start);
    } else if (node.kind === 'reference' || node.kind === 'range') {
      const reference = bound.get(start);
      const text = reference
        ? writeBound(reference, place, (set) => {
            const areas = areasIn(set);
            return areas.length <= (ofAreas.has(start) ? MOST_PARTS : 1) ? areas.map(nameOf).join(',') : undefined;
          })
        : writeNode(node, place);
      if (text === undefined) return false;
      parts.push({ start, end, text });
    }
    return true;
  });
  if (!isKnown) return undefined;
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
    case 'binary': {
      // Others begin a run of powers at its left end.
      const isRun = node.operator === '^' && node.right.kind === 'binary' && node.right.operator === '^';
      return !isRun && visit(node.left, see) && visit(node.right, see);
    }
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

/** The text in the file of a reference that means what it says. */
function writeNode(node: ReferenceNode, place: Place): string | undefined {
  if (node.lastSheetName) return undefined;
  if (node.kind === 'range') return writeRange(node.first, node.last, node.sheetName, place);
  return node.qualifiers.length > 0 ? undefined : writeRange(node.ref, node.ref, node.sheetName, place);
}

function writeRange(first: CellRef, last: CellRef, sheet: string | undefined, place: Place): string | undefined {
  const range = last.col === Number.POSITIVE_INFINITY ? undefined : placeRange(first, last, place, sheet);
  if (!range) return undefined;
  const owner = sheet === undefined ? '' : quotedSheet(sheet);
  if (range.er !== Number.POSITIVE_INFINITY) return owner + nameOf(range);
  // Reports don't read whole columns of their own sheet.
  return owner ? `${owner}${columnName(range.sc)}:${columnName(range.ec)}` : undefined;
}

function writeBound(
  reference: FormulaReference,
  place: Place,
  writeSet: (reference: SetReference) => string | undefined,
): string | undefined {
  if (reference.kind === 'literal') {
    const { value = '' } = reference;
    return typeof value === 'string' ? `"${value.replaceAll('"', '""')}"` : String(value);
  }
  if (reference.kind === 'scalar') {
    const { runtimeRow, runtimeCol, runtimeKey } = reference;
    const { row, col } = parseCellKey(runtimeKey);
    const cell = place(runtimeRow ?? row, runtimeCol ?? col);
    return cell && cellName(cell.row, cell.col);
  }
  // Nothing is written for cells that aren't all in the file.
  return (reference.kind === 'set' && writeSet(reference)) || undefined;
}

const nameOf = (range: Rect) =>
  range.sr === range.er && range.sc === range.ec ? cellName(range.sr, range.sc) : rangeName(range);

/** The same areas in the file, as few as can be; none when it lacks some of their cells. */
function placed(areas: readonly Rect[], place: Place): Rect[] {
  const found: Rect[] = [];
  for (const area of areas) {
    const range = placeRange({ row: area.sr, col: area.sc }, { row: area.er, col: area.ec }, place);
    if (!range) return [];
    found.push(range);
  }
  const joined: Rect[] = [];
  for (const area of found.sort((one, other) => one.sc - other.sc || one.sr - other.sr)) {
    const last = joined.at(-1);
    if (last?.sc === area.sc && last.ec === area.ec && area.sr <= last.er + 1) last.er = Math.max(last.er, area.er);
    else joined.push(area);
  }
  return joined;
}

/** Nothing when the file lacks rows or columns between the two corners, or has them in another order. */
function placeRange(first: CellRef, last: CellRef, place: Place, sheet?: string): Rect | undefined {
  const [from, to] = [place(first.row, first.col, sheet), place(last.row, last.col, sheet)];
  if (!from || !to || to.row !== from.row + last.row - first.row || to.col !== from.col + last.col - first.col) {
    return undefined;
  }
  return { sr: from.row, sc: from.col, er: to.row, ec: to.col };
}
