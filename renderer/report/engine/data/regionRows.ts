import type { FieldRef, RegionPlan } from '../records';
import type { Crossings } from './crossing';
import { filterRows } from './filter';
import { asSorted, groupBy, totalsOf } from './group';
import { performJoin, unionAllSources } from './join';
import { placeSideBySide } from './sideBySide';
import { allRows, sortedOrder } from './sort';
import { type DataStore, ReadonlyDataFrame } from './store';
import { treeDfsReorder } from './tree';

export interface RegionRows {
  plan: RegionPlan;
  /** All records of the region: what its totals are computed from. */
  sourceRows: ReadonlyDataFrame;
  /** What it lists: its records, or one row for each group of them. */
  shown: ReadonlyDataFrame;
  /** Of a cross table that shares its rows with others. */
  crossings?: Crossings;
  /** For each record the listed row that it belongs to. */
  places(): Int32Array;
}

export const isRowDimension = (dimension: FieldRef): boolean => dimension.expansion !== 'right';

/** The records of a region: those of its sources side by side or one after the other, as far as its filters let pass. */
export function selectRows(plan: RegionPlan, store: DataStore): ReadonlyDataFrame {
  const { sourceId, join, dimensions, measures, details, filter, headerFilter } = plan;
  // A dataset may have been taken from the report since: its cells are empty, and the others show theirs.
  const main = store.has(sourceId) ? store.get(sourceId) : new ReadonlyDataFrame(0, [], () => undefined);
  const rows = join
    ? performJoin(join, main, store)
    : unionAllSources([...dimensions, ...measures, ...details], sourceId, main, store, separateFields(plan));
  return filterRows(rows, filter, ...(headerFilter ?? [])).withPeriods(store.dates);
}

/** Values that cells read of several sources under one name. What rows are grouped by is the same in all of them. */
function separateFields({ dimensions, measures, details }: RegionPlan): Set<string> {
  const values = [...measures, ...details].filter(({ field }) => !dimensions.some((own) => own.field === field));
  const isOfAnother = (one: FieldRef) =>
    values.some(({ field, source }) => field === one.field && source !== one.source);
  return new Set(values.filter(isOfAnother).map(({ field }) => field));
}

/** Groups records, adds them up and puts them in order. The order comes last, since it may follow a total. */
export function aggregateRegion(given: RegionPlan, records: ReadonlyDataFrame): RegionRows {
  const { plan, frame: sourceRows } = placeSideBySide(given, records);
  const { dimensions, measures, noAggregate, order = dimensions, sort, tree } = plan;
  // Groups within groups are each put in lines of their own.
  if (plan.children?.length) {
    return {
      plan,
      sourceRows,
      shown: sourceRows,
      places: () => allRows(sourceRows.rowCount),
    };
  }
  const [idField, parentField] = [tree?.idField, tree?.parentField].map((field) => String(field ?? ''));
  // Two nodes of one name are two rows.
  const keys = idField ? [...dimensions, { field: idField }, { field: parentField! }] : dimensions;
  const groups = noAggregate ? undefined : groupBy(sourceRows, keys);
  const rows = groups ? totalsOf(sourceRows, groups, keys, measures) : sourceRows;
  const sortedRows = sortedOrder(asSorted(rows, keys, measures), order, sort);
  const sorted = sortedRows ? rows.take(sortedRows) : rows;
  // Sorting puts siblings in order; any later step would tear the tree apart.
  const shown = idField && parentField ? treeDfsReorder(sorted, idField, parentField) : sorted;
  const places = () => {
    const place = sortedRows && inverse(sortedRows);
    return Int32Array.from({ length: sourceRows.rowCount }, (_, record) => {
      const row = groups ? groups.of[record]! : record;
      return place ? place[row]! : row;
    });
  };
  return { plan, sourceRows, shown, places };
}

/** From the rows of an order to their places in it. */
export function inverse(order: Int32Array): Int32Array {
  const places = new Int32Array(order.length);
  order.forEach((row, place) => {
    places[row] = place;
  });
  return places;
}
