import type { DataAssetTable, DatasheetColumn } from '../contracts/data';
import { type DataBlock, FieldType } from '../contracts/widget';
import { isMissing, ownValue, recordsIn } from './records';

type WrittenColumn = Partial<DatasheetColumn> & { oname?: string };

/** A column as the server or an older record gives it, with all that readers count on. */
export function normalizeColumn(column: WrittenColumn, position: number): DatasheetColumn {
  const { oname, ...rest } = column;
  const source = column.o_name || oname || column.name || `字段${position + 1}`;
  return {
    ...rest,
    o_name: source,
    name: column.name || source,
    data_type: column.data_type ?? FieldType.text,
    axis_type: column.axis_type ?? 1,
    produce_type: column.produce_type ?? 1,
    valid: column.valid !== false,
  };
}

/** What another type makes of a column: numbers are measures, all else tells rows apart. */
export const ofType = (data_type: FieldType) => ({ data_type, axis_type: data_type === FieldType.number ? 2 : 1 });

/** The fields of a data sheet for whoever reads it: those after its processing, where it has any, and valid ones only. */
export function fieldsOf({
  columns,
  processing_columns,
}: Pick<DataAssetTable, 'columns' | 'processing_columns'>): DatasheetColumn[] {
  return (processing_columns?.length ? processing_columns : columns).filter(({ valid }) => valid !== false);
}

const inRows = new WeakMap<object, ReadonlyMap<string, unknown>>();

/** The fields of rows that a record keeps itself, each with its first value: a row may leave out what it has no value for. */
export function firstValues(rows: unknown): ReadonlyMap<string, unknown> {
  if (!Array.isArray(rows)) return new Map();
  const known = inRows.get(rows);
  if (known) return known;
  const values = new Map<string, unknown>();
  for (const row of recordsIn(rows)) {
    for (const [name, value] of Object.entries(row)) if (isMissing(values.get(name))) values.set(name, value);
  }
  inRows.set(rows, values);
  return values;
}

/**
 * The columns that a source gives now. What users have set for a column stays with it; new ones come as they are, missing
 * ones go. Calculated columns are in no source: they stay too. `given` is what the source gave when the known columns were
 * kept, where that can still be told: what is the same there was set by nobody, and follows the source.
 */
export function mergeColumns(
  known: readonly DatasheetColumn[],
  found: readonly (string | WrittenColumn)[],
  given: readonly DatasheetColumn[] = [],
): DatasheetColumn[] {
  const givenBefore = new Map(given.map((column) => [column.o_name, column]));
  const setByUsers = (column: DatasheetColumn): Partial<DatasheetColumn> => {
    const first = givenBefore.get(column.o_name);
    const entries = Object.entries(column) as [keyof DatasheetColumn, unknown][];
    return first ? Object.fromEntries(entries.filter(([name, value]) => value !== first[name])) : column;
  };
  const before = new Map(known.map((column) => [column.o_name, setByUsers(column)]));
  const columns = found.map((column, position) => {
    const fresh = normalizeColumn(typeof column === 'string' ? { name: column } : column, position);
    return { ...fresh, ...before.get(fresh.o_name) };
  });
  const names = new Set(columns.map(({ o_name }) => o_name));
  return [...columns, ...known.filter(({ formula, o_name }) => formula && !names.has(o_name))];
}

/** The first source name that two columns share: in rows that are records one of them would be lost. */
export function duplicateOriginalColumnName(columns: unknown): string | undefined {
  const seen = new Set<string>();
  for (const { o_name } of Array.isArray(columns) ? (columns as Partial<DatasheetColumn>[]) : []) {
    if (o_name && seen.has(o_name)) return o_name;
    if (o_name) seen.add(o_name);
  }
  return undefined;
}

interface NamedColumn {
  /** The name in the source, which stays. */
  o_name?: unknown;
  name: string;
}

/** Tells whether a saved record may mean something by a name: whether that stands anywhere in it. */
export function mentionsIn(record: unknown): (name: string) => boolean {
  let text: string | undefined;
  return (name) => {
    text ??= JSON.stringify(record) ?? '';
    return text.includes(JSON.stringify(name).slice(1, -1));
  };
}

const named = new WeakMap<DataBlock, { added: string; block: DataBlock }>();

/**
 * Rows whose columns also go by the names that they have in their source: what was bound before somebody gave a column
 * another name still finds it. What is a column's own name by now means that one alone, also where its reader may not see
 * it. Names that nobody means are left out, since each makes all rows longer.
 */
export function withSourceNames(
  block: DataBlock,
  columns: readonly NamedColumn[],
  isMeant: (name: string) => boolean = () => true,
): DataBlock {
  const masks = block.masked_columns ?? {};
  const taken = new Set([...block.columns, ...Object.keys(masks), ...columns.map(({ name }) => name)]);
  const others = columns.flatMap(({ o_name, name }) => {
    if (typeof o_name !== 'string' || !o_name || taken.has(o_name)) return [];
    const place = block.columns.indexOf(name);
    const mask = ownValue(masks, name);
    if ((place < 0 && !mask) || !isMeant(o_name)) return [];
    taken.add(o_name);
    return { source: o_name, place, mask };
  });
  if (others.length === 0) return block;
  const added = JSON.stringify(others);
  const known = named.get(block);
  if (known?.added === added) return known.block;
  const there = others.filter(({ place }) => place >= 0);
  const hidden = others.flatMap(({ source, mask }) => (mask ? [[source, mask] as const] : []));
  const next: DataBlock = {
    ...block,
    columns: [...block.columns, ...there.map(({ source }) => source)],
    data: there.length > 0 ? block.data.map((row) => row.concat(there.map(({ place }) => row[place]))) : block.data,
    ...(hidden.length > 0 && { masked_columns: Object.fromEntries([...Object.entries(masks), ...hidden]) }),
  };
  named.set(block, { added, block: next });
  return next;
}
