import type { CellValue } from '../../../contracts/sheet';
import { type AggregationPolicy, aggregateGroups as aggregateByName, cellAggType } from '../../../kernel/aggregation';
import type { Column } from '../../../kernel/frame/Column';
import type { RowGroups } from '../../../kernel/frame/Groupby';
import { tidySum } from '../../../kernel/numbers';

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

const dashboardPolicy: AggregationPolicy = { isEmpty, comparable: (value) => (isEmpty(value) ? undefined : value) };

/** The aggregate of a column for each group of its rows. Without a column there is nothing to add up. */
export function aggregateGroups(column: Column | undefined, groups: RowGroups, name = ''): CellValue[] {
  const own = OWN_NAMES[name.toLowerCase()];
  const other = own ? undefined : cellAggType.resolveAggName(name);
  if (other && other !== 'weightMean') {
    return aggregateByName(other, column?.values ?? [], groups, dashboardPolicy) as CellValue[];
  }
  const totals = new Totals(groups.count, own ?? 'sum');
  if (column) for (let row = 0; row < groups.of.length; row++) totals.add(groups.of[row]!, column.at(row));
  return Array.from({ length: groups.count }, (_, group) => totals.of(group));
}

/**
 * What is known of the values of each group after one walk over the rows. Texts that read as numbers are numbers, null
 * and the empty text count as 0 beside them, and a group without any number shows its first value.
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
    if (name === 'distinctcount') this.#distinct = Array.from({ length: size }, () => new Set());
  }

  add(group: number, value: unknown): void {
    this.#rows[group]!++;
    this.#distinct?.[group]?.add(value);
    const number = typeof value === 'number' ? value : value === undefined ? Number.NaN : Number(value);
    const isNumber = !Number.isNaN(number);
    if (!isEmpty(value)) {
      if (this.#filled[group]!++ === 0) this.#first[group] = value;
      if (isNumber) this.#numeric[group] = 1;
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
    if (this.name === 'first' || !this.#numeric[group]) return first;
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
