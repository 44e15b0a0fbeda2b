/*
 * Lays out a region whose data rows simply repeat downwards. Template rows above the first
 * repeating row are put once, the repeating block is then written for each record of the
 * aggregated frame, and the rows below it follow once. One RegionWriter carries the next free
 * output row through these steps, so their order is the order of the output. Merges and groups are
 * worked out last, from the row at which the block began.
 */
import { isRowDimension, type RegionRows } from '../data/regionRows';
import { buildDimensionMerges, type DimensionRows, mergingFields, runsOf } from '../merges/dimensions';
import type { ModelRow } from '../read/model';
import { rangeToRect } from '../read/validate';
import { CellSource, dimensionKey, type Filling } from './cell';
import {
  type LayoutContext,
  onceSource,
  type RegionExpansion,
  RegionWriter,
  recordRows,
  repeats,
  rowsInRange,
} from './layout';

/** The row with the data stands once for each record, with those that its cells reach over. The rows around it stand once. */
export function expandRegion({ model, rows, range, startRow, shift, cells }: LayoutContext): RegionExpansion {
  const { plan, shown } = rows;
  const filling: Filling = { frame: shown, plan, runs: dimensionTree(rows) };
  const writer = new RegionWriter(cells, startRow);
  const templateRows = rowsInRange(model, range);
  const first = templateRows.findIndex(repeats);
  const repeated = first < 0 ? [] : recordRows(templateRows, first);
  const putOnce = (row: ModelRow) => {
    const sources = row.cells.map((cell) => onceSource(cell, row.index, cell.col + shift, rows));
    writer.put({ templateRow: row.index, sources });
  };
  // Without a repeating row `first` is -1: this slice is empty, nothing is repeated, and the loop
  // further down puts all rows once.
  for (const row of templateRows.slice(0, Math.max(0, first))) putOnce(row);
  const shapes = repeated.map(({ index, cells: templateCells }) => ({
    templateRow: index,
    sources: templateCells.map((cell) => new CellSource(cell, index, cell.col + shift, filling)),
  }));
  // Must be built before putRecords, which moves nextRow past the block: merges and groups both
  // count from this row.
  const lines: DimensionRows = {
    frame: shown,
    dimensions: mergingFields(plan),
    templateRows: [range.sr + first, range.sr + first + shapes.length - 1],
    startRow: writer.nextRow,
    place: (column) => column + shift,
  };
  writer.putRecords(shapes, shown.rowCount);
  for (const row of templateRows.slice(Math.max(0, first) + shapes.length)) putOnce(row);
  const hasData = first >= 0;
  return {
    nextRow: writer.nextRow,
    coordinates: writer.coordinates,
    merges: hasData ? [...buildDimensionMerges(lines, model.merges.map(rangeToRect))] : [],
    groups: hasData ? groupsOf(rows, lines.startRow, shapes.length) : undefined,
  };
}

/** One group for each value of the outermost dimension. */
function groupsOf({ plan, shown }: RegionRows, startRow: number, height: number): RegionExpansion['groups'] {
  const outer = plan.dimensions.find(isRowDimension);
  if (!outer || plan.isImplicitList) return undefined;
  // Runs are record indexes, so they are scaled by the block's height: with startRow 10 and height
  // 2, records 1 to 2 stand in rows 12 to 15.
  return [...runsOf(shown, [outer], { mayBeEmpty: true })].map(([first, last]) => [
    startRow + first * height,
    startRow + (last + 1) * height - 1,
  ]);
}

/**
 * A tree report without ids takes its dimensions for levels: the first row of a value folds those that repeat it. The
 * innermost dimension has nothing beneath it.
 */
function dimensionTree({ plan, shown }: RegionRows): Filling['runs'] {
  const levels = plan.dimensions.filter(isRowDimension);
  if (!plan.tree || plan.tree.idField || plan.tree.parentField || levels.length < 2) return undefined;
  return new Map(
    levels.slice(0, -1).map((level, place) => {
      const beneath = new Int32Array(shown.rowCount);
      const runs = runsOf(shown, levels.slice(0, place + 1), {
        mayBeEmpty: plan.tree!.includeEmpty === true,
        whole: true,
      });
      // Only the first row of a run gets a count: a run over records 4 to 6 writes 2 at record 4,
      // and a run of one row leaves 0.
      for (const [first, last] of runs) beneath[first] = last - first;
      return [dimensionKey(level), beneath];
    }),
  );
}
