/** From one page of records to the rows of the table. */
import type { FormRecord, FormSchema } from '../../../contracts/form';
import type { Id, Json } from '../../../contracts/widget';
import { readPath } from '../../render/schema/paths';
import { fieldIn, type RecordField, rowsAt, valuesOf } from './fields';
import type { FilterState } from './filters';
import { type GroupLabel, type GroupRule, groupRows } from './groups';
import { itemsToShow } from './itemFilter';

/** What stands in one row of a sub-table. */
interface Slot {
  item: unknown;
  /** Its number in the list, and that of the row in each list inside it. */
  places: readonly [number, number];
  /** How many rows the item takes, at its first one; else 0. */
  span: number;
  /** Of the lists inside the item, by their path there. */
  nested: Readonly<Record<string, unknown>>;
}

export interface RecordRow {
  /** For the first row of a record its id: selections go by it. */
  key: string;
  record: FormRecord;
  /** As the form's fields have them. */
  values: Json;
  /** How many rows the record takes, at its first one; else 0. */
  span: number;
  /** By the path of the sub-table; it has none where it is shorter than another one. */
  slots: Readonly<Record<string, Slot | undefined>>;
  group?: undefined;
}

export interface GroupRow {
  key: string;
  group: { level: number; label: string; count: number };
  children: DisplayRow[];
}

export type DisplayRow = RecordRow | GroupRow;

export const keyOfRecord = ({ id }: { id: Id }): string => String(id);

export interface DisplayRules {
  schema: FormSchema;
  fields: readonly RecordField[];
  filter: FilterState;
  groups: readonly GroupRule[];
  labelOf: GroupLabel;
}

export function toDisplayRows(records: readonly FormRecord[], rules: DisplayRules): DisplayRow[] {
  const tables = tablesOf(rules.fields);
  const parts = records.map((record) => rowsOfRecord(record, rules, tables));
  return groupRows(parts, rules);
}

/** The records in the order of their rows, which groups may change. */
export function inShownOrder(records: readonly FormRecord[], rules: Omit<DisplayRules, 'labelOf'>) {
  const recordsOf = (rows: readonly DisplayRow[]): FormRecord[] =>
    rows.flatMap((row) => (row.group ? recordsOf(row.children) : row.span ? [row.record] : []));
  return rules.groups.length ? recordsOf(toDisplayRows(records, { ...rules, labelOf: String })) : records;
}

/** The sub-tables, each with the lists inside its rows. */
function tablesOf(fields: readonly RecordField[]): Map<string, Set<string>> {
  const tables = new Map<string, Set<string>>();
  for (const { subTable, nestedList } of fields) {
    if (subTable === undefined) continue;
    const nested = tables.get(subTable) ?? new Set();
    tables.set(subTable, nestedList === undefined ? nested : nested.add(nestedList));
  }
  return tables;
}

function rowsOfRecord(
  record: FormRecord,
  { schema, fields, filter }: DisplayRules,
  tables: Map<string, Set<string>>,
): RecordRow[] {
  const values = valuesOf(record, schema);
  const shown = filter.conditions.length ? itemsToShow(values, fields, filter) : undefined;
  const columns = [...tables].map(([list, nested]) => {
    const rows = rowsAt(values, list);
    return [
      list,
      rows.flatMap((item, place) => (shown && !shown.has(place) ? [] : slotsOf(item, place, nested))),
    ] as const;
  });
  const span = Math.max(1, ...columns.map(([, slots]) => slots.length));
  const id = keyOfRecord(record);
  return Array.from({ length: span }, (_, place) => ({
    key: place ? `${id}/${place}` : id,
    record,
    values,
    span: place ? 0 : span,
    slots: Object.fromEntries(columns.map(([list, slots]) => [list, slots[place]])),
  }));
}

function slotsOf(item: unknown, row: number, lists: ReadonlySet<string>): Slot[] {
  const nested = [...lists].map((list) => [list, rowsAt(item, list)] as const);
  const span = Math.max(1, ...nested.map(([, rows]) => rows.length));
  return Array.from({ length: span }, (_, place) => ({
    item,
    places: [row, place],
    span: place ? 0 : span,
    nested: Object.fromEntries(nested.map(([list, rows]) => [list, rows[place]])),
  }));
}

/** What a field shows in a row. */
export function cellValue(row: RecordRow, { isSystem, inner, subTable, nestedList }: RecordField): unknown {
  if (isSystem) return row.record[String(inner[0])];
  if (subTable === undefined) return readPath(row.values, inner);
  const slot = row.slots[subTable];
  return readPath(nestedList === undefined ? slot?.item : slot?.nested[nestedList], inner);
}

/** The field as it is in a row: with what could be chosen there. */
export const fieldOf = (row: RecordRow, field: RecordField): RecordField =>
  fieldIn(field, row.values, field.subTable === undefined ? undefined : row.slots[field.subTable]?.places);

/** How many rows its cell takes; 0 where one above covers it. */
export function cellSpan(row: RecordRow, { subTable, nestedList }: RecordField): number {
  if (subTable === undefined) return row.span;
  return nestedList === undefined ? (row.slots[subTable]?.span ?? 1) : 1;
}
