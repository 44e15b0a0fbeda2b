import groupBy from 'lodash/groupBy';
import type { Id } from '../../../contracts/widget';
import type { ImportResult } from './importRecords';

export const MOST_NAMED = 100;

/** Where the outcome waits for a user whose login or client ended before he had read it. */
export const leftImport = (form: Id | undefined) => `import ${form}`;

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

export type Outcome = ReturnType<typeof outcomeOf>;

/** What is told of an import: short, however many rows it had. */
export function outcomeOf({ success, failures, unknown }: ImportResult) {
  const reasons = byReason(failures.toSorted((one, other) => one.row - other.row));
  const others = reasons.slice(MOST_NAMED).flatMap(({ rows }) => rows);
  return {
    counts: { success, failed: failures.length, unknown: unknown.length },
    unknown: spansText(unknown),
    reasons: reasons.slice(0, MOST_NAMED).map(({ reason, rows }) => ({ reason, rows: spansText(rows) })),
    others: { count: others.length, rows: spansText(others) },
  };
}
