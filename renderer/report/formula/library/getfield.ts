import type { ReportDataset } from '../../../contracts/sheet';
import { isRecord } from '../../../kernel/records';
import { share } from '../lists';
import { errors, isList, type Value } from '../values';

/*
 * GETFIELD reads the rows of a dataset by its name. Thousands of formulas read the same columns: what a dataset with a
 * revision gave is kept and handed out again, as the same list.
 */

/** A dataset as formulas read it. Its owner changes the revision with the rows. */
export interface FormulaDataset extends Pick<ReportDataset, 'name' | 'oname'> {
  rows?: readonly unknown[];
  revision?: number;
}

const MAX_COLUMNS = 64;
const MAX_COLUMN_VALUES = 5_000_000;
const MAX_RESULTS = 1000;
const MAX_RESULT_VALUES = 1_000_000;

/** Keeps lists up to a number of them and of their values. */
class Shelf<Kept> {
  readonly #kept = new Map<string, { value: Kept; size: number }>();
  #size = 0;

  constructor(
    readonly most: number,
    readonly mostValues: number,
  ) {}

  get(key: string): Kept | undefined {
    return this.#kept.get(key)?.value;
  }

  /** Puts an entry last, so that others go before it. */
  touch(key: string): void {
    const entry = this.#kept.get(key);
    if (!entry) return;
    this.#kept.delete(key);
    this.#kept.set(key, entry);
  }

  set(key: string, value: Kept, size: number): void {
    if (size > this.mostValues) return;
    this.#drop(key);
    this.#kept.set(key, { value, size });
    this.#size += size;
    while (this.#kept.size > this.most || this.#size > this.mostValues) this.#drop(this.#kept.keys().next().value!);
  }

  #drop(key: string): void {
    this.#size -= this.#kept.get(key)?.size ?? 0;
    this.#kept.delete(key);
  }
}

interface Column {
  /** Whether any row has the field. */
  exists: boolean;
  isFlat: boolean;
  values: readonly Value[];
}

class DatasetCache {
  readonly columns = new Shelf<Column>(MAX_COLUMNS, MAX_COLUMN_VALUES);
  readonly results = new Shelf<Value>(MAX_RESULTS, MAX_RESULT_VALUES);

  /** Rows may be added to the same list. */
  readonly rowCount: number;

  constructor(
    readonly rows: readonly unknown[],
    readonly revision: number | undefined,
  ) {
    this.rowCount = rows.length;
  }

  column(field: string): Column {
    const known = this.columns.get(field);
    if (known) {
      this.columns.touch(field);
      return known;
    }
    let exists = false;
    let isFlat = true;
    const values = this.rows.map((row) => {
      if (!isRecord(row) || !Object.hasOwn(row, field)) return null;
      exists = true;
      const value = row[field] as Value;
      isFlat &&= !isList(value);
      return value;
    });
    const column = { exists, isFlat, values: isFlat ? share(values) : values };
    this.columns.set(field, column, values.length);
    return column;
  }
}

const caches = new WeakMap<FormulaDataset, DatasetCache>();

function cacheOf(dataset: FormulaDataset): DatasetCache {
  const rows = Array.isArray(dataset.rows) ? dataset.rows : [];
  const { revision } = dataset;
  // Nobody tells when rows without a revision change.
  if (!Number.isFinite(revision)) return new DatasetCache(rows, undefined);
  const known = caches.get(dataset);
  if (known && known.rows === rows && known.rowCount === rows.length && known.revision === revision) return known;
  const cache = new DatasetCache(rows, revision);
  caches.set(dataset, cache);
  return cache;
}

function findDataset(datasets: readonly FormulaDataset[], name: Value): FormulaDataset {
  if (typeof name !== 'string' || name === '') throw errors.value;
  const wanted = name.toLowerCase();
  const isWanted = (known: unknown) => typeof known === 'string' && known.toLowerCase() === wanted;
  const found = datasets.find((dataset) => isWanted(dataset.name)) ?? datasets.find(({ oname }) => isWanted(oname));
  if (!found) throw errors.name;
  return found;
}

interface Selection {
  first: number;
  end: number;
}

/** "3-10", "3-" for the rest, 5 for one row, -2 for the last two. */
function selectRows(selector: string, count: number): Selection {
  const [, from, to] = /^(\d+)-(\d*)$/.exec(selector) ?? [];
  if (from) {
    const [start, last] = [Number(from), to ? Number(to) : count];
    if (start === 0) throw errors.ref;
    if (last < start && to) throw errors.value;
    return { first: start - 1, end: Math.min(last, count) };
  }
  const row = /^[+-]?\d+$/.test(selector) ? Number(selector) : Number.NaN;
  if (!Number.isSafeInteger(row)) throw errors.value;
  if (row === 0 || row > count) throw errors.ref;
  return row > 0 ? { first: row - 1, end: row } : { first: Math.max(0, count + row), end: count };
}

/** One name or several, with commas between them. */
export const fieldsOf = (field: Value): string[] =>
  typeof field === 'string'
    ? field
        .split(',')
        .map((name) => name.trim())
        .filter(Boolean)
    : [];

/** The values of one field in all rows, or in those that the selector names; of several fields a table. */
export function getField(
  datasets: readonly FormulaDataset[] | undefined,
  [name, field, selector]: readonly Value[],
): Value {
  const fields = fieldsOf(field);
  if (fields.length === 0) throw errors.value;
  if (!datasets) throw errors.name;
  const cache = cacheOf(findDataset(datasets, name));
  if (typeof selector === 'boolean' || isList(selector) || selector instanceof Error) throw errors.value;
  const rows = String(selector ?? '').trim();
  if (rows === '' && fields.length === 1 && cache.rowCount > 0) return wholeColumn(cache, fields[0]!).values;

  const key = JSON.stringify([fields, rows]);
  const known = cache.results.get(key);
  if (known !== undefined) return known;
  const chosen = rows ? selectRows(rows, cache.rowCount) : { first: 0, end: cache.rowCount };
  const result = read(cache, fields, chosen);
  cache.results.set(key, result, isList(result) ? result.length * fields.length : 0);
  return result;
}

function wholeColumn(cache: DatasetCache, field: string): Column {
  const column = cache.column(field);
  if (!column.exists) throw errors.ref;
  return column;
}

function read(cache: DatasetCache, fields: readonly string[], { first, end }: Selection): Value {
  // An empty dataset has no rows that could show its fields.
  if (end <= first) return share([]);
  const columns = fields.map((field) => wholeColumn(cache, field));
  const [column] = columns;
  if (columns.length > 1) {
    return Array.from({ length: end - first }, (_, row) => columns.map(({ values }) => values[first + row]));
  }
  if (end - first === 1) return column!.values[first];
  const values = column!.values.slice(first, end);
  return column!.isFlat ? share(values) : values;
}
