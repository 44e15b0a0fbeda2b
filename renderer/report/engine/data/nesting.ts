import { Column } from '../../../kernel/frame/Column';
import type { RowGroups } from '../../../kernel/frame/Groupby';
import type { FieldRef, RegionPlan } from '../records';
import type { Axis } from './crossing';
import { filterRows } from './filter';
import { asSorted, groupBy, isMeasureColumn, totalsOf } from './group';
import { inverse } from './regionRows';
import { allRows, normalizeSortRules, orderByRank, type SortRule, sortedOrder } from './sort';
import { ReadonlyDataFrame } from './store';

/** The columns that a cross table within groups repeats, and for each record of the region the one that it belongs to. */
export interface ColumnKeys extends Axis {
  of: Int32Array;
}

/** What the lines of a group show in repeated columns: a record for each line and column that has data. */
interface Crossed {
  frame: ReadonlyDataFrame;
  table: Int32Array;
}

/** Sorts groups: their lines then stand in this order. */
function inOrder({ count, of, firstRows }: RowGroups, order: Int32Array): RowGroups {
  const places = inverse(order);
  return { count, of: of.map((group) => places[group]!), firstRows: order.map((group) => firstRows[group]!) };
}

/** Of a group's sort rules those on some of its fields, and those on totals. */
export function rulesFor(
  own: readonly FieldRef[],
  { dimensions, details, sort = [] }: RegionPlan,
  records: ReadonlyDataFrame,
) {
  const fields = [...dimensions, ...details];
  const names = new Set([...fields.map(({ field }) => field), ...records.fields]);
  const has = (list: readonly FieldRef[], rule: SortRule) => list.some(({ field }) => field === rule.field);
  return normalizeSortRules(sort, names).filter((rule) => has(own, rule) || !has(fields, rule));
}

export function columnKeysOf(
  records: ReadonlyDataFrame,
  dimensions: readonly FieldRef[],
  plan: RegionPlan,
): ColumnKeys {
  const { measures } = plan;
  const sort = rulesFor(dimensions, plan, records).filter(({ field }) => dimensions.some((own) => own.field === field));
  const found = groupBy(records, dimensions);
  const totals = totalsOf(records, found, dimensions, measures);
  const order = sortedOrder(asSorted(totals, dimensions, measures), dimensions, sort);
  const keys = order ? inOrder(found, order) : found;
  return { dimensions, frame: totalsOf(records, keys, dimensions, measures), of: keys.of };
}

const ROW = '\0row';

/**
 * The records of one group of the template, in lines: one for each of its values within each line of the group around it,
 * or one for each record of a list. Every total is computed from the records, never from other totals.
 */
export class NestedRows {
  /** The first line within each line of the group around it, and behind the last one their number. */
  readonly starts: Int32Array;
  /** The values that a line stands for, those of the groups around it first. */
  readonly keys: readonly FieldRef[];
  #frame: ReadonlyDataFrame | undefined;
  readonly #crossed = new Map<ColumnKeys, Crossed>();

  private constructor(
    readonly records: ReadonlyDataFrame,
    readonly lines: RowGroups,
    /** The place of each record among all of the region; nothing when they are all there. */
    readonly places: Int32Array | undefined,
    readonly measures: readonly FieldRef[],
    { keys, starts, frame }: { keys: readonly FieldRef[]; starts: Int32Array; frame?: ReadonlyDataFrame },
  ) {
    this.keys = keys;
    this.starts = starts;
    this.#frame = frame;
  }

  /** The whole region as one line. */
  static all(records: ReadonlyDataFrame, measures: readonly FieldRef[]): NestedRows {
    return new NestedRows(records, groupBy(records, []), undefined, measures, {
      keys: [],
      starts: Int32Array.of(0, 1),
    });
  }

  /** The same lines over the records that an inner group's own filter lets pass. */
  filtered({ filter, headerFilter = [] }: RegionPlan): NestedRows {
    if (!filter && headerFilter.length === 0) return this;
    const { records, places, lines, measures } = this;
    const numbered = records.with(new Map([[ROW, Column.of(records.rowCount, (row) => row)]]));
    const passed = filterRows(numbered, filter, ...headerFilter);
    const rows = Int32Array.from(passed.column(ROW)!.values as number[]);
    const of = rows.map((row) => lines.of[row]!);
    const firstRows = new Int32Array(lines.count);
    for (let row = of.length - 1; row >= 0; row--) firstRows[of[row]!] = row;
    const kept = { count: lines.count, of, firstRows };
    const totals = totalsOf(passed, kept, this.keys, measures);
    // A line that has lost all its records still has its name.
    const frame = new ReadonlyDataFrame(lines.count, records.fields, (field, source) =>
      (isMeasureColumn(field) ? totals : this.frame).column(field, source),
    );
    const keptPlaces = places ? rows.map((row) => places[row]!) : rows;
    return new NestedRows(passed, kept, keptPlaces, measures, { keys: this.keys, starts: this.starts, frame });
  }

  /** The lines of a group within this one. */
  within(own: readonly FieldRef[], plan: RegionPlan, isList: boolean): NestedRows {
    const { records, places, lines: outer, measures } = this;
    const keys = [...this.keys, ...own];
    const size = records.rowCount;
    const each = isList ? allRows(size) : undefined;
    const groups = each ? { count: size, of: each, firstRows: each } : sized(groupBy(records, keys), size);
    const values = each ? records : totalsOf(records, groups, keys, measures);
    // Listed fields keep the order of their records.
    const dimensions = own.filter((field) => plan.dimensions.includes(field));
    const sorted =
      sortedOrder(asSorted(values, own, measures), dimensions, rulesFor(own, plan, records)) ?? allRows(groups.count);
    const outerOf = (group: number) => outer.of[groups.firstRows[group]!]!;
    const order = orderByRank(sorted, outerOf, outer.count);
    const starts = new Int32Array(outer.count + 1);
    for (const group of order) starts[outerOf(group) + 1]!++;
    for (let line = 0; line < outer.count; line++) starts[line + 1]! += starts[line]!;
    const isInOrder = order.every((group, place) => group === place);
    return new NestedRows(records, isInOrder ? groups : inOrder(groups, order), places, measures, {
      keys,
      starts,
      frame: isInOrder ? values : each && records.take(order),
    });
  }

  /** One record for each line, with the totals of its records. */
  get frame(): ReadonlyDataFrame {
    this.#frame ??= totalsOf(this.records, this.lines, this.keys, this.measures);
    return this.#frame;
  }

  crossedBy(columns: ColumnKeys): Crossed {
    let crossed = this.#crossed.get(columns);
    if (!crossed) {
      const width = columns.frame.rowCount;
      const table = new Int32Array(this.lines.count * width).fill(-1);
      const firstRows: number[] = [];
      const of = this.lines.of.map((line, row) => {
        const place = line * width + columns.of[this.places ? this.places[row]! : row]!;
        if (table[place]! < 0) table[place] = firstRows.push(row) - 1;
        return table[place]!;
      });
      const pairs = { count: firstRows.length, of, firstRows: Int32Array.from(firstRows) };
      crossed = { frame: totalsOf(this.records, pairs, [...this.keys, ...columns.dimensions], this.measures), table };
      this.#crossed.set(columns, crossed);
    }
    return crossed;
  }
}

/** Where there are no records, there are no groups either. */
const sized = (groups: RowGroups, size: number): RowGroups =>
  size > 0 ? groups : { count: 0, of: new Int32Array(0), firstRows: new Int32Array(0) };
