import type { Cells } from './Cells';
import type { ColumnCodes } from './Column';
import type { ColumnName } from './DataFrame';

/** The rows of a frame in groups, numbered in the order in which groups are visited. */
export interface RowGroups {
  readonly count: number;
  /** The group of each row. */
  readonly of: Int32Array;
  /** The first row of each group. */
  readonly firstRows: Int32Array;
}

type Dictionary<Value> = Record<string, Value>;

/** The result of grouping a frame by key columns. The dictionaries go from a group's key text to its part of the data. */
export class Groupby {
  readonly rowGroups: RowGroups;
  #cells: Cells;
  #keyTexts: string[] | undefined;
  #colDict: Dictionary<Dictionary<unknown[]>> | undefined;
  #keyToValue: Dictionary<unknown[]> | undefined;

  constructor(
    cells: Cells,
    readonly columnName: ColumnName[],
    readonly keyCol: ColumnName[],
    readonly colIndex: number[],
  ) {
    this.#cells = cells;
    const keys = colIndex.map((position) => cells.columns[position]!.codes);
    this.rowGroups = keys.length === 1 ? groupsOf(keys[0]!) : groupRows(keys, cells.size);
  }

  get data(): unknown[][] {
    return this.#cells.rows;
  }

  /** The key columns with one value per group, that of its first row. */
  get keyColumns(): unknown[][] {
    return this.colIndex.map((position) => this.#cells.columns[position]!.valuesAt(this.rowGroups.firstRows));
  }

  /** For each group, its values by column name, in row order. */
  get colDict(): Dictionary<Dictionary<unknown[]>> {
    if (!this.#colDict) {
      const { count, of } = this.rowGroups;
      const groups = Array.from({ length: count }, () => dictionary<unknown[]>());
      this.columnName.forEach((name, position) => {
        for (const group of groups) group[name] = [];
        const { values } = this.#cells.columns[position]!;
        for (let row = 0; row < values.length; row++) groups[of[row]!]![name]!.push(values[row]);
      });
      this.#colDict = this.#byKey((group) => groups[group]!);
    }
    return this.#colDict;
  }

  get groups(): Dictionary<Dictionary<unknown[]>> {
    return this.colDict;
  }

  /** For each group, the values of the key columns in its first row. */
  get keyToValue(): Dictionary<unknown[]> {
    if (!this.#keyToValue) {
      const columns = this.keyColumns;
      this.#keyToValue = this.#byKey((group) => columns.map((values) => values[group]));
    }
    return this.#keyToValue;
  }

  #byKey<Value>(read: (group: number) => Value): Dictionary<Value> {
    this.#keyTexts ??= this.#readKeyTexts();
    const result = dictionary<Value>();
    this.#keyTexts.forEach((key, group) => {
      result[key] = read(group);
    });
    return result;
  }

  #readKeyTexts(): string[] {
    const keys = this.colIndex.map((position) => this.#cells.columns[position]!.codes);
    // Without the escape, ("A,B", "C") and ("A", "B,C") would be one key.
    const part = keys.length === 1 ? (text: string) => text : (text: string) => text.replace(/[\\,]/g, '\\$&');
    return Array.from(this.rowGroups.firstRows, (row) =>
      keys.map(({ codes, texts }) => part(texts[codes[row]!]!)).join(','),
    );
  }
}

const dictionary = <Value>(): Dictionary<Value> => Object.create(null) as Dictionary<Value>;

const groupsByKey = new WeakMap<ColumnCodes, RowGroups>();

/** The groups of a single key. Charts that show the same column of one reply share them. */
function groupsOf(key: ColumnCodes): RowGroups {
  let groups = groupsByKey.get(key);
  if (!groups) {
    groups = wholeNumbersFirst(groupRows([key], key.codes.length), key);
    groupsByKey.set(key, groups);
  }
  return groups;
}

/** Groups rows whose codes agree in every key. Groups are numbered in the order of their first rows. */
export function groupRows(keys: readonly ColumnCodes[], size: number): RowGroups {
  let of = new Int32Array(size);
  let firstRows = size > 0 ? [0] : [];
  for (const { codes, texts } of keys) {
    // One more key splits each group so far by its own codes.
    const span = firstRows.length * texts.length;
    const known = span <= Math.max(4 * size, 65536) ? new DenseNumbers(span) : new Map<number, number>();
    const split = new Int32Array(size);
    const first: number[] = [];
    for (let row = 0; row < size; row++) {
      const pair = of[row]! * texts.length + codes[row]!;
      let group = known.get(pair);
      if (group === undefined) {
        group = first.push(row) - 1;
        known.set(pair, group);
      }
      split[row] = group;
    }
    of = split;
    firstRows = first;
  }
  return { count: firstRows.length, of, firstRows: Int32Array.from(firstRows) };
}

/** A map from small whole numbers to whole numbers, without the cost of hashing. */
class DenseNumbers {
  #numbers: Int32Array;

  constructor(size: number) {
    this.#numbers = new Int32Array(size);
  }

  get(key: number): number | undefined {
    const number = this.#numbers[key]!;
    return number === 0 ? undefined : number - 1;
  }

  set(key: number, value: number): void {
    this.#numbers[key] = value + 1;
  }
}

const LARGEST_WHOLE_KEY = 2 ** 32 - 2;
const isWholeKey = (text: string) => /^(0|[1-9]\d{0,9})$/.test(text) && Number(text) <= LARGEST_WHOLE_KEY;

/** Keys such as years come in ascending order, before all others. */
function wholeNumbersFirst(groups: RowGroups, { codes, texts }: ColumnCodes): RowGroups {
  const keys = Array.from(groups.firstRows, (row, group) => ({ group, row, text: texts[codes[row]!]! }));
  const whole = keys.filter(({ text }) => isWholeKey(text));
  if (whole.length === 0) return groups;
  whole.sort((left, right) => Number(left.text) - Number(right.text));
  const ordered = [...whole, ...keys.filter(({ text }) => !isWholeKey(text))];
  const place = new Int32Array(groups.count);
  ordered.forEach(({ group }, index) => {
    place[group] = index;
  });
  return {
    count: groups.count,
    of: groups.of.map((group) => place[group]!),
    firstRows: Int32Array.from(ordered, ({ row }) => row),
  };
}
