import type { SheetCell, TreeCellMeta } from '../../../contracts/sheet';
import type { DataProxy } from './DataProxy';

const COLUMNS = 2;
const DEFAULT_ICONS = { fold: 'fa fa-minus-square-o', unfold: 'fa fa-plus-square-o' };

/** Whether what belongs to a tree cell shows: the rows below it, or the columns beside it. */
export function isUnfolded(data: DataProxy, ri: number, ci: number): boolean {
  const tree = data.getCell(ri, ci)?.tree;
  if (!tree) return true;
  // Opening a node opens all below it. In a provider's rows only the band tells so.
  return tree.isUnfold || (tree.type !== COLUMNS && data.rows.isShownAnew(ri));
}

/** The class of the icon that a tree cell shows, in an order of its own for columns; nothing where it has none. */
export function treeIcon(data: DataProxy, ri: number, ci: number): string | undefined {
  const tree = data.getCell(ri, ci)?.tree;
  if (!tree?.icon || tree.expand < 1) return undefined;
  const isFirst = isUnfolded(data, ri, ci) !== (tree.type === COLUMNS);
  return isFirst ? tree.foldIcon || DEFAULT_ICONS.fold : tree.unfoldIcon || DEFAULT_ICONS.unfold;
}

/** Shows or hides what belongs to a tree cell, however much that is. */
export function setUnfolded(data: DataProxy, ri: number, ci: number, unfolded: boolean): void {
  const tree = data.getCell(ri, ci)?.tree;
  if (!tree || tree.expand < 1) return;
  data.changeData(() => {
    setTree(data, ri, ci, { isUnfold: unfolded });
    if (tree.type === COLUMNS) foldColumns(data, ci, tree.expand, unfolded);
    else foldRows(data, ri, tree.expand, unfolded);
  });
}

const setTree = (data: DataProxy, ri: number, ci: number, change: Partial<TreeCellMeta>) => {
  const cell = data.rows.getCellOrNew(ri, ci);
  cell.tree = { ...cell.tree!, ...change };
};

function foldRows(data: DataProxy, ri: number, count: number, unfolded: boolean): void {
  const last = Math.min(ri + count, data.rows.len - 1);
  data.rows.setHide(ri + 1, !unfolded, last);
  eachTree(data, (row, column, { type, isUnfold }) => {
    if (type !== COLUMNS && row > ri && row <= last && isUnfold !== unfolded)
      setTree(data, row, column, { isUnfold: unfolded });
  });
}

/** Columns of a folded node inside stay hidden. */
function foldColumns(data: DataProxy, ci: number, count: number, unfolded: boolean): void {
  const last = Math.min(ci + count, data.cols.len - 1);
  data.cols.setHide(ci + 1, !unfolded, last);
  eachTree(data, (_, column, { type, isUnfold, expand }) => {
    if (type === COLUMNS && column > ci && column <= last && !isUnfold)
      data.cols.setHide(column + 1, true, column + expand);
  });
}

function eachTree(data: DataProxy, visit: (ri: number, ci: number, tree: TreeCellMeta) => void): void {
  data.rows.each((ri) => {
    data.rows.eachCells(ri, (ci, { tree }: SheetCell) => {
      if (tree && tree.expand > 0) visit(ri, ci, tree);
    });
  });
}
