/*
 * Lays out items as cards in a fixed number of columns. The capacity of a page is worked out
 * first, then getColumnSlot gives each item its place, from which its output rows, its columns and
 * its merges follow. The result also carries the template column of each output column and the
 * paging data, so that widths and page breaks can follow the same layout.
 */
import type { Rect, RepeatRows } from '../../../contracts/sheet';
import type { Json } from '../../../contracts/widget';
import { holdsRange } from '../../../kernel/cells/addresses';
import { CoordinateMap } from '../merges/CoordinateMap';
import { present } from '../read/styles';
import { rangeToRect } from '../read/validate';
import { CellSource } from './cell';
import { type LayoutContext, type RegionExpansion, rowsInRange } from './layout';
import {
  type ColumnsRuntimeConfig,
  getColumnSlot,
  normalizeColumnsRuntimeConfig,
  type PageCapacity,
  resolveColumnPageCapacity,
} from './pageCapacity';

/** Items such as address labels stand in several columns, and each page begins with a new row of them. */
export function expandColumns(context: LayoutContext): RegionExpansion | undefined {
  const { model, rows, range, startRow, shift, cells } = context;
  const { plan, shown } = rows;
  if (plan.layout !== 'columns' || !plan.columns) return undefined;
  const config = normalizeColumnsRuntimeConfig(plan.columns);
  const templateRows = rowsInRange(model, range);
  const count = shown.rowCount;
  // The rows above the region count too, which is why the first page may hold fewer items than the
  // others.
  const capacity = resolveColumnPageCapacity(plan.columns, { groupRows: model.rows, range, count, startRow });
  // The distance from one card to the next, gap included. Two columns and a gap of one give 3, so
  // slot 2 starts 6 columns to the right.
  const width = range.ec - range.sc + 1 + config.itemGapCols;
  const height = templateRows.length + config.itemGapRows;

  const filling = { frame: shown, plan, keyedByItem: true };
  // The sources depend on the slot alone, so they are built once for each slot and shared by all
  // items in it.
  const shapes = Array.from({ length: config.count }, (_, slot) =>
    templateRows.map(({ index, cells: templateCells }) => ({
      templateRow: index,
      sources: templateCells.map((cell) => new CellSource(cell, index, cell.col + shift + slot * width, filling)),
    })),
  );
  const consumed = model.merges.filter((merge) => holdsRange(range, rangeToRect(merge)));
  const templateMerges = consumed.map(rangeToRect);

  const coordinates = new CoordinateMap();
  const merges: RegionExpansion['merges'] = [];
  let nextRow = startRow;
  for (let item = 0; item < count; item++) {
    const { rowSlot, colSlot, pageRowOffset } = getColumnSlot(item, config, capacity);
    // pageRowOffset counts the item rows of earlier pages. With startRow 1, a height of 3 and 6
    // rows on the first page, the second page begins at 1 + 6 * 3 = 19.
    const top = startRow + (pageRowOffset + rowSlot) * height;
    shapes[colSlot]!.forEach((shape, place) => {
      cells.putRow(top + place, shape, item);
      // The first column is never shorter than the others, so that it has every row.
      if (colSlot === 0) coordinates.add(shape.templateRow, top + place);
    });
    const left = shift + colSlot * width;
    for (const { sr, sc, er, ec } of templateMerges) {
      merges.push({ sr: top + sr - range.sr, sc: sc + left, er: top + er - range.sr, ec: ec + left });
    }
    // The last item need not be the lowest, as a last column may be short when items run down. The
    // gap below the last card is left out, and without items nextRow stays at startRow.
    nextRow = Math.max(nextRow, top + templateRows.length);
  }
  return {
    nextRow,
    coordinates,
    merges,
    consumedMerges: new Set(consumed),
    ...columnsAndPages(plan.columns, { config, capacity, range, startRow, width, height }),
  };
}

interface Cards {
  config: ColumnsRuntimeConfig;
  capacity: PageCapacity;
  range: Rect;
  startRow: number;
  /** Of a card, with the gap behind it. */
  width: number;
  /**
   * Includes the gap below the card, so it serves as blockRowStride.
   */
  height: number;
}

/** The template column of each column of cards, and how the preview finds their pages. */
export const columnsAndPages = (
  { repeatRowHead, repeatRowFoot }: Json,
  { config, capacity, range, startRow, width, height }: Cards,
): Pick<RegionExpansion, 'columns' | 'columnsPaging'> => ({
  columns: Array.from({ length: config.count * width - config.itemGapCols }, (_, place) => range.sc + (place % width)),
  columnsPaging: present({
    ...capacity,
    startRow,
    blockRowStride: height,
    itemGapRows: config.itemGapRows || undefined,
    repeatRowHead: repeatRowHead as RepeatRows,
    repeatRowFoot: repeatRowFoot as RepeatRows,
  }),
});
