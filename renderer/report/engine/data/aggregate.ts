import type { CellValue } from '../../../contracts/sheet';
import {
  type AggregationPolicy,
  aggregateGroups as aggregate,
  type ColumnAggregation,
  cellAggType,
} from '../../../kernel/aggregation';
import { readDate } from '../../../kernel/dates';
import type { Column } from '../../../kernel/frame/Column';
import type { RowGroups } from '../../../kernel/frame/Groupby';
import { amountOf } from '../../../kernel/numbers';
import { isMissing, ownValue } from '../../../kernel/records';

export const isEmpty = isMissing;

/** Beside numbers null and the empty text count as 0. */
const countedNumber = (value: unknown): number | undefined =>
  value === null || value === '' ? 0 : typeof value === 'boolean' ? Number(value) : amountOf(value);

const figures: AggregationPolicy = {
  isEmpty,
  comparable: countedNumber,
  amount: countedNumber,
  ofNothing: 0,
};
const ofAllRows: AggregationPolicy = { ...figures, isEmpty: () => false, amount: (value) => countedNumber(value) ?? 0 };

/** Names with rules of their own. The others are those of dashboards, and what nobody knows is a sum. */
const OWN_NAMES: Readonly<Record<string, readonly [ColumnAggregation, AggregationPolicy]>> = {
  sum: ['sum', figures],
  avg: ['mean', ofAllRows],
  average: ['mean', ofAllRows],
  min: ['min', figures],
  max: ['max', figures],
  count: ['count', ofAllRows],
  counta: ['count', figures],
  countnotempty: ['count', figures],
  distinctcount: ['dcount', ofAllRows],
  first: ['head', figures],
};
const COUNTS: readonly ColumnAggregation[] = ['count', 'dcount'];

/** Whether there is a rule for it. Nothing chosen is a sum. */
export const isKnownAggregate = (name: string | null | undefined): boolean =>
  !name ||
  name === 'none' ||
  Object.hasOwn(OWN_NAMES, name.toLowerCase()) ||
  cellAggType.resolveAggName(name) !== undefined;

/** Whether it counts how many different values there are. */
export const countsDifferent = (name = ''): boolean =>
  (ownValue(OWN_NAMES, name.toLowerCase())?.[0] ?? cellAggType.resolveAggName(name)) === 'dcount';

const dashboardPolicy: AggregationPolicy = {
  isEmpty,
  comparable: (value) => (isEmpty(value) ? undefined : value),
  amount: amountOf,
  ofNothing: 0,
};

/** The earliest or the latest of some dates; nothing where not all are dates. */
export function extremeDate(values: readonly unknown[], name: 'min' | 'max'): CellValue {
  let found: unknown;
  let time = Number.NaN;
  for (const value of new Set(values)) {
    const own = typeof value === 'string' ? readDate(value)?.date.getTime() : undefined;
    if (own === undefined) return undefined;
    if (name === 'max' ? own <= time : own >= time) continue;
    found = value;
    time = own;
  }
  return found as CellValue;
}

/** The aggregate of a column for each group of its rows. Of a field that no row has, all values are empty. */
export function aggregateGroups(column: Column | undefined, groups: RowGroups, name = ''): CellValue[] {
  const values = column?.values ?? new Array<unknown>(groups.of.length).fill(undefined);
  const known = ownValue(OWN_NAMES, name.toLowerCase());
  const other = known ? undefined : cellAggType.resolveAggName(name);
  if (other && other !== 'weightMean') return aggregate(other, values, groups, dashboardPolicy) as CellValue[];
  const [own, policy] = known ?? OWN_NAMES.sum!;
  if (COUNTS.includes(own)) return aggregate(own, values, groups, policy) as CellValue[];
  const isNumber = (value: unknown) => !isEmpty(value) && countedNumber(value) !== undefined;
  const numbers =
    own === 'head' ? [] : aggregate('count', values, groups, { ...figures, isEmpty: (value) => !isNumber(value) });
  const found = own === 'head' ? [] : (aggregate(own, values, groups, policy) as CellValue[]);
  return withoutNumbers(values, groups, own, (group) => (numbers[group] ? found[group] : undefined));
}

/** Where a group has no number, its first value stands for all, or of dates the one that was asked for. */
function withoutNumbers(
  values: readonly unknown[],
  { of, count }: RowGroups,
  name: ColumnAggregation,
  figure: (group: number) => CellValue,
): CellValue[] {
  const results = Array.from({ length: count }, (_, group) => figure(group));
  if (!results.includes(undefined)) return results;
  const texts = results.map((result) => (result === undefined ? ([] as unknown[]) : undefined));
  for (let row = 0; row < values.length; row++) if (!isEmpty(values[row])) texts[of[row]!]?.push(values[row]);
  return results.map((result, group) => {
    const own = texts[group];
    if (!own) return result;
    const date = name === 'min' || name === 'max' ? extremeDate(own, name) : undefined;
    return date ?? ((own[0] ?? '') as CellValue);
  });
}
