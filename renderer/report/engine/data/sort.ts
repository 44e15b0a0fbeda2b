import type { ColumnCodes } from '../../../kernel/frame/Column';
import { askedAmount } from '../../../kernel/numbers';
import { mixesDays, plainDay } from '../../../kernel/periods';
import { compareValues } from '../../../kernel/textOrder';
import type { FieldRef } from '../records';
import { recordField } from './periods';
import type { ReadonlyDataFrame } from './store';

export interface SortRule {
  field: string;
  direction: 'asc' | 'desc';
}

type Dimension = Pick<FieldRef, 'field' | 'source' | 'sort'>;

interface SortKey extends SortRule {
  source?: string;
}

/**
 * The frame in the order of its dimensions and rules. Rows that agree in all of them keep their order, and a frame that
 * is in order comes back as it is.
 */
export function sortRows(
  frame: ReadonlyDataFrame,
  dimensions: readonly Dimension[],
  planSort: readonly Partial<SortRule>[] = [],
): ReadonlyDataFrame {
  const order = sortedOrder(frame, dimensions, planSort);
  return order ? frame.take(order) : frame;
}

/** The rows in their new order; nothing when they are in order. */
export function sortedOrder(
  frame: ReadonlyDataFrame,
  dimensions: readonly Dimension[],
  planSort: readonly Partial<SortRule>[] = [],
): Int32Array | undefined {
  const rules = normalizeSortRules(planSort, new Set([...dimensions.map(({ field }) => field), ...frame.fields]));
  const keys = sortKeys(dimensions, rules).flatMap(({ field, source, direction }) => {
    const column = frame.column(field, source);
    return column ? [rankedBy(column.codes, direction)] : [];
  });
  let order = allRows(frame.rowCount);
  // From the last key to the first: each pass keeps what the ones before it have put in order.
  while (keys.length > 0) {
    let key = keys.pop()!;
    while (keys.length > 0 && keys.at(-1)!.count * key.count <= frame.rowCount) key = within(keys.pop()!, key);
    order = orderByRank(order, key.rankOf, key.count);
  }
  return order.every((row, place) => row === place) ? undefined : order;
}

/** The rows of a frame as they stand. */
export function allRows(count: number): Int32Array {
  const rows = new Int32Array(count);
  for (let row = 0; row < count; row++) rows[row] = row;
  return rows;
}

function sortKeys(dimensions: readonly Dimension[], rules: readonly SortRule[]): SortKey[] {
  const directions = new Map(rules.map(({ field, direction }) => [field, direction]));
  const keys = dimensions.map(
    ({ field, source, sort }): SortKey => ({ field, source, direction: directions.get(field) ?? sort ?? 'asc' }),
  );
  if (dimensions.some(({ field }) => directions.has(field))) return keys;
  // Rules on other fields sort within the outer groups, and only the innermost dimension gives way to them.
  return [...keys.slice(0, -1), ...rules, ...keys.slice(-1)];
}

export const normalizeSortRules = (
  planSort: readonly Partial<SortRule>[],
  knownFields: ReadonlySet<string>,
): SortRule[] =>
  planSort.flatMap(({ field, direction }) => {
    const resolved = resolveSortField(field, knownFields);
    if (!resolved) return [];
    // A rule on dates puts the months and years of them in order, too.
    const periods = [...knownFields].filter((known) => known !== resolved && recordField(known) === resolved);
    return [resolved, ...periods].map((name) => ({ field: name, direction: direction === 'desc' ? 'desc' : 'asc' }));
  });

/** Stored rules may name a field with its source before it and the cell of its column behind it: "orders.amount_B3". */
export function sortFieldNames(name: string): string[] {
  const bare = name.slice(name.indexOf('.') + 1);
  const withoutCell = (text: string) => text.replace(/_[a-z]+\d+$/i, '');
  return [name, bare, withoutCell(name), withoutCell(bare)];
}

export function resolveSortField(field: unknown, knownFields: ReadonlySet<string>): string | null {
  if (field === undefined || field === null) return null;
  const name = String(field);
  return sortFieldNames(name).find((known) => knownFields.has(known)) ?? name;
}

/** A key by which rows are put in order: each has a rank, which is a number below `count`. */
interface RankedKey {
  rankOf(row: number): number;
  count: number;
}

function rankedBy(codes: ColumnCodes, direction: SortRule['direction']): RankedKey {
  const { ranks, count } = rankCodes(codes, direction);
  const ofRows = codes.codes;
  return { rankOf: (row) => ranks[ofRows[row]!]!, count };
}

/** Both keys as one: few ranks are counted in one pass over the rows. */
const within = (outer: RankedKey, inner: RankedKey): RankedKey => ({
  rankOf: (row) => outer.rankOf(row) * inner.count + inner.rankOf(row),
  count: outer.count * inner.count,
});

interface Ranks {
  ranks: Int32Array;
  count: number;
}

/** Frames of some rows share the texts of the whole one: a region that is repeated for thousands of values ranks them once. */
const known = new WeakMap<readonly string[], Ranks>();

/** The place of each code among all, equal for values that sort alike: distinct values are compared, not rows. */
function rankCodes({ texts }: ColumnCodes, direction: SortRule['direction']): Ranks {
  const ascending = known.get(texts) ?? rankTexts(texts);
  known.set(texts, ascending);
  const { ranks, count } = ascending;
  return { ranks: direction === 'desc' ? ranks.map((place) => count - 1 - place) : ranks, count };
}

function rankTexts(texts: readonly string[]): Ranks {
  const sortable = (mixesDays(texts) ? texts.map((text) => String(plainDay(text))) : texts).map(readSortable);
  const sorted = Int32Array.from(texts, (_, code) => code).sort((left, right) =>
    compareSortable(sortable[left]!, sortable[right]!),
  );
  const ranks = new Int32Array(texts.length);
  let rank = 0;
  sorted.forEach((code, place) => {
    if (place > 0 && compareSortable(sortable[sorted[place - 1]!]!, sortable[code]!) !== 0) rank++;
    ranks[code] = rank;
  });
  return { ranks, count: rank + 1 };
}

/** Rows by their rank, which is a number below `count`. Those of one rank keep their order. */
export function orderByRank(rows: Int32Array, rankOf: (row: number) => number, count: number): Int32Array<ArrayBuffer> {
  // Few rows are compared sooner than all ranks are counted.
  if (rows.length * 10 < count) return Int32Array.from([...rows].sort((one, other) => rankOf(one) - rankOf(other)));
  const starts = new Int32Array(count + 1);
  for (const row of rows) starts[rankOf(row) + 1]!++;
  for (let rank = 0; rank < count; rank++) starts[rank + 1]! += starts[rank]!;
  const sorted = new Int32Array(rows.length);
  for (const row of rows) sorted[starts[rankOf(row)]!++] = row;
  return sorted;
}

/** Empty values come first, then numbers, then texts. */
const readSortable = (text: string) => {
  const number = text === '' ? Number.NEGATIVE_INFINITY : (askedAmount(text) ?? Number.NaN);
  return { kind: text === '' ? 0 : Number.isNaN(number) ? 2 : 1, number, text };
};

type Sortable = ReturnType<typeof readSortable>;

/** The order of two values by their texts. */
export const compareTexts = (left: string, right: string): number =>
  compareSortable(readSortable(left), readSortable(right));

function compareSortable(left: Sortable, right: Sortable): number {
  if (left.kind !== right.kind) return left.kind - right.kind;
  if (left.kind === 2) return compareValues(left.text, right.text);
  return left.number === right.number ? 0 : left.number < right.number ? -1 : 1;
}
