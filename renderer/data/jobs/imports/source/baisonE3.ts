/** The filters of a method of Baison E3: what its schema asks for, and what is sent of it. */
import type { Json } from '../../../../contracts/widget';
import { isRecord } from '../../../../kernel/records';

export interface SchemaField {
  name: string;
  /** The property names from the top down to it. */
  path: string[];
  spec: Json;
  required: boolean;
}

export function getBaisonE3SchemaFields(schema: unknown, above: string[] = []): SchemaField[] {
  if (!isRecord(schema) || !isRecord(schema.properties)) return [];
  const required = Array.isArray(schema.required) ? schema.required : [];
  return Object.entries(schema.properties).flatMap(([name, property]) => {
    const spec = isRecord(property) ? property : {};
    const path = [...above, name];
    const isBranch = spec.type === 'object' && isRecord(spec.properties) && Object.keys(spec.properties).length > 0;
    return isBranch ? getBaisonE3SchemaFields(spec, path) : [{ name, path, spec, required: required.includes(name) }];
  });
}

/** Without what is empty. Lists stay as they are. */
export function compactBaisonE3Filters(value: unknown): unknown {
  if (!isRecord(value) || Array.isArray(value)) return value;
  const isEmpty = (entry: unknown) =>
    entry === undefined || entry === null || entry === '' || (isRecord(entry) && Object.keys(entry).length === 0);
  return Object.fromEntries(
    Object.entries(value)
      .map(([name, entry]) => [name, compactBaisonE3Filters(entry)] as const)
      .filter(([, entry]) => !isEmpty(entry)),
  );
}
