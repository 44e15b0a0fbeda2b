/*
 * Keeps one list of values under a name, with optional row labels, and compares it place by place
 * to give series of booleans. The constructor accepts a bare list or a dictionary, and both
 * picking and comparing build a new series instead of changing this one. The list is held by
 * reference, so a caller that later writes into its array changes the series too.
 */
import type { ColumnName } from './DataFrame';

/** One named column of values. A series of truth values, one per row, selects rows. */
export class Series<Value = unknown> {
  $columns: ColumnName;
  readonly $data: readonly Value[];
  readonly #index: readonly unknown[] | undefined;

  constructor(data: readonly Value[] | Record<string, readonly Value[]>, options: { index?: readonly unknown[] } = {}) {
    if (!data) throw new Error('No data provided');
    if (isList(data)) {
      this.$columns = '0';
      this.$data = data;
    } else {
      // Only the first key is read: { a: [1], b: [2] } gives a series named a holding [1].
      const name = Object.keys(data)[0];
      if (name === undefined) throw new Error('No data provided');
      this.$columns = name;
      this.$data = data[name]!;
    }
    this.#index = options.index;
  }

  get columns(): ColumnName {
    return this.$columns;
  }

  get values(): readonly Value[] {
    return this.$data;
  }

  get size(): number {
    return this.$data.length;
  }

  /** One label per value. */
  get $index(): readonly unknown[] {
    return this.#index ?? Array.from(this.$data.keys());
  }

  /** The values at one or more positions; negative ones count from the end. */
  iloc(positions: number | readonly number[]): Series<Value | undefined> {
    const wanted = typeof positions === 'number' ? [positions] : positions;
    // Read once, since without given labels the getter builds a new array each time. For values
    // [10, 20, 30], positions [-1, 5] pick [30, undefined] with labels [2, undefined].
    const labels = this.$index;
    const picked = new Series(
      wanted.map((position) => this.$data.at(position)),
      { index: wanted.map((position) => labels.at(position)) },
    );
    // The constructor names every bare list '0', so the name has to be carried over.
    picked.$columns = this.$columns;
    return picked;
  }

  /** Compares every value with a number, or with the value at the same place of another series or list. */
  compare(target: number | Series | readonly unknown[], operator: Comparison): Series<boolean> {
    return new Series(elementwiseCompare(this.$data, target, operator));
  }
}

const isList = <Value>(data: readonly Value[] | Record<string, readonly Value[]>): data is readonly Value[] =>
  Array.isArray(data);

const comparisons = {
  eq: (left: number, right: number) => left === right,
  ne: (left: number, right: number) => left !== right,
  gt: (left: number, right: number) => left > right,
  ge: (left: number, right: number) => left >= right,
  lt: (left: number, right: number) => left < right,
  le: (left: number, right: number) => left <= right,
};

export type Comparison = keyof typeof comparisons;

export function elementwiseCompare(
  values: readonly unknown[],
  target: number | Series | readonly unknown[] | null | undefined,
  operator: Comparison,
): boolean[] {
  if (target === null || target === undefined) throw new Error('series is required');
  // No operand is converted for eq and ne, so the text '5' doesn't equal 5; the ordering operators
  // do convert, and '5' is greater than 4.
  const compare = comparisons[operator] as (left: unknown, right: unknown) => boolean;
  if (typeof target === 'number') return values.map((value) => compare(value, target));
  const others = target instanceof Series ? target.$data : target;
  if (!Array.isArray(others)) throw new Error('series must be an array or series');
  if (others.length !== values.length) throw new Error('Arrays must have the same length');
  return values.map((value, position) => compare(value, others[position]));
}
