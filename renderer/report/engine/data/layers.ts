import type { RowGroups } from '../../../kernel/frame/Groupby';
import type { FieldRef } from '../records';
import { groupBy, totalsOf } from './group';
import { inverse, type RegionRows } from './regionRows';
import { allRows, orderByRank } from './sort';
import type { ReadonlyDataFrame } from './store';

/** The rows of a region in groups within groups: one layer for each dimension, the outermost first. */
export interface Layers {
  /** The region's rows, those of one group together. */
  frame: ReadonlyDataFrame;
  /** For each layer the group of each row, numbered from top to bottom. */
  groups: readonly RowGroups[];
  /** One record for each group of a layer, with the totals of its records. */
  totals(layer: number): ReadonlyDataFrame;
}

export function layersOf({ plan, shown, sourceRows, places }: RegionRows, dimensions: readonly FieldRef[]): Layers {
  const groupsOf = (frame: ReadonlyDataFrame) =>
    dimensions.map((_, layer) => groupBy(frame, dimensions.slice(0, layer + 1)));
  let frame = shown;
  let groups = groupsOf(shown);
  let moved: Int32Array | undefined;
  // Rows that follow a total or another field may stand away from their group.
  if (groups.some(({ of }) => of.some((group, row) => row > 0 && group < of[row - 1]!))) {
    const order = groups.reduceRight<Int32Array>(
      (rows, { of, count }) => orderByRank(rows, (row) => of[row]!, count),
      allRows(shown.rowCount),
    );
    frame = shown.take(order);
    groups = groupsOf(frame);
    moved = inverse(order);
  }
  const placeOfRecord = places();
  return {
    frame,
    groups,
    totals(layer) {
      const { of, count } = groups[layer]!;
      const groupOfRecord = placeOfRecord.map((row) => of[moved ? moved[row]! : row]!);
      const firstRows = new Int32Array(count).fill(-1);
      groupOfRecord.forEach((group, record) => {
        if (firstRows[group]! < 0) firstRows[group] = record;
      });
      return totalsOf(
        sourceRows,
        { count, of: groupOfRecord, firstRows },
        dimensions.slice(0, layer + 1),
        plan.measures,
      );
    },
  };
}
