/*
 * Walks the values beside the flat schema and rebuilds each record on the way. `isHidden` gets the
 * flat key and the path with row numbers, so one row can hide what another shows.
 */
import type { Json } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';
import type { FlatSchema } from './flat';
import type { DataPath } from './paths';

/** The values without those of hidden fields. The values given stay as they are: they are the form's own. */
export function removeHiddenValues(
  values: Json | undefined,
  flat: FlatSchema,
  isHidden: (flatKey: string, path: DataPath) => boolean,
): Json {
  const walk = (record: Json, prefix: string, path: DataPath): Json =>
    Object.fromEntries(
      Object.entries(record).map(([key, value]) => {
        const ownKey = prefix ? `${prefix}.${key}` : key;
        // `flatten` stores a list of rows under "rows[]", so the plain name is tried first.
        const flatKey = Object.hasOwn(flat, ownKey) ? ownKey : `${ownKey}[]`;
        const ownPath = [...path, key];
        const field = Object.hasOwn(flat, flatKey) ? flat[flatKey]!.schema : undefined;
        // The key stays, with undefined as its value; `cleanFormValues` drops it later.
        if (field && isHidden(flatKey, ownPath)) return [key, undefined];
        if (isRecord(value) && field?.type !== 'array') return [key, walk(value, ownKey, ownPath)];
        if (!Array.isArray(value) || !field?.items) return [key, value];
        return [key, value.map((row, place) => (isRecord(row) ? walk(row, flatKey, [...ownPath, place]) : row))];
      }),
    );
  return walk(values ?? {}, '', []);
}
