/*
 * Splits the records of a group by the text of its key and expands the group once per value, one
 * part below the other. Each part starts at the row where the one before ended, and the results
 * are joined into a single expansion.
 */
import { groupBy } from '../../engine/data/group';
import type { RegionExpansion } from '../../engine/layouts/layout';
import { repeats, rowsInRange } from '../../engine/layouts/layout';
import { CoordinateMap } from '../../engine/merges/CoordinateMap';
import { onlyRows, passingRows } from '../intake/records';
import { expandGroup, type Group } from './group';
import { Member } from './trees';

/** The whole group stands once for each value of its key: of those that the setting lists, else of all. */
export function repeatGroup(group: Group): RegionExpansion {
  const { sheet, range, frame, within, startRow } = group;
  // The key and the filters are taken out of the plan that the parts get: rows are filtered once
  // here, and a part does not repeat by the key again.
  const { repeatKey = '', repeatValue = '', filter, headerFilter, ...plan } = group.plan;
  const hasCards = rowsInRange(sheet.model, range).filter(repeats).length > 1;
  const all = new Member(within);
  const parts: RegionExpansion[] = [];
  const groups: [first: number, last: number][] = [];
  let nextRow = startRow;
  const rows = passingRows(frame, within.rows, { filter, headerFilter });
  for (const { value, own } of rowsByValue(group, rows, repeatKey, repeatValue)) {
    const member = all.add(value);
    member.rows.push(...own);
    const part = expandGroup({
      ...group,
      plan: { ...plan, layout: hasCards ? 'blockRepeat' : 'expand' },
      within: member,
      startRow: nextRow,
    });
    // Both ends count: a part that starts at 4 and leaves 9 as the next row is noted as 4 to 8.
    groups.push([nextRow, part.nextRow - 1]);
    parts.push(part);
    nextRow = part.nextRow;
  }
  const coordinates = new CoordinateMap();
  for (const part of parts) coordinates.addAll(part.coordinates);
  const [widest] = parts.toSorted((one, other) => (other.columns?.length ?? 0) - (one.columns?.length ?? 0));
  return {
    nextRow,
    coordinates,
    columns: widest?.columns,
    merges: parts.flatMap(({ merges }) => merges),
    consumedMerges: new Set(sheet.model.merges),
    groups,
  };
}

function rowsByValue({ frame }: Group, rows: readonly number[], key: string, listed: string) {
  if (rows.length === 0) return [];
  const part = onlyRows(frame, rows);
  const { of, firstRows } = groupBy(part, [{ field: key }]);
  // Group numbers and first rows are positions within the part, while own holds positions in the
  // whole frame. With rows 3, 5, 8 and groups 0, 1, 0, the first value owns 3 and 8.
  const found = Array.from(firstRows, (row) => ({ value: String(part.find(key)?.at(row) ?? ''), own: [] as number[] }));
  of.forEach((group, place) => {
    found[group]!.own.push(rows[place]!);
  });
  const wanted = listed
    .split(',')
    .map((value) => value.trim())
    .filter(Boolean);
  // Listed values come in the order of the list. One without records is left out, and one listed
  // twice stands twice.
  return wanted.length === 0 ? found : wanted.flatMap((name) => found.find(({ value }) => value === name) ?? []);
}
