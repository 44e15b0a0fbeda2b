import { joinDays } from '../periods';

/**
 * The rows of a column by the text of their values: equal texts share a code, so 1 and "1" are one, and so are null and "".
 * So do "2025-01-22" and "2025/1/22".
 */
export interface ColumnCodes {
  /** One code per row. */
  readonly codes: Int32Array;
  /** The text of each code. */
  readonly texts: readonly string[];
}

/** The values of one column. They are read, filtered or computed only when somebody asks for them, and then kept. */
export class Column {
  #values: readonly unknown[] | undefined;
  #codes: ColumnCodes | undefined;
  #read: (() => readonly unknown[]) | undefined;
  #readCodes: (() => ColumnCodes) | undefined;
  #readCell: ((row: number) => unknown) | undefined;
  /** The columns that were put one after the other, until their values are read. */
  #parts: readonly Column[] | undefined;
  #source: Column | undefined;

  constructor(values: readonly unknown[] | (() => readonly unknown[]), readCodes?: () => ColumnCodes) {
    if (typeof values === 'function') this.#read = values;
    else this.#values = values;
    this.#readCodes = readCodes;
  }

  /** A column of rows, some of which may lack it. Keys are coded where they stand: a list of all takes longer to make. */
  static ofRows(rows: readonly unknown[][], position: number): Column {
    const column = new Column(
      () => readColumn(rows, position),
      () => encodeRows(rows, position),
    );
    column.#readCell = (row) => rows[row]?.[position];
    return column;
  }

  /** A column whose values are computed one by one, when somebody asks for them. */
  static of(size: number, read: (row: number) => unknown): Column {
    const column = new Column(() => Array.from({ length: size }, (_, row) => read(row)));
    column.#readCell = read;
    return column;
  }

  get values(): readonly unknown[] {
    if (!this.#values) {
      this.#values = this.#read!();
      // Lets go of the larger column that these values were taken from.
      this.#read = undefined;
      this.#readCell = undefined;
      this.#parts = undefined;
    }
    return this.#values;
  }

  get codes(): ColumnCodes {
    if (!this.#codes) {
      this.#codes = this.#readCodes?.() ?? encode(this.values);
      this.#readCodes = undefined;
    }
    return this.#codes;
  }

  /** What this column had before `map` changed its values. */
  get source(): Column {
    return this.#source ?? this;
  }

  /** One value, without making the list of all. */
  at(row: number): unknown {
    return this.#readCell ? this.#readCell(row) : this.values[row];
  }

  /** The values of a few rows. */
  valuesAt(rows: ArrayLike<number>): unknown[] {
    return this.#readCell ? Array.from(rows, this.#readCell) : pick(this.values, rows);
  }

  take(rows: ArrayLike<number>): Column {
    const known = this.#codes;
    const taken = new Column(
      () => pick(this.values, rows),
      known && (() => ({ codes: pickCodes(known.codes, rows), texts: known.texts })),
    );
    taken.#readCell = (row) => this.at(rows[row]!);
    taken.#source = this.#source?.take(rows);
    return taken;
  }

  /** This column with other values, each of them made when somebody looks at it. */
  map(change: (value: unknown) => unknown): Column {
    const mapped = new Column(() => changed(this.values, change));
    mapped.#readCell = (row) => change(this.at(row));
    mapped.#source = this.source;
    return mapped;
  }

  /** This column continued by another one. */
  concat(next: Column): Column {
    const parts = [...(this.#parts ?? [this]), next];
    const joined = new Column(() => ([] as unknown[]).concat(...parts.map((part) => part.values)));
    joined.#parts = parts;
    return joined;
  }
}

export const textOf = (value: unknown): string => (value === null || value === undefined ? '' : String(value));

/** Gives equal texts one code. */
class Coder {
  readonly texts: string[] = [];
  readonly #codes = new Map<unknown, number>();

  codeOf(value: unknown): number {
    return this.#codes.get(value) ?? this.#newCode(value);
  }

  #newCode(value: unknown): number {
    const text = textOf(value);
    const code = this.#codes.get(text) ?? this.texts.push(text) - 1;
    this.#codes.set(text, code).set(value, code);
    return code;
  }
}

function encode(values: readonly unknown[]): ColumnCodes {
  const coder = new Coder();
  const codes = new Int32Array(values.length);
  for (let row = 0; row < values.length; row++) codes[row] = coder.codeOf(values[row]);
  return joinDays({ codes, texts: coder.texts });
}

function encodeRows(rows: readonly unknown[][], position: number): ColumnCodes {
  const coder = new Coder();
  const codes = new Int32Array(rows.length);
  for (let row = 0; row < rows.length; row++) codes[row] = coder.codeOf(rows[row]?.[position]);
  return joinDays({ codes, texts: coder.texts });
}

function readColumn(rows: readonly unknown[][], position: number): unknown[] {
  const values = new Array<unknown>(rows.length);
  for (let row = 0; row < rows.length; row++) values[row] = rows[row]?.[position];
  return values;
}

/** The same list where nothing changes, as most columns have it: no copy is kept then. */
function changed(values: readonly unknown[], change: (value: unknown) => unknown): readonly unknown[] {
  let row = 0;
  while (row < values.length && Object.is(change(values[row]), values[row])) row++;
  if (row === values.length) return values;
  const copy = values.slice();
  for (; row < values.length; row++) copy[row] = change(values[row]);
  return copy;
}

function pick(values: readonly unknown[], rows: ArrayLike<number>): unknown[] {
  const picked = new Array<unknown>(rows.length);
  for (let i = 0; i < rows.length; i++) picked[i] = values[rows[i]!];
  return picked;
}

function pickCodes(codes: Int32Array, rows: ArrayLike<number>): Int32Array {
  const picked = new Int32Array(rows.length);
  for (let i = 0; i < rows.length; i++) picked[i] = codes[rows[i]!]!;
  return picked;
}
