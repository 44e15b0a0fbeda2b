import type { FieldSchema } from '../../../../contracts/flow';
import { isRecord } from '../../../../kernel/records';
import { childFields, getFieldType } from '../../form/factory';
import { getAt, type ValuePath } from '../../form/values';

/** A part of a nested value that has an editor of its own: a list, an object, or one element of a list. */
export interface Part {
  path: (string | number)[];
  /** Absent for an element, which is called by its place in the list. */
  label?: string;
  isList: boolean;
  /** The fields of the object, or of each element. */
  fields: FieldSchema[];
}

export interface PartNode extends Part {
  key: string;
  children: PartNode[];
}

export const partKey = (path: ValuePath): string => JSON.stringify(path);

const PARTS = ['TreeFormField', 'TreeListField', 'TreeField'];
const isPart = (field: FieldSchema) => PARTS.includes(getFieldType(field));

/** The tree beside the editors, made from schema and value alone. A text in the place of an element has no parts. */
export function partTree(field: FieldSchema, value: unknown, path: ValuePath): PartNode {
  const fields = childFields(field, value);
  const isList = field.type === 'list';
  const inside = (held: unknown, at: ValuePath) =>
    fields.filter(isPart).map((child) => partTree(child, getAt(held, [child.key]), [...at, child.key]));
  const elements = isList && Array.isArray(value) ? value : [];
  return {
    key: partKey(path),
    path: [...path],
    label: field.label || field.key,
    isList,
    fields,
    children: isList
      ? elements.flatMap((element, place) => {
          if (!isRecord(element)) return [];
          const at = [...path, place];
          return {
            key: partKey(at),
            path: at,
            isList: false,
            fields,
            children: inside(element, at),
          };
        })
      : inside(value, path),
  };
}

/** The parts from the whole down to the one at this path, or to the last that is still there. */
export function partsOnWay(root: PartNode, path: ValuePath): PartNode[] {
  const next = root.children.find((child) => child.path.every((step, place) => step === path[place]));
  return next ? [root, ...partsOnWay(next, path)] : [root];
}
