import { isRecord, type PlainRecord, safeEntries } from '../../../kernel/records';

/** Settings that are stored flat name a nested value by its path: "refresh__icon" is the `icon` of `refresh`. */
export function expandFlatKeys<Value>(flat: Value): Value extends object ? PlainRecord : Value {
  if (!isRecord(flat)) return flat as never;
  const expanded: PlainRecord = {};
  for (const [key, value] of safeEntries(flat)) {
    const path = key.split('__');
    const last = path.pop()!;
    let place = expanded;
    for (const name of path) {
      const known = place[name];
      const inner = isRecord(known) ? { ...known } : {}; // the stored record stays as it is
      place[name] = inner;
      place = inner;
    }
    place[last] = value;
  }
  return expanded as never;
}
