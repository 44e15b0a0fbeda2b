/*
 * Turns records into output lines: one per record in a list, else one per combination of dimension
 * values. The lines are then sorted and, where both id fields are set, put in tree order. Leaves
 * hold positions in the whole frame, not in the part that is grouped.
 */
import { Column } from '../../../kernel/frame/Column';
import { groupBy } from '../../engine/data/group';
import { sortedOrder } from '../../engine/data/sort';
import type { ReadonlyDataFrame } from '../../engine/data/store';
import { TREE_DEPTH, TREE_DESCENDANTS, treeDfsReorder } from '../../engine/data/tree';
import type { FieldRef, RegionPlan } from '../../engine/records';
import { onlyRows } from '../intake/records';
import { totalOf } from '../values/aggregate';
import type { Leaf } from './trees';

/** The lines of a group in their order: its records, or those that agree in all dimensions together. */
export function sortedLeaves(
  frame: ReadonlyDataFrame,
  rows: readonly number[],
  dimensions: readonly FieldRef[],
  { measures, sort, order = dimensions as FieldRef[], tree }: Pick<RegionPlan, 'measures' | 'sort' | 'order' | 'tree'>,
  isList: boolean,
): Leaf[] {
  // Without records there is still one empty line if nothing divides the group, so its totals have
  // a place to stand.
  if (rows.length === 0) return dimensions.length === 0 && !isList ? [{ rows }] : [];
  const part = onlyRows(frame, rows);
  const [idField, parentField] = [tree?.idField, tree?.parentField].map((field) => String(field ?? ''));
  const isTree = Boolean(idField && parentField);
  let leaves: number[][];
  let lines = part;
  if (isList) leaves = rows.map((row) => [row]);
  else {
    // Two nodes of one name are two lines.
    const keys = isTree ? [...dimensions, { field: idField! }, { field: parentField! }] : dimensions;
    const { of, count, firstRows } = groupBy(part, keys);
    leaves = Array.from({ length: count }, () => []);
    of.forEach((group, place) => {
      leaves[group]!.push(rows[place]!);
    });
    // A measure is sorted by what its cell shows.
    const totals = measures
      .filter(({ field }) => !dimensions.some((dimension) => dimension.field === field))
      .map(({ field, source, aggregate }): [string, Column] => {
        const column = frame.column(field, source);
        return [field, Column.of(count, (line) => totalOf(column, leaves[line]!, aggregate))];
      });
    // The first record of each line stands for it, with totals in place of its measures. Reversing
    // lets the first of two measures on one field win, as a map keeps the last entry.
    lines = part.take(firstRows).with(new Map(totals.reverse()));
  }
  const sorted = sortedOrder(lines, order, sort);
  if (!isTree)
    return sorted ? Array.from(sorted, (line) => ({ rows: leaves[line]! })) : leaves.map((own) => ({ rows: own }));

  // Without a sort the lines keep the order they were found in.
  const places = sorted ?? Int32Array.from(leaves.keys());
  // Each line carries its number through the tree reorder, so its records can be found again
  // afterwards. In the order 2, 0, 1 the first row carries 2 and leads back to leaves[2], wherever
  // the tree puts it.
  const numbered = lines.take(places).with(new Map([[LINE, Column.of(places.length, (place) => places[place])]]));
  const inTree = treeDfsReorder(numbered, idField!, parentField!);
  const at = (name: string, place: number) => Number(inTree.column(name)?.at(place) ?? 0);
  return Array.from(leaves, (_, place) => ({
    rows: leaves[at(LINE, place)]!,
    depth: at(TREE_DEPTH, place),
    beneath: at(TREE_DESCENDANTS, place),
  }));
}

/**
 * Added beside the data columns, so no field that the tree step needs may have this name.
 */
const LINE = '__line';
