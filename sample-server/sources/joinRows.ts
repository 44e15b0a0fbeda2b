import groupBy from 'lodash/groupBy';
import isEqual from 'lodash/isEqual';
import mapValues from 'lodash/mapValues';
import type { DataAssetTable } from '../../renderer/contracts/data';
import { amountOf } from '../../renderer/kernel/numbers';
import { RefusedRequest } from '../http';
import type { Cell, QueryResult } from '../store';

type Strategy = Pick<DataAssetTable, 'update_type' | 'pk_update_type' | 'primary_key'>;

/**
 * How the rows of a new workbook meet those that a sheet has; both go by the names of the source. Several rows may have one
 * key, as the lines of an order have its number: then the new ones take the place of all the old ones.
 */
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
  // "1,001" is the number 1001, but the account 6602.10 is not 6602.1.
  const isNumber = columns.map((_, place) => !rows.some((row) => typeof row[place] === 'string'));
  const textOf = (cell: Cell | undefined, place: number) =>
    String((isNumber[place] ? amountOf(cell) : undefined) ?? cell ?? '');
  const keys = primary_key.split(',').map((name) => columns.indexOf(name.trim()));
  const keyOf = (row: Cell[]) => JSON.stringify(keys.map((place) => textOf(row[place], place).trim()));
  const old = groupBy(rows, keyOf);
  const next = pk_update_type === 1 ? {} : groupBy(fresh, keyOf);
  const isGiven = columns.map((name) => added.columns.includes(name));
  const isWhole = !isGiven.includes(false);
  /** What the workbook says, or would say, of the lines of each key. */
  const partsOf = (all: Record<string, Cell[][]>) =>
    mapValues(all, (lines) =>
      lines.map((row) => JSON.stringify(row.map((cell, place) => isGiven[place] && textOf(cell, place)))).sort(),
    );
  const [was, will] = isWhole ? [{}, {}] : [partsOf(old), partsOf(next)];
  const unchanged = new Set(Object.keys(will).filter((key) => isEqual(was[key], will[key])));
  const areAlike = (lines: string[]) => lines[0] === lines.at(-1);

  const kept = rows.flatMap((row) => {
    const key = keyOf(row);
    const [before, after] = [old[key]!, next[key]];
    if (!after || unchanged.has(key)) return [row];
    if (isWhole) return row === before[0] ? after : [];
    // Of a column that the workbook lacks, rows keep what they have, if it is clear which row is which.
    const isForAll = after.length === 1 || after.length === before.length;
    if (!isForAll || !areAlike(was[key]!) || !areAlike(will[key]!)) {
      const lacking = columns.filter((_, column) => !isGiven[column]).join('、');
      const name = (JSON.parse(key) as string[]).join('、');
      throw new RefusedRequest(400, `主键“${name}”有多行，而文件缺少“${lacking}”，无法确定更新哪一行`);
    }
    return [row.map((cell, column) => (isGiven[column] ? after[0]![column]! : cell))];
  });
  return pk_update_type === 2 ? kept : [...kept, ...fresh.filter((row) => !old[keyOf(row)])];
}

const placed = ({ columns, data }: QueryResult, wanted: string[]): Cell[][] => {
  const places = wanted.map((name) => columns.indexOf(name));
  return data.map((row) => places.map((place) => row[place] ?? null));
};
