import { tidy } from '../../../kernel/numbers';
import { isShared, perList } from '../lists';
import { countIn, numberIn, type Value } from '../values';
import { hasPattern } from './patterns';

/*
 * A report asks thousands of times for the sum of one region over the same columns of a dataset. The rows are grouped once
 * by the values of the asked columns; each further question is a look-up.
 */

const MIN_ROWS = 200;
const MAX_GROUPINGS = 16;
const MAX_GROUPS = 100_000;
const MAX_TEXT = 256;

/** Values with equal keys meet the same criteria of the plain kind. Empty ones meet none, and have no key. */
type Key = string | number | boolean | undefined;

function keyOfValue(value: Value): Key {
  if (typeof value === 'number') return Number.isFinite(value) ? tidy(value) : undefined;
  if (typeof value === 'boolean') return value;
  if (typeof value !== 'string' || value === '' || value.length > MAX_TEXT) return undefined;
  return countIn(value) ?? value.toLowerCase();
}

/** A criterion without a key needs a look at every row. */
function keyOfCriterion(criterion: Value): Key {
  const isPlain = typeof criterion !== 'string' || (!hasPattern(criterion) && !/^[<>=]/.test(criterion));
  // " 5" is a text here, and a number among the values.
  if (!isPlain || (typeof criterion === 'string' && criterion !== criterion.trim())) return undefined;
  return keyOfValue(criterion);
}

interface Codes {
  byKey: Map<Key, number>;
  /** The code of each row, from 1; 0 where the value has no key. */
  rows: Int32Array;
}

const codesOf = perList((column): Codes => {
  const byKey = new Map<Key, number>();
  // Values come again as they are written: most need no key of their own.
  const byValue = new Map<Value, number>();
  const rows = new Int32Array(column.length);
  for (let row = 0; row < column.length; row++) {
    const value = column[row];
    let code = byValue.get(value);
    if (code === undefined) {
      const key = keyOfValue(value);
      code = key === undefined ? 0 : (byKey.get(key) ?? byKey.size + 1);
      if (code > 0) byKey.set(key, code);
      byValue.set(value, code);
    }
    rows[row] = code;
  }
  return { byKey, rows };
});

export interface GroupTotal {
  sum: number;
  /** How many rows there are, and how many of them have a number. */
  count: number;
  numbers: number;
}

const NOTHING: GroupTotal = { sum: 0, count: 0, numbers: 0 };

class Grouping {
  readonly #codes: readonly Codes[];
  readonly #groups = new Map<number, number>();
  readonly #rows: Int32Array;
  readonly #totals: (values: readonly Value[]) => GroupTotal[];

  constructor(columns: readonly (readonly Value[])[]) {
    this.#codes = columns.map(codesOf);
    this.#rows = new Int32Array(columns[0]!.length);
    for (let row = 0; row < this.#rows.length; row++) this.#rows[row] = this.#groupOf(row);
    this.#totals = perList((values) => {
      const totals = Array.from({ length: this.#groups.size + 1 }, () => ({ ...NOTHING }));
      for (let row = 0; row < this.#rows.length; row++) {
        const total = totals[this.#rows[row]!]!;
        const number = numberIn(values[row]);
        total.count++;
        if (number === undefined) continue;
        total.sum += number;
        total.numbers++;
      }
      return totals;
    });
  }

  get isTooLarge(): boolean {
    return this.#groups.size > MAX_GROUPS;
  }

  /** One number for the codes of all columns; 0 where a value has none. */
  #combine(codeIn: (codes: Codes, place: number) => number): number {
    let combined = 0;
    for (let place = 0; place < this.#codes.length; place++) {
      const codes = this.#codes[place]!;
      const code = codeIn(codes, place);
      if (code === 0) return 0;
      combined = combined * (codes.byKey.size + 1) + code;
    }
    return combined;
  }

  /** From 1; 0 is the group of rows that no plain criterion finds. */
  #groupOf(row: number): number {
    const combined = this.#combine(({ rows }) => rows[row]!);
    if (combined === 0) return 0;
    let group = this.#groups.get(combined);
    if (group === undefined) {
      group = this.#groups.size + 1;
      this.#groups.set(combined, group);
    }
    return group;
  }

  /** What the values come to in the rows that meet the criteria; nothing where each row must be looked at. */
  total(values: readonly Value[], criteria: readonly Value[]): GroupTotal | undefined {
    if (!isShared(values)) return undefined;
    const keys = criteria.map(keyOfCriterion);
    if (keys.includes(undefined)) return undefined;
    const group = this.#groups.get(this.#combine(({ byKey }, place) => byKey.get(keys[place]) ?? 0));
    return group === undefined ? NOTHING : this.#totals(values)[group]!;
  }
}

/** The groupings that begin with a column: by the columns that follow it. */
interface Node {
  grouping?: Grouping | null;
  next: WeakMap<readonly Value[], Node>;
}

const first: Node = { next: new WeakMap() };
const counts = new WeakMap<readonly Value[], number>();

/** The rows of some columns by their values; nothing where grouping them doesn't pay. */
export function groupRows(columns: readonly (readonly Value[])[], length: number): Grouping | undefined {
  if (length < MIN_ROWS || columns.length === 0) return undefined;
  if (!columns.every((column) => column.length === length && isShared(column))) return undefined;
  let node = first;
  for (const column of columns) {
    let next = node.next.get(column);
    if (!next) {
      next = { next: new WeakMap() };
      node.next.set(column, next);
    }
    node = next;
  }
  if (node.grouping === undefined) {
    const made = counts.get(columns[0]!) ?? 0;
    if (made >= MAX_GROUPINGS) return undefined;
    counts.set(columns[0]!, made + 1);
    const grouping = new Grouping(columns);
    node.grouping = grouping.isTooLarge ? null : grouping;
  }
  return node.grouping ?? undefined;
}
