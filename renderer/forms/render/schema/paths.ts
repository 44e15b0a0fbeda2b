/**
 * The three ways to name a field, for a column "qty" of row 2 of the list "items" in the group "order":
 *
 *   data path   order.items.[2].qty   where its value lives, as text or as a list of keys and row numbers
 *   flat key    order.items[].qty     the field itself, in whichever row
 *   row path    order.items[2].qty    the field in one row
 */
import type { FormField } from '../../../contracts/form';
import { isRecord, recordOf } from '../../../kernel/records';

export type DataPath = readonly (string | number)[];

/** What every widget is told about its place. */
export interface FieldPathInfo {
  /** The numbers of the rows around it, outer first. */
  dataIndex: number[];
  dataPath: string;
  /** The flat key. */
  schemaPath: string;
}

export const isRowNumber = (step: string | number): step is number => typeof step === 'number';

/** No list has a row with a longer number: it is the name of a field. */
const toStep = (step: string | number): string | number =>
  typeof step === 'string' && /^\d{1,6}$/.test(step) ? Number(step) : step;

/** Reads data paths and row paths, with or without a "." before a row number. */
export function parsePath(path: string | number | DataPath): DataPath {
  if (typeof path === 'number') return [path];
  if (typeof path !== 'string') return path.map(toStep);
  return path
    .split(/[.[\]]+/)
    .filter((step) => step !== '')
    .map(toStep);
}

export const dataPathText = (path: DataPath): string =>
  path.map((step) => (isRowNumber(step) ? `[${step}]` : step)).join('.');

export const rowPathText = (path: DataPath): string =>
  path.reduce<string>((text, step) => {
    if (isRowNumber(step)) return `${text}[${step}]`;
    return text === '' ? step : `${text}.${step}`;
  }, '');

/** The flat key that a data path or a row path belongs to. */
export const flatKeyOf = (path: string | DataPath): string => rowPathText(parsePath(path)).replace(/\[\d+\]/g, '[]');

export function readPath(values: unknown, path: DataPath): unknown {
  let value = values;
  for (const step of path) {
    if (typeof value !== 'object' || value === null || !Object.hasOwn(value, step)) return undefined;
    value = (value as Record<string | number, unknown>)[step];
  }
  return value;
}

/** The values with another one at this place. What did not change is shared with the given ones. */
export function writePath<Values>(values: Values, path: DataPath, value: unknown): Values {
  const [step, ...rest] = path;
  if (step === undefined) return value as Values;
  if (step === '__proto__') return values;
  if (isRowNumber(step)) {
    const list = Array.isArray(values) ? [...values] : [];
    while (list.length < step) list.push(undefined);
    list[step] = writePath(list[step], rest, value);
    return list as Values;
  }
  const record: Record<string, unknown> = recordOf(values);
  return {
    ...record,
    [step]: writePath(Object.hasOwn(record, step) ? record[step] : undefined, rest, value),
  } as Values;
}

export function removePath<Values>(values: Values, path: DataPath): Values {
  const key = path.at(-1)!;
  const holder = readPath(values, path.slice(0, -1));
  if (!isRecord(holder) || !Object.hasOwn(holder, key)) return values;
  const { [key]: _removed, ...rest } = holder;
  return writePath(values, path.slice(0, -1), rest);
}

/** `rootPath` ends with the row's number; `path` begins with it. Outside lists `path` is the whole path. */
export const absolutePath = (rootPath: DataPath, path: DataPath): DataPath => [...rootPath.slice(0, -1), ...path];

export function resolveFieldPaths({ rootPath, path }: { rootPath: DataPath; path: DataPath }): FieldPathInfo {
  const absolute = absolutePath(rootPath, path);
  return {
    dataIndex: rootPath.filter(isRowNumber),
    dataPath: dataPathText(absolute),
    schemaPath: flatKeyOf(absolute),
  };
}

/** The fields inside a group, or the columns of a list. */
export const childrenOf = (field: FormField | undefined): Record<string, FormField> =>
  (isRowList(field) ? field.items.properties : field?.properties) ?? {};

export const isRowList = (field: FormField | undefined): field is FormField & { items: FormField } =>
  field?.type === 'array' && field.items?.type === 'object';

/** Where a field's record lies in its schema. */
export function schemaTreePath(flatKey: string): string[] {
  const path: string[] = [];
  for (const key of flatKey.split('.')) {
    if (path.at(-1) === '[]') path.splice(-1, 1, 'items');
    path.push('properties', key.replace(/\[\]$/, ''));
    if (key.endsWith('[]')) path.push('[]');
  }
  return path.at(-1) === '[]' ? path.slice(0, -1) : path;
}

export const toSchemaTreePath = (flatKey: string): string => schemaTreePath(flatKey).join('.');

/** A field by its flat key; the "[]" at the end of a list's own key may be left out. */
export const fieldAt = (schema: FormField, flatKey: string): FormField | undefined =>
  flatKey === '#' ? schema : (readPath(schema, schemaTreePath(flatKey)) as FormField | undefined);
