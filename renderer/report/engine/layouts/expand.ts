import { isRowDimension, type RegionRows } from '../data/regionRows';
import { buildDimensionMerges, type DimensionRows, runsOf } from '../merges/dimensions';
import { rangeToRect } from '../read/validate';
import { CellSource, dimensionKey, type Filling } from './cell';
import { type LayoutContext, onceSource, type RegionExpansion, RegionWriter, repeats, rowsInRange } from './layout';

/** The row with the data stands once for each record, the rows around it once. */
export function expandRegion({ model, rows, range, startRow, shift, cells }: LayoutContext): RegionExpansion {
  const { plan, shown } = rows;
  const filling: Filling = { frame: shown, plan, runs: dimensionTree(rows) };
  const writer = new RegionWriter(cells, startRow);
  const templateRows = rowsInRange(model, range);
  const dataRow = templateRows.find(repeats);
  const merges = [];
  let groups: RegionExpansion['groups'];
  for (const row of templateRows) {
    if (row !== dataRow) {
      const sources = row.cells.map((cell) => onceSource(cell, row.index, cell.col + shift, rows));
      writer.put({ templateRow: row.index, sources });
      continue;
    }
    const shape = {
      templateRow: row.index,
      sources: row.cells.map((cell) => new CellSource(cell, row.index, cell.col + shift, filling)),
    };
    const repeated: DimensionRows = {
      frame: shown,
      dimensions: plan.dimensions,
      templateRows: [row.index, row.index],
      startRow: writer.nextRow,
      place: (column) => column + shift,
    };
    merges.push(...buildDimensionMerges(repeated, model.merges.map(rangeToRect)));
    groups = groupsOf(rows, writer.nextRow);
    for (let record = 0; record < shown.rowCount; record++) writer.put(shape, record);
  }
  return { nextRow: writer.nextRow, coordinates: writer.coordinates, merges, groups };
}

/** One group for each value of the outermost dimension. */
function groupsOf({ plan, shown }: RegionRows, startRow: number): RegionExpansion['groups'] {
  const outer = plan.dimensions.find(isRowDimension);
  if (!outer || plan.isImplicitList) return undefined;
  return [...runsOf(shown, [outer], { mayBeEmpty: true })].map(([first, last]) => [startRow + first, startRow + last]);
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
      for (const [first, last] of runs) beneath[first] = last - first;
      return [dimensionKey(level), beneath];
    }),
  );
}
