import type { Expression } from './expression';
import type { RowGroups } from './frame/Groupby';
import { amountOf, precision, tidySum } from './numbers';
import { isAbsent, isMissing } from './records';

/** What differs between the engines. */
export interface AggregationPolicy {
  /** Values that counts leave out. */
  isEmpty(value: unknown): boolean;
  /** What the smallest and the largest value are looked for among; nothing leaves a value out. */
  comparable(value: unknown): unknown;
  /** What sums and means are made of; nothing leaves a value out. */
  amount(value: unknown): number | undefined;
  /** By what different values are told apart; without it they are as they stand. */
  identity?(value: unknown): unknown;
  /** What numbers come to where there are none. */
  ofNothing: 0 | null;
}

/** The rows of a column in groups. One that stands for several rows has their number. */
interface Groups extends RowGroups {
  weights?: readonly number[];
}

type Aggregate = (values: readonly unknown[], groups: Groups, policy: AggregationPolicy) => unknown[];

function addUp(values: readonly unknown[], { of, count, weights }: Groups, { amount }: AggregationPolicy) {
  const sums = new Float64Array(count);
  const numbers = new Float64Array(count);
  for (let row = 0; row < values.length; row++) {
    const number = amount(values[row]);
    if (number === undefined) continue;
    const group = of[row]!;
    const weight = weights ? weights[row]! : 1;
    sums[group]! += number * weight;
    numbers[group]! += weight;
  }
  return { sums, numbers };
}

/** What numbers come to in each group, which has at least one there. */
const ofNumbers =
  (compute: (sum: number, count: number, group: number) => number) =>
  ({ sums, numbers }: ReturnType<typeof addUp>, { ofNothing }: AggregationPolicy): (number | null)[] =>
    Array.from(sums, (sum, group) => (numbers[group] === 0 ? ofNothing : compute(sum, numbers[group]!, group)));

const sum: Aggregate = (values, groups, policy) => ofNumbers(tidySum)(addUp(values, groups, policy), policy);

const meanOf = ofNumbers((total, count) => tidySum(total / count));
const mean: Aggregate = (values, groups, policy) => meanOf(addUp(values, groups, policy), policy);

const count: Aggregate = (values, { of, count: size, weights }, { isEmpty }) => {
  const counts = new Array<number>(size).fill(0);
  for (let row = 0; row < values.length; row++) {
    if (!isEmpty(values[row])) counts[of[row]!]! += weights ? weights[row]! : 1;
  }
  return counts;
};

const dcount: Aggregate = (values, { of, count: size }, { isEmpty, identity }) => {
  const seen = Array.from({ length: size }, () => new Set<unknown>());
  for (let row = 0; row < values.length; row++) {
    const value = values[row];
    if (!isEmpty(value)) seen[of[row]!]!.add(identity ? identity(value) : value);
  }
  return seen.map((distinct) => distinct.size);
};

/** Where there are numbers, a word among them is neither the smallest nor the largest. */
const extreme =
  (wins: (value: number, best: number) => boolean): Aggregate =>
  (values, { of, count: size }, { comparable }) => {
    const best = new Array<unknown>(size).fill(null);
    for (let row = 0; row < values.length; row++) {
      const value = comparable(values[row]);
      if (value === undefined) continue;
      const group = of[row]!;
      const known = best[group];
      const isNumber = typeof value === 'number';
      const isAlike = isNumber === (typeof known === 'number');
      if (known === null || (isAlike ? wins(value as number, known as number) : isNumber)) best[group] = value;
    }
    return best;
  };

const head: Aggregate = (values, { firstRows }) => Array.from(firstRows, (row) => values[row]);

const tail: Aggregate = (values, { of, count: size }) => {
  const last = new Array<unknown>(size).fill(undefined);
  for (let row = 0; row < values.length; row++) last[of[row]!] = values[row];
  return last;
};

/** Keeps a group empty when it holds nothing at all. */
const keepEmpty =
  (aggregate: Aggregate): Aggregate =>
  (values, groups, policy) => {
    const filled = count(values, groups, { ...policy, isEmpty: isAbsent });
    return aggregate(values, groups, policy).map((value, group) => (filled[group] === 0 ? null : value));
  };

/** The value in the middle of all rows, or the mean of the two that are. */
const median: Aggregate = (values, { of, count: size, weights }, { amount, ofNothing }) => {
  const numbers = Array.from({ length: size }, () => [] as [value: number, rows: number][]);
  for (let row = 0; row < values.length; row++) {
    const number = amount(values[row]);
    if (number !== undefined) numbers[of[row]!]!.push([number, weights ? weights[row]! : 1]);
  }
  return numbers.map((own) => {
    own.sort(([one], [other]) => one - other);
    const rows = own.reduce((total, [, weight]) => total + weight, 0);
    const at = (place: number) => {
      let passed = 0;
      return own.find(([, weight]) => {
        passed += weight;
        return place < passed;
      })![0];
    };
    return rows === 0 ? ofNothing : (at(Math.floor((rows - 1) / 2)) + at(Math.floor(rows / 2))) / 2;
  });
};

/** How far all rows are from their mean, each in the square. */
const variance: Aggregate = (values, groups, policy) => {
  const { sums, numbers } = addUp(values, groups, policy);
  const rows = groups.of;
  const squares = values.map((value, row) => {
    const number = policy.amount(value);
    return number === undefined ? undefined : (number - sums[rows[row]!]! / numbers[rows[row]!]!) ** 2;
  });
  const distances = addUp(squares, groups, { ...policy, amount: (square) => square as number | undefined });
  return ofNumbers((total, count) => total / count)(distances, policy);
};

const deviation: Aggregate = (values, groups, policy) =>
  variance(values, groups, policy).map((found) => found && Math.sqrt(found as number));

interface Aggregation {
  /** Of those that records and servers know. */
  code?: number;
  /** One result per group; nothing for what doesn't follow from the values of one column. */
  of: Aggregate | undefined;
  /** By what several of its results become one; nothing where they can't: a mean of means is none. */
  joined?: 'sum' | 'sumEmpty' | 'min' | 'max';
}

/** All ways in which several values become one. A new one is a line here, and the compiler names what else it needs. */
const AGGREGATIONS = {
  sum: { code: 1, of: sum, joined: 'sum' },
  count: { code: 2, of: count, joined: 'sum' },
  min: { code: 3, of: extreme((value, best) => value < best), joined: 'min' },
  max: { code: 4, of: extreme((value, best) => value > best), joined: 'max' },
  mean: { code: 5, of: mean },
  dcount: { code: 6, of: dcount },
  head: { code: 7, of: head },
  tail: { code: 8, of: tail },
  sumEmpty: { code: 9, of: keepEmpty(sum), joined: 'sumEmpty' },
  meanEmpty: { code: 10, of: keepEmpty(mean) },
  /** A weighted mean needs the columns of its formula: see `weightedMeans`. */
  weightMean: { code: 11, of: undefined },
  median: { of: median },
  variance: { of: variance },
  stddev: { of: deviation },
} as const satisfies Record<string, Aggregation>;

type Known = typeof AGGREGATIONS;

/** Those that records know. */
export type AggregationName = {
  [Name in keyof Known]: Known[Name] extends { code: number } ? Name : never;
}[keyof Known];
/** Those that follow from the values of one column. */
export type ColumnAggregation = Exclude<keyof Known, 'weightMean'>;

type Codes = { readonly [Name in AggregationName]: Known[Name]['code'] };
const codes = Object.fromEntries(
  Object.entries(AGGREGATIONS).flatMap(([name, entry]) => ('code' in entry ? [[name, entry.code]] : [])),
) as Codes;
const names = Object.keys(codes) as AggregationName[];
const aliases: Readonly<Record<string, AggregationName>> = { avg: 'mean', average: 'mean' };

export const cellAggType = {
  ...codes,
  AggDict: Object.fromEntries(names.map((name) => [codes[name], name])) as Readonly<Record<number, AggregationName>>,
  NameToNum: codes as Readonly<Record<AggregationName, number>>,
  ValidNames: new Set<string>(names),
  AliasMap: aliases,

  /** The name of an aggregation given by code, name or alias; nothing for "none", 0 and anything unknown. */
  resolveAggName(aggregate: unknown): AggregationName | undefined {
    if (typeof aggregate === 'number') return cellAggType.AggDict[aggregate];
    if (typeof aggregate !== 'string') return undefined;
    if (Object.hasOwn(aliases, aggregate)) return aliases[aggregate];
    if (/^\d+$/.test(aggregate)) return cellAggType.AggDict[Number(aggregate)];
    return cellAggType.ValidNames.has(aggregate) ? (aggregate as AggregationName) : undefined;
  },

  /** Whether somebody asks for one that nobody here knows, as a newer client may. Any other in its place would look right. */
  isUnknown: (aggregate: unknown): boolean =>
    !isMissing(aggregate) &&
    !['0', 'none'].includes(String(aggregate)) &&
    cellAggType.resolveAggName(aggregate) === undefined,
};

/** That of charts. Zero and false count as nothing here: saved dashboards show these counts. */
export const chartPolicy: AggregationPolicy = {
  isEmpty: (value) => isMissing(value) || value === 0 || value === false,
  // The earliest of some dates is none that was left empty.
  comparable: (value) => (isMissing(value) || Number.isNaN(value) ? undefined : value),
  // One that was not to be computed stays such.
  amount: (value) => (typeof value === 'number' ? value : amountOf(value)),
  ofNothing: 0,
};

/** One result per group. */
export const aggregateGroups = (
  name: ColumnAggregation,
  values: readonly unknown[],
  groups: Groups,
  policy: AggregationPolicy,
): unknown[] => AGGREGATIONS[name].of(values, groups, policy);

/** What several results of an aggregation come to together; without such a way the first one stays. One alone is as it is. */
export function joinGroups(
  name: AggregationName,
  results: readonly unknown[],
  groups: RowGroups,
  policy: AggregationPolicy,
): unknown[] {
  const sizes = new Uint32Array(groups.count);
  for (const group of groups.of) sizes[group]!++;
  return aggregateGroups(joinedBy(name) ?? 'head', results, groups, policy).map((joined, group) =>
    sizes[group] === 1 ? results[groups.firstRows[group]!] : joined,
  );
}

/** By which aggregation several results become one, if there is any. */
export const joinedBy = (name: AggregationName): Aggregation['joined'] => (AGGREGATIONS[name] as Aggregation).joined;

/**
 * The mean of a calculated column, weighted by what it is calculated from: its formula over the sums of the columns that it
 * names.
 */
export function weightedMeans(
  { names: columns, evaluate }: Expression,
  read: (column: string) => readonly unknown[],
  groups: RowGroups,
  policy: AggregationPolicy,
): unknown[] {
  const sums = new Map(columns.map((name) => [name, sum(read(name), groups, policy)]));
  return Array.from({ length: groups.count }, (_, group) => {
    const value = evaluate((name) => Number(sums.get(name)?.[group]));
    return Number.isFinite(value) ? precision(Number(value)) : null;
  });
}

/** One value for many. Each may stand for several rows. */
export const aggregateAll = (
  name: ColumnAggregation,
  values: readonly unknown[],
  policy: AggregationPolicy,
  weights?: readonly number[],
): unknown => aggregateGroups(name, values, { ...inOneGroup(values.length), weights }, policy)[0];

export const inOneGroup = (size: number): RowGroups => ({
  ...{ count: 1, of: new Int32Array(size), firstRows: Int32Array.of(0) },
});
