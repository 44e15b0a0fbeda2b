import type { CellLink, Rect, SheetCell, WarnRule } from '../../../contracts/sheet';
import { followCells, moved, type Relocation, shifted } from '../../../kernel/cells/references';
import { changesRows, type StructureChange } from '../../../kernel/cells/shift';

/** Cells that went elsewhere, and the way back. */
export interface Move {
  there: Relocation;
  back: Relocation;
}

type CellPlace = readonly [row: number, col: number];

export const moveOfChange = (change: StructureChange): Move => ({
  there: shifted(change),
  back: shifted(reverse(change)),
});

export const moveOfCells = (from: Rect, rows: number, columns: number): Move => {
  const to = { sr: from.sr + rows, sc: from.sc + columns, er: from.er + rows, ec: from.ec + columns };
  return { there: moved(from, rows, columns), back: moved(to, -rows, -columns) };
};

function reverse(change: StructureChange): StructureChange {
  const { type, index, n } = change;
  if (type === 'ir' || type === 'ic') return { type: changesRows(change) ? 'dr' : 'dc', index: index + n - 1, n };
  return { type: changesRows(change) ? 'ir' : 'ic', index: index - n + 1, n };
}

/** The cell with formulas and warnings that name the same cells as before; the cell itself where nothing changes. */
export function relocateCell(
  cell: SheetCell,
  relocate: Relocation,
  concerns: (sheet: string | undefined) => boolean,
): SheetCell {
  const followed = rewriteFormulas(cell, (formula) => followCells(formula, relocate, concerns));
  if (!cell.warn || !concerns(undefined)) return followed;
  const warn = cell.warn.map((rule) => withParams(rule, relocate));
  return warn.every((rule, place) => rule === cell.warn![place]) ? followed : { ...followed, warn };
}

/** A copy of a cell. What its warnings say of the cell itself, they say of the copy. */
export function withOwnWarnings(copy: SheetCell, [row, col]: CellPlace, [ri, ci]: CellPlace): SheetCell {
  return withWarnings(copy, (range) =>
    range.sr === row && range.sc === col ? { sr: ri, sc: ci, er: ri, ec: ci } : range,
  );
}

/** The cell with warnings that name other cells. */
export const withWarnings = (cell: SheetCell, relocate: Relocation): SheetCell =>
  cell.warn ? { ...cell, warn: cell.warn.map((rule) => withParams(rule, relocate)) } : cell;

export function rewriteFormulas(cell: SheetCell, rewrite: (formula: string) => string): SheetCell {
  const text = typeof cell.text === 'string' && cell.text.startsWith('=') ? rewrite(cell.text) : cell.text;
  const formula = cell.formula && rewrite(cell.formula);
  if (text === cell.text && formula === cell.formula) return cell;
  return formula === undefined ? { ...cell, text } : { ...cell, text, formula };
}

/** Links of cells to other sheets name these, too. */
export function rewriteLinks(cell: SheetCell, rename: (sheet: string) => string): SheetCell {
  const links = cell.links?.map((link) => {
    const name = link.type === 3 && 'url' in link ? rename(link.url) : undefined;
    return name === undefined || name === (link as { url: string }).url ? link : ({ ...link, url: name } as CellLink);
  });
  return links?.some((link, place) => link !== cell.links![place]) ? { ...cell, links } : cell;
}

/** A condition of a warning names a cell as row and column: "6:1". */
interface Condition {
  column?: unknown;
  params?: Condition[];
}

function withParams(rule: WarnRule, relocate: Relocation): WarnRule {
  const params = rule.filter?.params as Condition[] | undefined;
  const followed = params && relocateConditions(params, relocate);
  return followed === params ? rule : { ...rule, filter: { ...rule.filter, params: followed } as WarnRule['filter'] };
}

function relocateConditions(conditions: Condition[], relocate: Relocation): Condition[] {
  const followed = conditions.map((condition) => {
    const params = condition.params && relocateConditions(condition.params, relocate);
    const column = relocateReference(condition.column, relocate);
    if (params === condition.params && column === condition.column) return condition;
    return params ? { ...condition, column, params } : { ...condition, column };
  });
  return followed.every((condition, place) => condition === conditions[place]) ? conditions : followed;
}

function relocateReference(column: unknown, relocate: Relocation): unknown {
  const [, row, col] = (typeof column === 'string' && /^(\d+):(\d+)$/.exec(column)) || [];
  if (!row || !col) return column;
  const cell = relocate({ sr: Number(row), sc: Number(col), er: Number(row), ec: Number(col) });
  return cell ? `${cell.sr}:${cell.sc}` : '';
}

/**
 * Cells of one sheet that follow a change elsewhere: rows that came into another sheet, or its new name. It remembers
 * what it replaced, so that undoing the change brings back exactly that, also references that were lost.
 */
export class Follower {
  private readonly former = new WeakMap<SheetCell, SheetCell>();

  constructor(
    private readonly rewrite: (cell: SheetCell) => SheetCell,
    private readonly undone?: Follower,
    private readonly reverse: (cell: SheetCell) => SheetCell = (cell) => cell,
  ) {}

  /** Undoes this one, or does it again. */
  get back(): Follower {
    return new Follower(this.reverse, this, this.rewrite);
  }

  follow = (cell: SheetCell): SheetCell => {
    const followed = this.undone?.former.get(cell) ?? this.rewrite(cell);
    // The way back must also leave alone what stayed: it may name the place to which other cells came.
    if (followed !== cell || this.reverse(cell) !== cell) this.former.set(followed, cell);
    return followed;
  };
}

/** Formulas that follow another name of a sheet, or its end, and links that show it. */
export const nameFollower = (
  rewrite: (formula: string) => string,
  sheetName: (name: string) => string = (name) => name,
): Follower => new Follower((cell) => rewriteLinks(rewriteFormulas(cell, rewrite), sheetName));
