import type { FormField } from '../../../contracts/form';
import { orderedFields } from './order';
import { childrenOf, isRowList } from './paths';

export interface FlatField {
  /** The flat key of the group or list around it; the form's own entry has none. */
  parent?: string;
  /** The field without the fields inside it. */
  schema: FormField & { $id: string };
  children: string[];
}

/** All fields by their flat key; the form itself is "#". */
export type FlatSchema = Readonly<Record<string, FlatField>>;

const known = new WeakMap<FormField, FlatSchema>();

export function flatSchemaOf(schema: FormField): FlatSchema {
  let flat = known.get(schema);
  if (!flat) {
    flat = flatten(schema);
    known.set(schema, flat);
  }
  return flat;
}

function flatten(root: FormField): FlatSchema {
  const flat: Record<string, FlatField> = {};
  const add = (field: FormField, key: string, parent?: string) => {
    const children = orderedFields(childrenOf(field)).map(([name, child]) => {
      const path = key === '#' ? name : `${key}.${name}`;
      return [isRowList(child) ? `${path}[]` : path, child] as const;
    });
    if (field.type || key === '#') {
      const schema = { $id: key, ...field };
      if (isRowList(field)) schema.items = { ...field.items, properties: {} };
      else if (field.properties) schema.properties = {};
      flat[key] = { ...(parent !== undefined && { parent }), schema, children: children.map(([path]) => path) };
    }
    for (const [path, child] of children) add(child, path, key);
  };
  add(root, '#');
  return flat;
}
