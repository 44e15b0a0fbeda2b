import type { FieldRef } from '../records';
import { asSorted, groupBy, totalsOf } from './group';
import { inverse, isRowDimension, type RegionRows } from './regionRows';
import { normalizeSortRules, type SortRule, sortedOrder } from './sort';
import type { ReadonlyDataFrame } from './store';

/** One side of a cross table: a record for each of its keys, in order, with the totals of all that belong to the key. */
export interface Axis {
  dimensions: readonly FieldRef[];
  frame: ReadonlyDataFrame;
}

export interface Crossings {
  down: Axis;
  across: Axis;
  /** One record for each pair of keys that has data. */
  frame: ReadonlyDataFrame;
  /** The record of each pair, one key of `down` after the other; -1 where there are no data. */
  table: Int32Array;
}

export function crossRows({ plan, sourceRows }: RegionRows): Crossings {
  const { dimensions, measures, sort = [] } = plan;
  const rules = normalizeSortRules(sort, new Set([...dimensions.map(({ field }) => field), ...sourceRows.fields]));
  const acrossDimensions = dimensions.filter((dimension) => !isRowDimension(dimension));
  const isAcross = ({ field }: SortRule) => acrossDimensions.some((dimension) => dimension.field === field);

  const axisOf = (keys: FieldRef[], keyRules: SortRule[]) => {
    const groups = groupBy(sourceRows, keys);
    const totals = totalsOf(sourceRows, groups, keys, measures);
    const order = sortedOrder(asSorted(totals, keys, measures), keys, keyRules);
    const place = order && inverse(order);
    return {
      dimensions: keys,
      frame: order ? totals.take(order) : totals,
      placeOf: (row: number) => (place ? place[groups.of[row]!]! : groups.of[row]!),
    };
  };
  const down = axisOf(
    dimensions.filter(isRowDimension),
    rules.filter((rule) => !isAcross(rule)),
  );
  const across = axisOf(acrossDimensions, rules.filter(isAcross));

  const pairs = groupBy(sourceRows, dimensions);
  const width = across.frame.rowCount;
  const table = new Int32Array(down.frame.rowCount * width).fill(-1);
  pairs.firstRows.forEach((row, pair) => {
    table[down.placeOf(row) * width + across.placeOf(row)] = pair;
  });
  return { down, across, frame: totalsOf(sourceRows, pairs, dimensions, measures), table };
}
