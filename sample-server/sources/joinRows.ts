import type { DataAssetTable } from '../../renderer/contracts/data';
import { amountOf } from '../../renderer/kernel/numbers';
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
  const keys = primary_key.split(',').map((name) => {
    const place = columns.indexOf(name.trim());
    // "1,001" is the number 1001, but the account 6602.10 is not 6602.1.
    return { place, isNumber: !rows.some((row) => typeof row[place] === 'string') };
  });
  const keyOf = (row: Cell[]) =>
    JSON.stringify(
      keys.map(({ place, isNumber }) =>
        String((isNumber ? amountOf(row[place]) : undefined) ?? row[place] ?? '').trim(),
      ),
    );
  const [old, next] = [byKey(rows, keyOf), byKey(fresh, keyOf)];
  // Of a column that the workbook lacks, the rows keep what they have.
  const given = columns.map((name) => added.columns.includes(name));
  const isPartial = given.includes(false);
  const differ = (lines: Cell[][], column: number) =>
    new Set(lines.map((line) => line[column]).filter((cell) => typeof cell === 'number')).size > 1;
  // Where the workbook has the amounts of single lines, each of its rows is one line.
  const ofLines = new Set(
    [...old.keys()].filter((key) => given.some((isGiven, column) => isGiven && differ(old.get(key)!, column))),
  );
  const updated = (former: Cell[] | undefined, line: Cell[]) =>
    line.map((cell, column) => (given[column] ? cell : (former?.[column] ?? null)));
  const kept = rows.flatMap((row) => {
    const key = keyOf(row);
    const lines = pk_update_type === 1 ? undefined : next.get(key);
    if (!lines) return [row];
    // One row that says less than the sheet, such as the state of an order, is meant for all its lines.
    if (lines.length === 1 && isPartial && !ofLines.has(key)) return [updated(row, lines[0]!)];
    const present = old.get(key)!;
    if (row !== present[0]) return [];
    if (!isPartial) return lines;
    const former = formerLines(lines, present, given);
    return lines.map((line) => updated(former.get(line), line));
  });
  return pk_update_type === 2 ? kept : [...kept, ...fresh.filter((row) => !old.has(keyOf(row)))];
}

/** Which old line each new one was: that with the same cells, else with the same texts or amounts, else the next one. */
function formerLines(lines: readonly Cell[][], present: readonly Cell[][], given: readonly boolean[]) {
  const found = new Map<Cell[], Cell[]>();
  const cells = (row: Cell[]) => row.filter((_, column) => given[column]).map((cell) => amountOf(cell) ?? cell);
  const texts = (row: Cell[]) => cells(row).filter((cell) => typeof cell !== 'number');
  const amounts = (row: Cell[]) => cells(row).filter((cell) => typeof cell === 'number');
  for (const likeness of [cells, texts, amounts, () => []]) {
    const keyOf = (row: Cell[]) => JSON.stringify(likeness(row));
    const taken = new Set(found.values());
    const left = byKey(present.filter((row) => !taken.has(row)).reverse(), keyOf);
    for (const line of lines) {
      const former = found.has(line) ? undefined : left.get(keyOf(line))?.pop();
      if (former) found.set(line, former);
    }
  }
  return found;
}

function byKey(rows: readonly Cell[][], keyOf: (row: Cell[]) => string): Map<string, Cell[][]> {
  const groups = new Map<string, Cell[][]>();
  for (const row of rows) {
    const key = keyOf(row);
    const known = groups.get(key);
    if (known) known.push(row);
    else groups.set(key, [row]);
  }
  return groups;
}

const placed = ({ columns, data }: QueryResult, wanted: string[]): Cell[][] => {
  const places = wanted.map((name) => columns.indexOf(name));
  return data.map((row) => places.map((place) => row[place] ?? null));
};
