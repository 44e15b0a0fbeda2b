import type { FormField, FormSchema } from '../../../renderer/contracts/form';
import type { Json } from '../../../renderer/contracts/widget';
import { isRecord, listOf } from '../../../renderer/kernel/records';

/** A form of the sample company with its first records, newest first. */
export interface SampleForm {
  id: number;
  name: string;
  /** Of the data sheet that holds its records. */
  sheet: number;
  schema: FormSchema;
  /** It can be filled in, and can't be deleted. */
  isPublished?: boolean;
  /** The schema travels as text, as older servers send it. */
  sentAsText?: boolean;
  /** No two records have the same value in this field. */
  unique?: string;
  records(now: Date): Json[];
}

/** A field that holds a value; the column of a list has the path "costs.price". */
export interface SampleField {
  path: string;
  title: string;
  field: FormField;
  /** Where records keep the value: several places for a range that is bound to a start and an end. */
  stored: string[];
}

export function fieldsOf(schema: FormField, prefix = ''): SampleField[] {
  return Object.entries(schema.properties ?? {}).flatMap(([key, field]): SampleField[] => {
    const path = prefix + key;
    const inner = field.items?.properties ? field.items : field;
    if (inner.properties) return fieldsOf(inner, `${path}.`);
    if (field.type === 'void') return [];
    const bound = typeof field.bind === 'string' || Array.isArray(field.bind) ? listOf(field.bind) : [key];
    return [{ path, title: field.title ?? key, field, stored: bound.map((place) => prefix + String(place)) }];
  });
}

/** The values at a path; below a list one for each of its rows. */
export function valuesAt(data: unknown, path: string): unknown[] {
  let found: unknown[] = [data];
  for (const key of path.split('.')) {
    found = found
      .flatMap((value) => (Array.isArray(value) ? value : [value]))
      .map((value) => (isRecord(value) ? value[key] : undefined));
  }
  return found.filter((value) => value !== undefined && value !== null && value !== '');
}

export const picture = (name: string, title = name) => ({
  url: `/media/samples/${encodeURIComponent(title)}.svg`,
  name: `${name}.svg`,
  type: 'svg',
  size: 640,
});
