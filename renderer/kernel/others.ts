import type { Others } from '../contracts/sheet';
import { isAbsent, isRecord, safeEntries } from './records';

/**
 * A newer client may have written what this one doesn't know. An editor keeps it beside what it edits, and stores it again:
 *
 *   const others = othersOf(stored, write(read(stored)));
 *   save(withOthers(write(edited), others));
 */

/** What a stored record has beyond the same record after its way through an editor; nothing where that knows it all. */
export function othersOf(stored: unknown, known: unknown): Others | undefined {
  const others: [string[], unknown][] = [];
  collect(stored, known, [], others);
  return others.length > 0 ? others : undefined;
}

function collect(stored: unknown, known: unknown, way: string[], others: [string[], unknown][]): void {
  if (!isRecord(stored) || !isRecord(known)) return;
  for (const [key, value] of safeEntries(stored)) {
    if (isAbsent(value)) continue;
    // What the editor has emptied it knows.
    if (known[key] === undefined) others.push([[...way, key], value]);
    else collect(value, known[key], [...way, key], others);
  }
}

/** The record with them. What the editor says itself wins, and what hung on a part that is gone goes with it. */
export function withOthers<Stored extends object>(record: Stored, others: Others | undefined): Stored {
  return (others ?? []).reduce((result, [way, value]) => placed(result, way, value), record);
}

function placed<Stored extends object>(record: Stored, [key = '', ...way]: readonly string[], value: unknown): Stored {
  const own: unknown = Reflect.get(record, key);
  if (way.length === 0) return own === undefined ? { ...record, [key]: value } : record;
  return isRecord(own) ? { ...record, [key]: placed(own, way, value) } : record;
}
