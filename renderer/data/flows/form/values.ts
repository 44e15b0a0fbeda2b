import type { FieldSchema } from '../../../contracts/flow';
import { isRecord, recordOf } from '../../../kernel/records';

/** The keys and list places that lead from a form's values to one of them. */
export type ValuePath = readonly (string | number)[];

export function getAt(value: unknown, path: ValuePath): unknown {
  let found = value;
  for (const step of path) {
    const isThere = found !== null && typeof found === 'object' && Object.hasOwn(found, step);
    if (!isThere) return undefined;
    found = (found as Record<string | number, unknown>)[step];
  }
  return found;
}

/** The same value with another one at this place. All that doesn't lead there is shared; nothing is changed. */
export function setAt<Value>(value: Value, path: ValuePath, next: unknown): Value {
  const [step, ...rest] = path;
  if (step === undefined) return next as Value;
  const inner = setAt(getAt(value, [step]), rest, next);
  if (typeof step === 'number') {
    const list = Array.isArray(value) ? [...value] : [];
    list[step] = inner;
    return list as Value;
  }
  // Not by assignment: a key may be called "__proto__".
  return Object.fromEntries([...Object.entries(recordOf(value)), [step, inner]]) as Value;
}

/** Absent, null, "", [] and {}; 0 and false are values. */
export function isEmpty(value: unknown): boolean {
  if (value === undefined || value === null || value === '') return true;
  if (Array.isArray(value)) return value.length === 0;
  return isRecord(value) && Object.keys(value).length === 0;
}

/** Other fields follow from what it says, or from a part of it. */
export const drivesOthers = ({ alters_dynamic_fields, children }: FieldSchema): boolean =>
  Boolean(alters_dynamic_fields || children?.some(drivesOthers));
