import type { DataAssetTable } from '../../renderer/contracts/data';
import { amountOf } from '../../renderer/kernel/numbers';
import type { Cell, QueryResult } from '../store';

type Strategy = Pick<DataAssetTable, 'update_type' | 'pk_update_type' | 'primary_key'>;

/** How the rows of a new workbook meet those that a sheet has; both go by the names of the source. */
export function joinRows(
  columns: string[],
  stored: QueryResult,
  added: QueryResult,
  { update_type = 0, pk_update_type = 0, primary_key = '' }: Strategy,
): Cell[][] {
  const rows = placed(stored, columns);
  const fresh = placed(added, columns);
  if (update_type === 3) return [...rows, ...fresh];
  if (update_type !== 2) return fresh;
  const keys = primary_key.split(',').map((name) => columns.indexOf(name.trim()));
  const keyOf = (row: Cell[]) => JSON.stringify(keys.map((place) => String(amountOf(row[place]) ?? row[place] ?? '')));
  const places = new Map<string, number[]>();
  const note = (row: Cell[], place: number) => {
    const same = places.get(keyOf(row));
    if (same) same.push(place);
    else places.set(keyOf(row), [place]);
  };
  rows.forEach(note);
  // Of a column that the workbook lacks, the rows keep what they have.
  const given = columns.map((name) => added.columns.includes(name));
  for (const row of fresh) {
    const same = places.get(keyOf(row));
    if (!same) {
      if (pk_update_type !== 2) note(row, rows.push(row) - 1);
    } else if (pk_update_type !== 1) {
      for (const place of same) rows[place] = rows[place]!.map((cell, column) => (given[column] ? row[column]! : cell));
    }
  }
  return rows;
}

const placed = ({ columns, data }: QueryResult, wanted: string[]): Cell[][] => {
  const places = wanted.map((name) => columns.indexOf(name));
  return data.map((row) => places.map((place) => row[place] ?? null));
};
