import type { RowGroups } from './frame/Groupby';
import { amountOf, tidySum } from './numbers';
import { isAbsent, isMissing } from './records';

/** The aggregation codes of records, by name. */
const CODES = {
  sum: 1,
  count: 2,
  min: 3,
  max: 4,
  mean: 5,
  dcount: 6,
  head: 7,
  tail: 8,
  sumEmpty: 9,
  meanEmpty: 10,
  weightMean: 11,
} as const;

export type AggregationName = keyof typeof CODES;

const names = Object.keys(CODES) as AggregationName[];
const aliases: Readonly<Record<string, AggregationName>> = { avg: 'mean', average: 'mean' };

export const cellAggType = {
  ...CODES,
  AggDict: Object.fromEntries(names.map((name) => [CODES[name], name])) as Readonly<Record<number, AggregationName>>,
  NameToNum: CODES as Readonly<Record<AggregationName, number>>,
  ValidNames: new Set<string>(names),
  AliasMap: aliases,

  /** The name of an aggregation given by code, name or alias; nothing for "none", 0 and anything unknown. */
  resolveAggName(aggregate: unknown): AggregationName | undefined {
    if (typeof aggregate === 'number') return cellAggType.AggDict[aggregate];
    if (typeof aggregate !== 'string') return undefined;
    if (Object.hasOwn(aliases, aggregate)) return aliases[aggregate];
    return cellAggType.ValidNames.has(aggregate) ? (aggregate as AggregationName) : undefined;
  },
};

/** What differs between the engines. */
export interface AggregationPolicy {
  /** Values that counts leave out. */
  isEmpty(value: unknown): boolean;
  /** What the smallest and the largest value are looked for among; nothing leaves a value out. */
  comparable(value: unknown): unknown;
}

/** That of charts. Zero and false count as nothing here: saved dashboards show these counts. */
export const chartPolicy: AggregationPolicy = {
  isEmpty: (value) => isMissing(value) || value === 0 || value === false,
  comparable: (value) => (value === null || Number.isNaN(value) ? undefined : value),
};

type Aggregate = (values: readonly unknown[], groups: RowGroups, policy: AggregationPolicy) => unknown[];

/** Numbers take part in sums and means, also those that came as texts; one that was not to be computed stays such. */
function addUp(values: readonly unknown[], { of, count }: RowGroups) {
  const sums = new Float64Array(count);
  const numbers = new Uint32Array(count);
  for (let row = 0; row < values.length; row++) {
    const value = values[row];
    const number = typeof value === 'number' ? value : amountOf(value);
    if (number === undefined) continue;
    const group = of[row]!;
    sums[group]! += number;
    numbers[group]!++;
  }
  return { sums, numbers };
}

const sum: Aggregate = (values, groups) => Array.from(addUp(values, groups).sums, tidySum);

const mean: Aggregate = (values, groups) => {
  const { sums, numbers } = addUp(values, groups);
  return Array.from(sums, (total, group) => (numbers[group] === 0 ? 0 : tidySum(total / numbers[group]!)));
};

const count: Aggregate = (values, groups, { isEmpty }) => {
  const counts = new Array<number>(groups.count).fill(0);
  for (let row = 0; row < values.length; row++) if (!isEmpty(values[row])) counts[groups.of[row]!]!++;
  return counts;
};

const dcount: Aggregate = (values, groups, { isEmpty }) => {
  const seen = Array.from({ length: groups.count }, () => new Set<unknown>());
  for (let row = 0; row < values.length; row++) if (!isEmpty(values[row])) seen[groups.of[row]!]!.add(values[row]);
  return seen.map((distinct) => distinct.size);
};

const extreme =
  (wins: (value: number, best: number) => boolean): Aggregate =>
  (values, groups, { comparable }) => {
    const best = new Array<unknown>(groups.count).fill(null);
    for (let row = 0; row < values.length; row++) {
      const value = comparable(values[row]);
      const group = groups.of[row]!;
      if (value === undefined) continue;
      if (best[group] === null || wins(value as number, best[group] as number)) best[group] = value;
    }
    return best;
  };

const head: Aggregate = (values, groups) => Array.from(groups.firstRows, (row) => values[row]);

const tail: Aggregate = (values, groups) => {
  const last = new Array<unknown>(groups.count).fill(undefined);
  for (let row = 0; row < values.length; row++) last[groups.of[row]!] = values[row];
  return last;
};

/** Keeps a group empty when it holds nothing at all. */
const keepEmpty =
  (aggregate: Aggregate): Aggregate =>
  (values, groups, policy) => {
    const filled = count(values, groups, { ...policy, isEmpty: isAbsent });
    return aggregate(values, groups, policy).map((value, group) => (filled[group] === 0 ? null : value));
  };

const aggregates: Record<Exclude<AggregationName, 'weightMean'>, Aggregate> = {
  sum,
  count,
  min: extreme((value, best) => value < best),
  max: extreme((value, best) => value > best),
  mean,
  dcount,
  head,
  tail,
  sumEmpty: keepEmpty(sum),
  meanEmpty: keepEmpty(mean),
};

/** One result per group. */
export function aggregateGroups(
  name: keyof typeof aggregates,
  values: readonly unknown[],
  groups: RowGroups,
  policy: AggregationPolicy,
): unknown[] {
  return aggregates[name](values, groups, policy);
}

export type CalcMethods = Record<AggregationName, (lists: readonly (readonly unknown[])[]) => unknown[]>;

/** The aggregates over lists of values that are groups already: one result per list. */
export function createCalcMethods(policy: AggregationPolicy): CalcMethods {
  const each = (name: keyof typeof aggregates) => (lists: readonly (readonly unknown[])[]) =>
    lists.map((values) => aggregates[name](values, oneGroup(values.length), policy)[0]);
  return {
    sum: each('sum'),
    count: each('count'),
    min: each('min'),
    max: each('max'),
    mean: each('mean'),
    dcount: each('dcount'),
    head: ([first = []]) => each('head')([first]),
    tail: ([first = []]) => each('tail')([first]),
    sumEmpty: each('sumEmpty'),
    meanEmpty: each('meanEmpty'),
    // A weighted mean needs the columns of its formula; whoever groups the rows computes it.
    weightMean: (lists) => [...lists],
  };
}

const oneGroup = (size: number): RowGroups => ({ count: 1, of: new Int32Array(size), firstRows: Int32Array.of(0) });
