/*
 * Sorts out which of four shapes a result has and turns it into column names plus cells: a table
 * object with its own columns, a list of row arrays, a list of records, or a dictionary of lists.
 * The order of the tests in readInput decides, and input that fits no shape ends in an error.
 */
import { Cells } from './Cells';
import { Column } from './Column';
import type { ColumnName } from './DataFrame';

export interface NamedCells {
  columns: ColumnName[];
  cells: Cells;
}

/** Brings every form in which a dataset result may arrive to named columns. */
export function readInput(data: unknown, columns: unknown): NamedCells {
  if (!data) throw new Error('No data provided');
  // Comes before the dictionary case, which would otherwise take columns and data for two column
  // names.
  if (isTable(data)) return ofRows(data.data, data.columns);
  if (!Array.isArray(data)) return ofDictionary(data);
  if (data.length > 0 && data.every(Array.isArray)) {
    const rows = data as unknown[][];
    // Without names, the columns are numbered by the first row's width: [[7, 8]] gets 0 and 1.
    if (columns === undefined || columns === null) return ofRows(rows, [...rows[0]!.keys()]);
    arraysSameLength(columns, rows[0]!);
    return ofRows(rows, columns as ColumnName[]);
  }
  // An empty list could be rows or records; as rows, it keeps the given column names.
  if (data.length === 0) return ofRows(data, (columns ?? []) as ColumnName[]);
  return ofRecords(data as Record<string, unknown>[]);
}

const isTable = (data: unknown): data is { columns: ColumnName[]; data: unknown } =>
  Array.isArray((data as { columns?: unknown }).columns);

export function ofRows(rows: unknown, columns: unknown): NamedCells {
  if (!Array.isArray(rows)) throw new Error('`rows` must be an array');
  if (!Array.isArray(columns)) throw new Error('`columns` must be an array');
  // With no columns to count cells in, the number of rows is passed on by itself.
  if (columns.length === 0) return { columns, cells: new Cells(rows.length, [], rows) };
  return { columns, cells: Cells.ofRows(rows, columns.length) };
}

/** Row records: the columns are all their keys, in the order in which they are met. */
function ofRecords(records: readonly Record<string, unknown>[]): NamedCells {
  const names = new Set<string>();
  for (const record of records) for (const name of Object.keys(record)) names.add(name);
  const columns = [...names];
  // A record without the key contributes undefined, so all columns stay equally long.
  const cells = columns.map((name) => new Column(() => records.map((record) => record[name])));
  return { columns, cells: new Cells(records.length, cells) };
}

function ofDictionary(dictionary: object): NamedCells {
  if (typeof dictionary !== 'object') throw new Error('Input must be a non-null object');
  const columns = Object.keys(dictionary);
  if (columns.length === 0) throw new Error('No columns found in input');
  const lists = Object.values(dictionary) as unknown[][];
  // A first entry that is no list counts as 0 here, and the loop below rejects it by name before
  // the size is used.
  const size = Array.isArray(lists[0]) ? lists[0].length : 0;
  lists.forEach((list, position) => {
    const name = columns[position];
    if (!Array.isArray(list)) throw new Error(`Column "${name}" must be an array`);
    if (list.length !== size) throw new Error(`Column "${name}" length mismatch: expected ${size}, got ${list.length}`);
  });
  return {
    columns,
    cells: new Cells(
      size,
      lists.map((list) => new Column(list)),
    ),
  };
}

export function arraysSameLength(first: unknown, second: unknown): void {
  if (!Array.isArray(first)) throw new Error(`Expected first argument to be an array, got ${typeof first}`);
  if (!Array.isArray(second)) throw new Error(`Expected second argument to be an array, got ${typeof second}`);
  if (first.length !== second.length) throw new Error('Arrays must have the same length');
}
