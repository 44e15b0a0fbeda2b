/*
 * Finds the columns and parameters of a data source. A source on the server with an id is looked
 * up through `options.biDataConfig`, and a failure there rejects the promise. For other sources
 * the columns come from the stored field list, completed by the keys found in the rows.
 */
import type { DataSource } from '../../contracts/dashboard';
import type { DatasheetColumn, SheetParam } from '../../contracts/data';
import type { DesignerOptions } from '../../contracts/designer';
import { FieldType } from '../../contracts/widget';
import { isGiven, recordsIn } from '../../kernel/records';
import { fieldsOf, normalizeColumn } from '../../kernel/sheetFields';
import { isOnServer } from '../runtime/data/parameters';

interface Found {
  columns: DatasheetColumn[];
  params: SheetParam[];
}

/** The fields and parameters of a dataset. Rows that are stored in the dashboard tell their fields themselves. */
export async function readDataset(source: DataSource | undefined, options: DesignerOptions): Promise<Found> {
  if (!source) return { columns: [], params: [] };
  if (isOnServer(source) && source.id !== undefined) {
    const sheet = await options.biDataConfig(source.id);
    return { columns: fieldsOf(sheet), params: sheet.params ?? [] };
  }
  const rows = recordsIn(source.response_data);
  const names = new Set(rows.flatMap((row) => Object.keys(row)));
  const known = recordsIn(source.fields).map(normalizeColumn);
  // Without rows there are no names to compare with, so the known fields all stay. With rows, a
  // known field that occurs in none of them is dropped.
  const columns = known.filter(({ name }) => names.size === 0 || names.has(name));
  // Known fields `a` and `b` with rows that have `b` and `c` give the columns `b`, then `c`.
  const others = [...names].filter((name) => !columns.some((column) => column.name === name));
  return {
    columns: [
      ...columns,
      ...others.map((name) => ({ o_name: name, name, data_type: typeOf(rows, name), valid: true })),
    ],
    params: recordsIn(source.params) as unknown as SheetParam[],
  };
}

function typeOf(rows: readonly Record<string, unknown>[], name: string): FieldType {
  const values = rows.map((row) => row[name]).filter(isGiven);
  // The length check matters because `every` is true for an empty list: a column without given
  // values is text. The values 1 and 2 make a number column, 1 and `'2'` a text column.
  return values.length > 0 && values.every((value) => typeof value === 'number') ? FieldType.number : FieldType.text;
}
