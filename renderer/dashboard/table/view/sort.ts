import { FieldType } from '../../../contracts/widget';
import { readColumnDate } from '../../../kernel/dates';
import { isMissing } from '../../../kernel/records';
import { sortTexts } from '../../../kernel/textOrder';
import type { SortEntry } from '../draw/header';
import { typeOf } from '../model/columns';
import type { TableColumn, TableModel, TableSource } from '../model/contracts';

/** Ascending, descending, off. A column that comes new is the last to count. */
export function updateSortState(sort: readonly SortEntry[], columnKey: string): SortEntry[] {
  const known = sort.find((entry) => entry.columnKey === columnKey);
  if (!known) return [...sort, { columnKey, direction: 'asc' }];
  if (known.direction === 'desc') return sort.filter((entry) => entry !== known);
  return sort.map((entry) => (entry === known ? { columnKey, direction: 'desc' } : entry));
}

/** One number for each row by which it is sorted; not-a-number for an empty cell. They are kept while the model is. */
const known = new WeakMap<TableSource, Map<number, Float64Array>>();

function keysOf(source: TableSource, column: TableColumn): Float64Array {
  const columns = known.get(source) ?? new Map<number, Float64Array>();
  known.set(source, columns);
  let keys = columns.get(column.index);
  if (!keys) {
    keys = numbersOf(source, column) ?? ranksOf(source, column);
    columns.set(column.index, keys);
  }
  return keys;
}

/** The numbers or moments of a column; nothing where it also holds something else. */
function numbersOf({ rowCount, value }: TableSource, column: TableColumn): Float64Array | undefined {
  const type = typeOf(column);
  const moments = new Map<unknown, number>();
  const timeOf = (cell: unknown) => {
    let time = moments.get(cell);
    if (time === undefined) {
      time = readColumnDate(cell)?.date.getTime() ?? Number.NaN;
      moments.set(cell, time);
    }
    return time;
  };
  const keys = new Float64Array(rowCount);
  for (let row = 0; row < rowCount; row++) {
    const cell = value(row, column.index);
    if (typeof cell === 'number') keys[row] = cell;
    else if (isMissing(cell)) keys[row] = Number.NaN;
    else {
      const key = type === FieldType.date ? timeOf(cell) : type === FieldType.number ? Number(cell) : Number.NaN;
      if (Number.isNaN(key)) return undefined;
      keys[row] = key;
    }
  }
  return keys;
}

/** Texts by their rank among all that the column has, numbers before them. */
function ranksOf({ rowCount, value }: TableSource, { index }: TableColumn): Float64Array {
  const distinct = new Set<unknown>();
  for (let row = 0; row < rowCount; row++) distinct.add(value(row, index));
  const present = [...distinct].filter((cell) => !isMissing(cell));
  const numbers = present.filter((cell) => typeof cell === 'number').sort((left, right) => left - right);
  const texts = sortTexts([...new Set(present.filter((cell) => typeof cell !== 'number').map(String))]);
  const ranks = new Map<unknown, number>([...numbers, ...texts].map((cell, rank) => [cell, rank]));
  const keys = new Float64Array(rowCount);
  for (let row = 0; row < rowCount; row++) {
    const cell = value(row, index);
    const key = typeof cell === 'number' || isMissing(cell) ? cell : String(cell);
    keys[row] = ranks.get(key) ?? Number.NaN;
  }
  return keys;
}

/** Sorts positions of rows in place. Rows that are equal stay as they were, and empty cells come last both ways. */
export function sortPositions(positions: Int32Array, model: TableModel, sort: readonly SortEntry[]): void {
  const orders = sort.flatMap(({ columnKey, direction }) => {
    const column = model.columns.find(({ key }) => key === columnKey);
    if (!column) return [];
    const sign = direction === 'desc' ? -1 : 1;
    return [keysOf(model.source, column).map((key) => (Number.isNaN(key) ? Number.POSITIVE_INFINITY : sign * key))];
  });
  const [first, ...others] = orders;
  if (!first) return;
  positions.sort((left, right) => {
    let difference = first[left]! - first[right]!;
    for (let place = 0; !difference && place < others.length; place++) {
      difference = others[place]![left]! - others[place]![right]!;
    }
    return difference || 0;
  });
}
