import type { Json } from '../../../contracts/widget';
import { isAbsent, isRecord } from '../../../kernel/records';

/**
 * Values without what is empty: no entry of nothing, no record without entries, no list without entries. The rows of a
 * list stay, as does everything that is neither record nor list.
 */
export function cleanFormValues(values: Json | undefined, keepListHoles = false): Json {
  const result: Json = {};
  for (const [key, value] of Object.entries(values ?? {})) {
    if (isAbsent(value)) continue;
    const cleaned = isRecord(value)
      ? cleanFormValues(value, keepListHoles)
      : Array.isArray(value)
        ? cleanList(value, keepListHoles)
        : value;
    const isEmpty = Array.isArray(value) ? value.length === 0 : isRecord(cleaned) && Object.keys(cleaned).length === 0;
    if (!isEmpty) result[key] = cleaned;
  }
  return result;
}

function cleanList(list: unknown[], keepListHoles: boolean): unknown[] {
  const entries = keepListHoles ? list : list.filter((entry) => !isAbsent(entry));
  return entries.map((entry) => {
    if (Array.isArray(entry)) return cleanList(entry, keepListHoles);
    return isRecord(entry) ? cleanFormValues(entry, keepListHoles) : entry;
  });
}
