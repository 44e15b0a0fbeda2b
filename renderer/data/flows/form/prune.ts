/*
 * Walks the values of a form along its schemas and builds a pruned copy, with filterEmpty and
 * pruneValue calling each other for nested parts.
 */
import type { FieldSchema } from '../../../contracts/flow';
import type { Json } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';
import { childFields, getFieldType, hasFormInside } from './factory';
import { isNoFile } from './fileValue';
import { pairsToRecord } from './pairs';
import { isEmpty } from './values';

/** The values of a form without those that say nothing. Members that no field describes stay. */
export function filterEmpty(values: Json, fields: FieldSchema[]): Json {
  const byKey = new Map(fields.map((field) => [field.key, field]));
  return Object.fromEntries(
    Object.entries(values).flatMap(([key, value]) => {
      const field = byKey.get(key);
      const pruned = field ? pruneValue(value, field) : value;
      // Emptiness is judged after pruning, so an object whose members all fell away goes too.
      return field && isEmpty(pruned) ? [] : [[key, pruned]];
    }),
  );
}

function pruneValue(value: unknown, field: FieldSchema): unknown {
  const type = getFieldType(field);
  if (type === 'FileFiled') return isNoFile(value) ? undefined : value;
  // The list of rows exists for editing; what is saved is a record.
  if (type === 'DictField' && Array.isArray(value)) return pairsToRecord(value);
  if (!hasFormInside(field)) return value;
  const prune = (part: unknown) => (isRecord(part) ? filterEmpty(part, childFields(field, part)) : part);
  // Dropping list elements moves later ones forward, so places in the result may differ from those
  // in the form.
  return Array.isArray(value) ? value.map(prune).filter((element) => !isEmpty(element)) : prune(value);
}
