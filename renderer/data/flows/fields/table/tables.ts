import type { FieldSchema } from '../../../../contracts/flow';
import type { Json } from '../../../../contracts/widget';
import { recordsIn } from '../../../../kernel/records';

/** One part of the data of a document: a single item, or with type "list" the rows of a table. */
export interface TableEntry extends Json {
  key: string;
  type: string;
  children?: Cell[][];
}

export interface Cell extends Json {
  key: string;
  value?: unknown;
}

const entriesOf = (value: unknown): TableEntry[] => recordsIn(value) as TableEntry[];

/** The rows of a table; one empty row to begin with, before anything is saved. */
export function rowsOf(value: unknown, { key }: FieldSchema): Cell[][] {
  const entries = entriesOf(value);
  if (entries.length === 0) return [[]];
  return (entries.find((entry) => entry.key === key)?.children ?? []).filter(Array.isArray);
}

export const cellOf = (row: readonly Cell[], key: string): Cell | undefined => row.find((cell) => cell?.key === key);

export const setCell = (row: readonly Cell[], key: string, value: unknown): Cell[] => {
  const cell = cellOf(row, key);
  return cell ? row.map((entry) => (entry === cell ? { ...entry, value } : entry)) : [...row, { key, value }];
};

export const itemOf = (value: unknown, key: string): TableEntry | undefined =>
  entriesOf(value).find((entry) => entry.key === key);

/** The value with another part of it. Parts that no definition knows stay. */
export function setEntry(value: unknown, { key, type }: FieldSchema, next: Json): TableEntry[] {
  const entries = entriesOf(value);
  const place = entries.findIndex((entry) => entry.key === key);
  const entry: TableEntry = { ...entries[place], key, type, ...next };
  return place < 0 ? [...entries, entry] : entries.with(place, entry);
}
