import type { CellValue } from '../../../contracts/sheet';
import { type AggregationPolicy, aggregateGroups as aggregateByName, cellAggType } from '../../../kernel/aggregation';
import { readDate } from '../../../kernel/dates';
import type { Column } from '../../../kernel/frame/Column';
import type { RowGroups } from '../../../kernel/frame/Groupby';
import { amountOf, tidySum } from '../../../kernel/numbers';

export const isEmpty = (value: unknown): boolean => value === undefined || value === null || value === '';

/** Names with rules of their own. The others are those of dashboards, and what nobody knows is a sum. */
const OWN_NAMES: Record<string, string> = {
  sum: 'sum',
  avg: 'avg',
  average: 'avg',
  min: 'min',
  max: 'max',
  count: 'count',
  counta: 'counta',
  countnotempty: 'counta',
  distinctcount: 'distinctcount',
  first: 'first',
};

/** Whether there is a rule for it. Nothing chosen is a sum. */
export const isKnownAggregate = (name: string | null | undefined): boolean =>
  !name || name === 'none' || name.toLowerCase() in OWN_NAMES || cellAggType.resolveAggName(name) !== undefined;

const dashboardPolicy: AggregationPolicy = { isEmpty, comparable: (value) => (isEmpty(value) ? undefined : value) };

/** Of these too, texts that read as numbers are numbers: a mean of 0 beside their sum would be wrong. */
const ADDING = /^(sum|mean)/;
const readNumber = (value: unknown) => amountOf(value) ?? value;

/** Beside numbers null and the empty text count as 0. */
const countedNumber = (value: unknown): number =>
  typeof value === 'string' && value !== '' ? (amountOf(value) ?? Number.NaN) : Number(value);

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
  const own = OWN_NAMES[name.toLowerCase()];
  const other = own ? undefined : cellAggType.resolveAggName(name);
  if (other && other !== 'weightMean') {
    const values = column?.values ?? [];
    return aggregateByName(
      other,
      ADDING.test(other) ? values.map(readNumber) : values,
      groups,
      dashboardPolicy,
    ) as CellValue[];
  }
  const totals = new Totals(groups.count, own ?? 'sum');
  for (let row = 0; row < groups.of.length; row++) totals.add(groups.of[row]!, column?.at(row));
  return Array.from({ length: groups.count }, (_, group) => totals.of(group));
}

/**
 * What is known of the values of each group after one walk over the rows. Texts that read as numbers are numbers, null
 * and the empty text count as 0 beside them, and a group without any number shows its first value, or of dates the one
 * that was asked for.
 */
class Totals {
  readonly #rows: Uint32Array;
  readonly #filled: Uint32Array;
  readonly #numeric: Uint8Array;
  readonly #sums: Float64Array;
  readonly #least: Float64Array;
  readonly #most: Float64Array;
  readonly #first: unknown[] = [];
  readonly #distinct: Set<unknown>[] | undefined;
  /** What could be dates, of a group without numbers. */
  readonly #texts: unknown[][] | undefined;

  constructor(
    size: number,
    readonly name: string,
  ) {
    this.#rows = new Uint32Array(size);
    this.#filled = new Uint32Array(size);
    this.#numeric = new Uint8Array(size);
    this.#sums = new Float64Array(size);
    this.#least = new Float64Array(size).fill(Number.POSITIVE_INFINITY);
    this.#most = new Float64Array(size).fill(Number.NEGATIVE_INFINITY);
    if (name === 'min' || name === 'max') this.#texts = Array.from({ length: size }, () => []);
    if (name === 'distinctcount') this.#distinct = Array.from({ length: size }, () => new Set());
  }

  add(group: number, value: unknown): void {
    this.#rows[group]!++;
    this.#distinct?.[group]?.add(value);
    const number = countedNumber(value);
    const isNumber = !Number.isNaN(number);
    if (!isEmpty(value)) {
      if (this.#filled[group]!++ === 0) this.#first[group] = value;
      if (isNumber) this.#numeric[group] = 1;
      else this.#texts?.[group]?.push(value);
    }
    if (!isNumber) return;
    this.#sums[group]! += number;
    if (number < this.#least[group]!) this.#least[group] = number;
    if (number > this.#most[group]!) this.#most[group] = number;
  }

  of(group: number): CellValue {
    switch (this.name) {
      case 'count':
        return this.#rows[group];
      case 'counta':
        return this.#filled[group];
      case 'distinctcount':
        return this.#distinct![group]!.size;
    }
    const first = (this.#first[group] ?? '') as CellValue;
    if (this.name === 'first') return first;
    if (!this.#numeric[group]) {
      const texts = this.#texts?.[group];
      return (texts && extremeDate(texts, this.name as 'min' | 'max')) ?? first;
    }
    switch (this.name) {
      case 'avg':
        return tidySum(this.#sums[group]! / this.#rows[group]!);
      case 'min':
        return this.#least[group];
      case 'max':
        return this.#most[group];
      default:
        return tidySum(this.#sums[group]!);
    }
  }
}
