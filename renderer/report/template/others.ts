import type { Others } from '../../contracts/sheet';
import { isAbsent, isRecord, safeEntries } from '../../kernel/records';

/**
 * A newer client may have written what this one doesn't know. The designer carries it along with the cell, row, column,
 * style or group that it belongs to, and stores it again.
 */

/** What a stored record has beyond the same record after its way through the designer; nothing where that knows it all. */
export function othersOf(stored: unknown, known: unknown): Others | undefined {
  const others: [string[], unknown][] = [];
  collect(stored, known, [], others);
  return others.length > 0 ? others : undefined;
}

function collect(stored: unknown, known: unknown, way: string[], others: [string[], unknown][]): void {
  if (!isRecord(stored) || !isRecord(known)) return;
  for (const [key, value] of safeEntries(stored)) {
    if (isAbsent(value)) continue;
    if (isAbsent(known[key])) others.push([[...way, key], value]);
    else collect(value, known[key], [...way, key], others);
  }
}

/** The record with them. What the designer says itself wins, and what hung on a part that is gone goes with it. */
export function withOthers<Stored extends object>(record: Stored, others: Others | undefined): Stored {
  return (others ?? []).reduce((result, [way, value]) => placed(result, way, value), record);
}

function placed<Stored extends object>(record: Stored, [key = '', ...way]: readonly string[], value: unknown): Stored {
  const own: unknown = Reflect.get(record, key);
  if (way.length === 0) return isAbsent(own) ? { ...record, [key]: value } : record;
  return isRecord(own) ? { ...record, [key]: placed(own, way, value) } : record;
}
