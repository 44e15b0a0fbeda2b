/** The filters of a method of Baison E3: what its schema asks for, and what is sent of it. */
import type { Json } from '../../../../contracts/widget';
import { isMissing, isRecord, recordOf } from '../../../../kernel/records';

export interface SchemaField {
  name: string;
  /** The property names from the top down to it. */
  path: string[];
  schema: Json;
  required: boolean;
}

export function getBaisonE3SchemaFields(parent: unknown, above: string[] = []): SchemaField[] {
  if (!isRecord(parent) || !isRecord(parent.properties)) return [];
  const required = Array.isArray(parent.required) ? parent.required : [];
  return Object.entries(parent.properties).flatMap(([name, property]) => {
    const schema = recordOf(property);
    const path = [...above, name];
    const isBranch = schema.type === 'object' && Object.keys(recordOf(schema.properties)).length > 0;
    return isBranch
      ? getBaisonE3SchemaFields(schema, path)
      : [{ name, path, schema, required: required.includes(name) }];
  });
}

/** Without what is empty. Lists stay as they are. */
export function compactBaisonE3Filters(value: unknown): unknown {
  if (!isRecord(value) || Array.isArray(value)) return value;
  const isEmpty = (entry: unknown) => isMissing(entry) || (isRecord(entry) && Object.keys(entry).length === 0);
  return Object.fromEntries(
    Object.entries(value)
      .map(([name, entry]) => [name, compactBaisonE3Filters(entry)] as const)
      .filter(([, entry]) => !isEmpty(entry)),
  );
}
