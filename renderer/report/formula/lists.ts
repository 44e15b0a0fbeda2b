import { errors, isList, type Value } from './values';

/** Lists that are handed out again and never change. What was worked out for one of them holds for good. */
const shared = new WeakSet<readonly Value[]>();

export function share<List extends readonly Value[]>(list: List): List {
  shared.add(list);
  return list;
}

export const isShared = (value: Value): value is readonly Value[] => isList(value) && shared.has(value);

/** Keeps what a function makes of shared lists. */
export function perList<Result>(make: (list: readonly Value[]) => Result): (list: readonly Value[]) => Result {
  const made = new WeakMap<readonly Value[], Result>();
  return (list) => {
    if (!shared.has(list)) return make(list);
    let result = made.get(list);
    if (result === undefined) {
      result = make(list);
      made.set(list, result);
    }
    return result;
  };
}

const flattened = perList((list) => {
  if (!list.some(isList)) return list;
  const values: Value[] = [];
  const add = (entry: Value) => {
    if (isList(entry)) for (const inner of entry) add(inner);
    else values.push(entry);
  };
  add(list);
  return shared.has(list) ? share(values) : values;
});

/** All values in reading order; a single value is a list of one. */
export const flat = (value: Value): readonly Value[] => (isList(value) ? flattened(value) : [value]);

const tableOf = perList((list): readonly (readonly Value[])[] => {
  if (list.every(isList)) return list as readonly (readonly Value[])[];
  const rows = list.map((row) => (isList(row) ? row : [row]));
  return shared.has(list) ? share(rows) : rows;
});

/** A list as rows: one without rows in it is a column. */
export const rowsOf = (value: Value): readonly (readonly Value[])[] => (isList(value) ? tableOf(value) : [[value]]);

/** A list of one row, or of one column, as its values; others have none. */
export const lineOf = (rows: readonly (readonly Value[])[]): readonly Value[] | undefined =>
  rows.length === 1 ? rows[0] : rows.every((row) => row.length === 1) ? rows.map(([value]) => value) : undefined;

type Compute = (...values: Value[]) => Value;

/**
 * Computes with single values, and with lists one by one: what has only one row or column counts for all others. The
 * result has the shape of the largest.
 */
export function overLists(compute: Compute, args: readonly Value[]): Value {
  const lists = args.filter(isList);
  if (lists.length === 0) return compute(...args);
  const [first] = lists;
  // Columns of datasets, which may be long.
  if (lists.every((list) => list.length === first!.length && !list.some(isList))) {
    return first!.map((_, place) =>
      compute(...args.map((argument) => (isList(argument) ? argument[place] : argument))),
    );
  }
  const tables = args.map((argument) => (isList(argument) ? rowsOf(argument) : undefined));
  const sizes = tables.flatMap((rows) => (rows ? [[rows.length, rows[0]?.length ?? 0] as const] : []));
  const height = Math.max(...sizes.map(([rows]) => rows));
  const width = Math.max(...sizes.map(([, columns]) => columns));
  const at = (place: number, row: number, column: number): Value => {
    const rows = tables[place];
    if (!rows) return args[place];
    const line = rows.length === 1 ? rows[0] : rows[row];
    return line && (line.length === 1 || column < line.length) ? line[line.length === 1 ? 0 : column] : errors.na;
  };
  const result = Array.from({ length: height }, (_, row) =>
    Array.from({ length: width }, (__, column) => compute(...args.map((___, place) => at(place, row, column)))),
  );
  return height === 1 && width === 1 ? result[0]![0] : result;
}
