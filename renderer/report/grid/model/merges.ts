import type { CellStyle, Rect, SheetCell } from '../../../contracts/sheet';
import { rectOf } from '../../../kernel/cells/addresses';
import { eachCell } from './attributes';
import type { DataProxy } from './DataProxy';

/** The selected cells become one, which keeps the content and the look of the first. */
export function mergeSelection(data: DataProxy): void {
  const { range, multiple } = data.selector;
  if (!multiple) return;
  const area = rectOf(range);
  dropMerges(data, area);
  const anchor = data.rows.getCellOrNew(area.sr, area.sc);
  eachCell(range, (ri, ci) => {
    if (ri !== area.sr || ci !== area.sc) data.rows.removeCell(ri, ci);
  });
  addMerges(data, [area]);
  mergeStyle(data, anchor, { ...data.styles[anchor.styleRef ?? -1] });
}

/** All cells under a merge carry its look, for the borders at its far sides and for the day when it is undone. */
export function mergeStyle(data: DataProxy, anchor: SheetCell, style: CellStyle): void {
  if (Object.keys(style).length === 0) return;
  const styleRef = data.addStyle(style);
  anchor.styleRef = styleRef;
  eachCell(data.selector.range, (ri, ci) => {
    data.rows.getCellOrNew(ri, ci).styleRef = styleRef;
  });
}

export const unmergeSelection = (data: DataProxy): void => dropMerges(data, rectOf(data.selector.range));

/** Takes the merges away that share a cell with the range. */
export function dropMerges(data: DataProxy, range: Rect): void {
  const dropped = new Set(data.merges.query(range));
  if (dropped.size === 0) return;
  for (const { sr, sc } of dropped) reach(data.rows.getCellOrNew(sr, sc), undefined);
  data.merges.ranges = data.merges.ranges.filter((merge) => !dropped.has(merge));
}

export function addMerges(data: DataProxy, ranges: readonly Rect[]): void {
  if (ranges.length === 0) return;
  for (const range of ranges) reach(data.rows.getCellOrNew(range.sr, range.sc), range);
  data.merges.ranges = [...data.merges.ranges, ...ranges];
}

/** Whether a cell lies under a merge: nobody would see what stands there, and sums would count it. */
export function isCovered(data: DataProxy, ri: number, ci: number): boolean {
  const merge = data.merges.at(ri, ci);
  return merge !== undefined && (merge.sr !== ri || merge.sc !== ci);
}

/** A merge is told twice: in the sheet's list, and in its anchor. */
function reach(anchor: SheetCell, range: Rect | undefined): void {
  delete anchor.merge;
  delete anchor.rowSpan;
  delete anchor.colSpan;
  if (range) anchor.merge = [range.er - range.sr, range.ec - range.sc];
}

const isSingle = ({ sr, sc, er, ec }: Rect) => sr === er && sc === ec;

/**
 * The merges after rows or columns came or went. `before` holds the cells that were there: of a merge whose anchor went,
 * the content stands in the first cell that is left.
 */
export function relocateMerges(
  data: DataProxy,
  relocate: (range: Rect) => Rect | undefined,
  before: (ri: number, ci: number) => SheetCell | null | undefined,
): void {
  const { rows, merges } = data;
  const moved: Rect[] = [];
  for (const merge of merges.ranges) {
    const range = relocate(merge);
    if (!range) continue;
    const isSameSize = range.er - range.sr === merge.er - merge.sr && range.ec - range.sc === merge.ec - merge.sc;
    if (!isSameSize) {
      const known = rows.getCell(range.sr, range.sc);
      const former = before(merge.sr, merge.sc);
      if (!known?.merge && former && !known?.text) rows.setCell(range.sr, range.sc, former);
      reach(rows.getCellOrNew(range.sr, range.sc), isSingle(range) ? undefined : range);
    }
    if (!isSingle(range)) moved.push(range);
  }
  merges.ranges = moved;
}
