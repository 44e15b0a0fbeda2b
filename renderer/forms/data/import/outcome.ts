import groupBy from 'lodash/groupBy';
import type { ImportResult } from './importRecords';

/** "2–101, 203" */
export function spansText(places: readonly number[]): string {
  const rows = places.toSorted((one, other) => one - other);
  const starts = rows.filter((row, place) => rows[place - 1] !== row - 1);
  const ends = rows.filter((row, place) => rows[place + 1] !== row + 1);
  return starts.map((start, place) => (start === ends[place] ? start : `${start}–${ends[place]}`)).join(', ');
}

/** An import that was stopped leaves thousands of rows for one reason. */
export const byReason = (failures: ImportResult['failures']) =>
  Object.entries(groupBy(failures, 'reason')).map(([reason, found]) => ({ reason, rows: found.map(({ row }) => row) }));
