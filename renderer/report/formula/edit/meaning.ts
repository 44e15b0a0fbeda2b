import type { TemplateCell } from '../../../contracts/reportTemplate';
import type { Rect } from '../../../contracts/sheet';
import { cellName, columnName, holdsCell } from '../../../kernel/cells/addresses';
import { quoteSheetName } from '../../../kernel/cells/references';
import { getFormulaMetadata } from '../catalogue';
import type { FormulaSheet } from '../contracts';
import type { CellRef, FormulaNode } from '../syntax';
import type { FormulaDiagnostic } from './diagnose';
import { say } from './texts';

/**
 * Formulas that can be computed and yet mean something else than they seem to, since their template grows when it is filled:
 * other sheets are read as they are finished, and on each row of a list a cell is that row's own.
 */

/** A cell of a template, as the designer or the stored report has it. */
export interface DesignedCell extends CellRef {
  cell: Pick<TemplateCell, 'text' | 'formula' | 'binding' | 'expandDown' | 'expandRight' | 'expansion'>;
}

export interface DesignedSheet {
  name: string;
  cells: readonly DesignedCell[];
}

export const designedSheet = ({ name, reader }: FormulaSheet): DesignedSheet => ({
  name,
  cells: [...reader.iterateRange({ sr: 0, sc: 0, er: reader.rowCount - 1, ec: reader.colCount - 1 })].flatMap(
    ({ cells }) => cells as DesignedCell[],
  ),
});

const isBound = ({ cell }: DesignedCell) => Boolean(cell.binding?.field);
const growsDown = ({ cell }: DesignedCell) => cell.expandDown || /^(?:down|both)$/.test(cell.expansion ?? '');
const growsRight = ({ cell }: DesignedCell) => cell.expandRight || /^(?:right|both)$/.test(cell.expansion ?? '');
const textOf = ({ cell: { formula, text } }: DesignedCell) => String(formula ?? text ?? '');
const isLabel = (cell: DesignedCell) => !isBound(cell) && /^[^=]/.test(textOf(cell));

type Reference = Extract<FormulaNode, { kind: 'reference' | 'range' }>;
type Hint = FormulaDiagnostic & { severity: 'warning' };

const hint = ({ start, end }: FormulaNode, code: Hint['code'], message: string, label?: string): Hint => ({
  ...{ code, start, end, message, severity: 'warning' },
  suggestions: label === undefined ? [] : [{ label, replacement: label, replaceRange: { start, end } }],
});

function* nodesOf(node: FormulaNode): Iterable<FormulaNode> {
  yield node;
  if (node.kind === 'function') for (const argument of node.args) yield* nodesOf(argument);
  else if (node.kind === 'binary') yield* [...nodesOf(node.left), ...nodesOf(node.right)];
  else if (node.kind === 'unary') yield* nodesOf(node.argument);
}

/**
 * Whether other columns come in before what is referred to, or it is itself one of several. They move only what stands in
 * their rows.
 */
function movesRight(growing: CellRef, area: Rect, cells: readonly DesignedCell[]): boolean {
  if (growing.col >= area.sc) return area.sc === area.ec && holdsCell(area, growing.row, growing.col);
  const meant = cells.filter(({ row, col }) => holdsCell(area, row, col));
  return meant.length === 0 || meant.some(({ row }) => row === growing.row);
}

/** References to other sheets whose cells stand elsewhere as soon as there are other rows or columns. */
export function movingCells(
  formula: FormulaNode,
  text: string,
  sheetOf: (name: string) => DesignedSheet | undefined,
): Hint[] {
  return [...nodesOf(formula)].flatMap((node) => {
    if ((node.kind !== 'reference' && node.kind !== 'range') || node.sheetName === undefined) return [];
    const sheet = sheetOf(node.sheetName);
    if (!sheet) return [];
    const bound = sheet.cells.filter(isBound);
    const [first, last] = node.kind === 'range' ? [node.first, node.last] : [node.ref, node.ref];
    const area = { sr: first.row, sc: first.col, er: last.row, ec: last.col };
    const reference = text.slice(node.start, node.end);
    const movesSideways = (place: Rect) =>
      bound.some((cell) => growsRight(cell) && movesRight(cell, place, sheet.cells));
    const isCell = Number.isFinite(last.row) && Number.isFinite(last.col);
    const grown = bound.find(
      (cell) => (growsDown(cell) && cell.row <= last.row) || (growsRight(cell) && holdsCell(area, cell.row, cell.col)),
    );
    // A cell that is looked up by its name is looked for in its column.
    if (movesSideways(area) || (isCell && grown && movesSideways({ ...area, sr: 0, er: Number.POSITIVE_INFINITY }))) {
      const message = '“{reference}”是报表生成后的这一列，横向扩展的列数变化后内容就不同。请把要引用的列放在扩展列左侧';
      return [hint(node, 'MOVING_CELL', say(message, { reference }))];
    }
    if (!isCell || !grown) return [];
    const { example, isWhole } = exampleOf(node, sheet, grown);
    const message = say('“{reference}”是报表生成后的这一格，数据行数变化后内容就不同。请按名称查找，例如 {example}', {
      reference,
      example,
    });
    return [hint(node, 'MOVING_CELL', message, isWhole ? example : undefined)];
  });
}

/** Finds the same by its name: a total by the word beside it, a single row by what stands in its first cell. */
function exampleOf(node: Reference, { name, cells }: DesignedSheet, first: DesignedCell) {
  const { row, col } = node.kind === 'range' ? node.last : node.ref;
  const lines = (from: number, to = from) => `${quoteSheetName(name)}!${columnName(from)}:${columnName(to)}`;
  const labelOf = (line: number) => cells.find((cell) => cell.row === line && cell.col < col && isLabel(cell));
  const isTotal = (cell: DesignedCell) => cell.col === col && cell.row >= row && textOf(cell).startsWith('=');
  const total = cells.findLast((cell) => isTotal(cell) && labelOf(cell.row));
  const label = labelOf(row) ?? (total && labelOf(total.row));
  if (label && node.kind === 'reference') {
    const word = textOf(label).replaceAll('"', '""');
    return { example: `SUMIF(${lines(label.col)},"${word}",${lines(col)})`, isWhole: true };
  }
  const key = Math.min(first.col, col);
  return { example: `VLOOKUP("…",${lines(key, col)},${col - key + 1},0)`, isWhole: false };
}

/** Whether an argument is there for many values. */
function takesMany(name: string, place: number, count: number): boolean {
  const parameters = getFormulaMetadata(name)?.parameters ?? [];
  const parameter = parameters[place] ?? parameters.at(-1);
  // "MAX(H4,0)" is about this row alone.
  return parameter?.repeat ? count === 1 : /array/.test(parameter?.type ?? '');
}

/** "H4/SUM(H4)" in a list: on each row both are the value of that row. */
export function ownRowOnly(formula: FormulaNode, { cells }: DesignedSheet, own: CellRef): Hint[] {
  const inRow = cells.filter((cell) => cell.row === own.row && growsDown(cell));
  if (!inRow.some(isBound)) return [];
  const many = new Set<FormulaNode>();
  const nodes = [...nodesOf(formula)];
  for (const node of nodes) {
    if (node.kind !== 'function') continue;
    for (const [place, argument] of node.args.entries()) {
      if (takesMany(node.name, place, node.args.length)) many.add(argument);
    }
  }
  const plain = nodes.filter(
    (node): node is Extract<FormulaNode, { kind: 'reference' }> =>
      node.kind === 'reference' && node.sheetName === undefined && node.qualifiers.length === 0,
  );
  const dimension = inRow.find(({ cell }) => cell.binding?.role === 'dimension');
  return plain.flatMap((node) => {
    const { row, col } = node.ref;
    const isAlone = plain.some((other) => !many.has(other) && other.ref.row === row && other.ref.col === col);
    const grows = inRow.some((cell) => cell.row === row && cell.col === col && !growsRight(cell));
    if (!many.has(node) || !isAlone || !grows) return [];
    const [name, key] = [cellName(row, col), dimension ? cellName(dimension.row, dimension.col) : '!0'];
    const all = `${name}[${key}]`;
    return [hint(node, 'OWN_ROW', say('“{name}”在每一行都只是本行的值。所有行写作 {all}', { name, all }), all)];
  });
}
