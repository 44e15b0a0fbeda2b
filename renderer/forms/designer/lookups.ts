/**
 * Finding fields of a form in the designer. A path lists the keys from the root down to a field; the columns of a list
 * follow the list's key directly. No lookup changes the form.
 */
import type { FormField, FormSchema } from '../../contracts/form';
import { isRecord } from '../../kernel/records';
import { orderedFields } from '../render/schema/order';

export type FieldPath = readonly string[];

/** They hold lists of plain values, whatever else their record says. */
const LEAVES = new Set(['multiSelect', 'checkboxes', 'transfer']);

/** Their rows have columns, also before the first one is there. */
const LISTS = new Set([
  'list1',
  'list',
  'tableList',
  'cardList',
  'cardListView',
  'drawerList',
  'virtualList',
  'tabList',
]);

/** Whether fields can be put into this one. */
export function isContainer(field: FormField | null | undefined): boolean {
  const widget = String(field?.widget ?? '');
  if (!field || LEAVES.has(widget) || field.widgetType === 'field') return false;
  if (field.type === 'array') return isRecord(field.items?.properties) || LISTS.has(widget);
  return field.type === 'object' || isRecord(field.properties);
}

/** The fields in a container, in the order in which the form shows them. */
export function childEntries(container: FormField | null | undefined): [string, FormField][] {
  if (!container || !isContainer(container)) return [];
  return orderedFields(container.type === 'array' ? container.items?.properties : container.properties);
}

/** What a field is called: its title without markup, or else its key. */
export const titleOf = (field: FormField, key: string): string => String(field.title || key).replace(/<[^>]*>/g, '');

const childOf = (node: FormField | undefined, key: string): FormField | undefined => {
  for (const properties of [node?.properties, node?.items?.properties]) {
    if (properties && Object.hasOwn(properties, key)) return properties[key];
  }
  return undefined;
};

/** The field at a path; a list is returned as itself. */
export function getFieldAtPath(schema: FormSchema, path: FieldPath | null | undefined): FormField | null {
  if (!path?.length) return null;
  let field: FormField | undefined = schema;
  for (const key of path) field = childOf(field, key);
  return field ?? null;
}

/** The record whose `properties` hold the fields at a path: for a list its `items`, for the empty path the form. */
export function getNodeAtPath(schema: FormSchema, path: FieldPath): FormField | null {
  const field = path.length ? getFieldAtPath(schema, path) : schema;
  return field?.type === 'array' && field.items ? field.items : field;
}

/** The first field with a key: first among those of a container, then inside each of them. */
export function findFieldByKey(
  schema: FormField,
  key: string,
): { path: FieldPath; schema: FormField; parent: FormField } | null {
  const parent = schema.type === 'array' && schema.items ? schema.items : schema;
  const own = childOf(parent, key);
  if (own) return { path: [key], schema: own, parent };
  for (const [name, child] of childEntries(schema)) {
    const found = findFieldByKey(child, key);
    if (found) return { ...found, path: [name, ...found.path] };
  }
  return null;
}

/** Whether the field is a table or stands in one. */
export const isPathInTableList = (schema: FormSchema, path: FieldPath): boolean =>
  path.some((_key, place) => getFieldAtPath(schema, path.slice(0, place + 1))?.widget === 'tableList');

export const splitFieldPath = (path: FieldPath): { parentPath: FieldPath; id: string } => ({
  parentPath: path.slice(0, -1),
  id: path.at(-1) ?? '',
});

export function getSiblingPosition(schema: FormSchema, path: FieldPath): { keys: string[]; index: number } | null {
  const { parentPath, id } = splitFieldPath(path);
  const keys = childEntries(getNodeAtPath(schema, parentPath)).map(([key]) => key);
  const index = keys.indexOf(id);
  return path.length > 0 && index >= 0 ? { keys, index } : null;
}

export function getFirstChildPath(schema: FormSchema, path: FieldPath): FieldPath | null {
  const first = childEntries(getNodeAtPath(schema, path))[0];
  return first ? [...path, first[0]] : null;
}

/** How slots of the canvas name the container that they stand in. */
export const containerKeyOf = (path: FieldPath): string => path.join('/');

export const isSamePath = (one: FieldPath | null | undefined, other: FieldPath | null | undefined): boolean =>
  one === other || (one?.length === other?.length && Boolean(one?.every((key, place) => key === other?.[place])));

/** Whether a path is `outer` or lies inside it. */
export const isWithin = (path: FieldPath, outer: FieldPath): boolean =>
  path.length >= outer.length && outer.every((key, place) => key === path[place]);

/** The name by which rules refer to a field: "orders[].amount". */
export function ruleSourceOf(schema: FormSchema, path: FieldPath): string {
  return path
    .map((key, place) => {
      const isList = place < path.length - 1 && getFieldAtPath(schema, path.slice(0, place + 1))?.type === 'array';
      return isList ? `${key}[]` : key;
    })
    .join('.');
}
