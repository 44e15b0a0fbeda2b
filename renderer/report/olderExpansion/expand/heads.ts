import { growsRight } from '../../engine/analyze/groups';
import type { SortRule } from '../../engine/data/sort';
import type { ReadonlyDataFrame } from '../../engine/data/store';
import type { ColumnPlaces } from '../../engine/layouts/ColumnPlaces';
import { innerGroups } from '../../engine/layouts/nested';
import type { FieldRef, RegionPlan } from '../../engine/records';
import type { SheetWriter } from './SheetWriter';
import { sortedLeaves } from './sortedRows';
import { createTree, type Member } from './trees';

/** The values across that a table has a column for, and for each record the one that it belongs to. */
export interface Heads {
  columns: readonly Member[];
  columnOf: ReadonlyMap<number, Member>;
}

export function headsOf(
  { allAcross }: SheetWriter,
  frame: ReadonlyDataFrame,
  rows: readonly number[],
  across: readonly FieldRef[],
  { measures, sort }: { measures: RegionPlan['measures']; sort: SortRule[] },
): Heads {
  const ownSort = sort.filter(({ field }) => across.some((dimension) => dimension.field === field));
  const leaves = sortedLeaves(frame, rows, across, { measures, sort: ownSort }, false);
  const columns =
    leaves.length > 0 ? createTree(frame, across, leaves, { within: allAcross, isSorted: true }).leaves() : [];
  for (const [place, column] of columns.entries()) column.standsAt(place);
  return { columns, columnOf: new Map(columns.flatMap((column) => column.rows.map((row) => [row, column] as const))) };
}

/** What groups within groups have in common: each line of an inner one has its columns where all others have them. */
export interface Nest {
  heads: ReadonlyMap<RegionPlan, Heads>;
  places: ColumnPlaces;
}

/** The heads of each group: its own, or those of the group around it. What stands around tables follows the first one. */
export function headsWithin(outer: RegionPlan, read: (plan: RegionPlan) => Heads | undefined): Map<RegionPlan, Heads> {
  const found = new Map<RegionPlan, Heads>();
  const use = (plan: RegionPlan, heads: Heads): void => {
    found.set(plan, heads);
    for (const child of innerGroups(plan)) if (!found.has(child) && child.measures.some(growsRight)) use(child, heads);
  };
  const visit = (plan: RegionPlan): Heads | undefined => {
    const inner = innerGroups(plan).map(visit);
    const heads = inner.find(Boolean) ?? read(plan);
    if (heads) use(plan, heads);
    return heads;
  };
  visit(outer);
  return found;
}
