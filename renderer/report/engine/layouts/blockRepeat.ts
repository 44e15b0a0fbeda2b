/*
 * Writes a region as a stack of whole blocks, one for each record shown, and copies the merges
 * inside it along with each block. Returns undefined for a plan of another layout.
 */
import { holdsRange } from '../../../kernel/cells/addresses';
import { rangeToRect } from '../read/validate';
import { CellSource } from './cell';
import { type LayoutContext, type RegionExpansion, RegionWriter, rowsInRange } from './layout';

/**
 * A negative record makes CellSource.textOf give null for bound cells, while fixed text still
 * appears.
 */
const NO_RECORD = -1;

/** All rows of the region stand once for each record. Without any, the empty block shows what would be there. */
export function expandBlockRepeat(context: LayoutContext): RegionExpansion | undefined {
  const { model, rows, range, startRow, shift, cells } = context;
  if (rows.plan.layout !== 'blockRepeat') return undefined;
  const { plan, shown } = rows;
  const writer = new RegionWriter(cells, startRow);
  const shapes = rowsInRange(model, range).map(({ index, cells: templateCells }) => ({
    templateRow: index,
    sources: templateCells.map(
      (cell) => new CellSource(cell, index, cell.col + shift, { frame: shown, plan, keyedByItem: true }),
    ),
  }));
  const records = shown.rowCount > 0 ? shown.rowCount : 1;
  for (let record = 0; record < records; record++) {
    for (const shape of shapes) writer.put(shape, shown.rowCount > 0 ? record : NO_RECORD);
  }

  const consumed = model.merges.filter((merge) => holdsRange(range, rangeToRect(merge)));
  const merges = consumed.map(rangeToRect).flatMap(({ sr, sc, er, ec }) =>
    Array.from({ length: records }, (_, record) => {
      // Subtracting range.sr lets template rows be added directly. With startRow 5, three rows
      // from range.sr 4 and record 2, top is 5 + 6 - 4 = 7, so a merge of rows 4 to 5 lands on 11
      // to 12.
      const top = startRow + record * shapes.length - range.sr;
      return { sr: top + sr, sc, er: top + er, ec };
    }),
  );
  return {
    nextRow: writer.nextRow,
    coordinates: writer.coordinates,
    merges: merges.map(({ sc, ec, ...merge }) => ({ ...merge, sc: sc + shift, ec: ec + shift })),
    consumedMerges: new Set(consumed),
  };
}
