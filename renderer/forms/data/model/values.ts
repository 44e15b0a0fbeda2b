/** What a record and the form's schema have to do with each other, on the way into the editor and back. */
import isEqual from 'lodash/isEqual';
import type { FormField, FormRecord, FormSchema, ReactionRule } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import { isRecord, listOf, recordOf, safeEntries } from '../../../kernel/records';
import { sourcesOf } from '../../render/reactions/ruleIndex';
import { cleanFormValues } from '../../render/schema/clean';
import { type DataPath, parsePath, readPath, writePath } from '../../render/schema/paths';
import type { OptionSource, RemoteOption } from '../../render/values/remoteOptions';
import { carriesValue, isGroup, isRowTable } from './fields';

type Properties = FormSchema['properties'] | undefined;

/** A record with its values in `data`, as the server sends it, and not the values alone. */
export const looksLikeBackendRecord = (values: unknown): values is FormRecord =>
  isRecord(values) &&
  isRecord(values.data) &&
  ['id', 'form_id', 'create_time', 'update_time'].some((key) => Object.hasOwn(values, key));

/** Where else the values of these fields are stored: fields in groups name such a place from the record or the row. */
const boundPaths = (properties: Properties): DataPath[] =>
  Object.values(properties ?? {}).flatMap((field) => {
    if (!isRecord(field)) return [];
    const own = listOf(field.bind).filter((path): path is string => typeof path === 'string' && path !== 'root');
    return [...own.map(parsePath), ...(isGroup(field) ? boundPaths(field.properties) : [])];
  });

/** What the form's fields hold of these values. The form may have lost fields that old records still have. */
export function pickObjectValues(properties: Properties, values: unknown): Json {
  if (!isRecord(values)) return {};
  const fields = Object.entries(properties ?? {}).filter(([, field]) => isRecord(field) && carriesValue(field));
  let picked: Json = {};
  for (const [key, field] of fields) {
    if (Object.hasOwn(values, key)) picked[key] = pickFieldValue(field, values[key]);
  }
  for (const path of boundPaths(Object.fromEntries(fields))) {
    const value = readPath(values, path);
    if (value !== undefined) picked = writePath(picked, path, value);
  }
  return Object.fromEntries(safeEntries(picked).filter(([, value]) => value !== undefined));
}

function pickFieldValue(field: FormField, value: unknown): unknown {
  if (isGroup(field) && isRecord(value)) return pickObjectValues(field.properties, value);
  if (!isRowTable(field) || !Array.isArray(value)) return value;
  return value.map((row) => (isRecord(row) ? pickObjectValues(field.items.properties, row) : row));
}

/** The values of a record of the server, or of one that is nothing but values. */
export const pickSchemaValues = (schema: FormSchema, record: unknown): Json =>
  pickObjectValues(schema.properties, looksLikeBackendRecord(record) ? record.data : record);

/** What a save has to send: the top-level keys that are different now, with null for what was cleared. */
export function changedValues(before: Json, after: Json): Json {
  const old = cleanFormValues(before);
  const keys = new Set([...Object.keys(old), ...Object.keys(after)]);
  return Object.fromEntries(
    [...keys].filter((key) => !isEqual(old[key], after[key])).map((key) => [key, after[key] ?? null]),
  );
}

interface DynamicOptionNode {
  path: string;
  source: OptionSource;
}

/** Gives each field below these, at any depth, a chance to become another one. */
function mapFields(
  properties: Properties,
  change: (field: FormField, path: string) => FormField,
  prefix = '',
): Properties {
  if (!properties) return properties;
  return Object.fromEntries(
    Object.entries(properties).map(([key, field]) => {
      if (!isRecord(field)) return [key, field];
      const path = prefix + key;
      const next = change(field, path);
      const below = (inside: Properties) => mapFields(inside, change, `${path}.`);
      return [
        key,
        {
          ...next,
          ...(next.properties && { properties: below(next.properties) }),
          ...(next.items?.properties && { items: { ...next.items, properties: below(next.items.properties) } }),
        },
      ];
    }),
  );
}

/** The fields whose choices come from another form or a data sheet. */
export function collectDynamicOptionNodes(schema: FormSchema): DynamicOptionNode[] {
  const nodes: DynamicOptionNode[] = [];
  mapFields(schema.properties, (field, path) => {
    const source = field.props?.optionSourceConfig as OptionSource | undefined;
    if (source?.sourceType === 'form' || source?.sourceType === 'datasheet') nodes.push({ path, source });
    return field;
  });
  return nodes;
}

export function applyDynamicOptions(schema: FormSchema, byPath: Readonly<Record<string, RemoteOption[]>>): FormSchema {
  if (!Object.keys(byPath).length) return schema;
  const fill = (field: FormField, path: string) =>
    Object.hasOwn(byPath, path) ? { ...field, props: { ...field.props, options: byPath[path] } } : field;
  return { ...schema, properties: mapFields(schema.properties, fill)! };
}

export type FieldRights = Readonly<Record<string, unknown>>;

/**
 * The form as somebody with limited rights sees it. What is hidden from them keeps its values: `keepsValue` tells the
 * form, which drops those that a rule hides, and `othersWrite` that a value which they only read may be typed.
 */
export function applyFieldRights(schema: FormSchema, rights: FieldRights): FormSchema {
  if (!Object.keys(rights).length) return schema;
  /** A hidden total still follows what its reader changes; nothing else makes anything of a hidden field. */
  const formulasOf = ({ reactions }: FormField) => {
    const found = listOf(reactions).flatMap((one) => {
      const rule = recordOf(one) as ReactionRule;
      const dependencies = sourcesOf(rule);
      const value = rule.fulfill?.state?.value;
      return value !== undefined && dependencies.length > 0 ? [{ dependencies, fulfill: { state: { value } } }] : [];
    });
    return found.length > 0 ? found : undefined;
  };
  const rightTo = (path: string) => (Object.hasOwn(rights, path) ? rights[path] : undefined);
  /** Of a list without a column that he sees nobody could tell which row he takes out. */
  const isUnseen = (field: FormField, path: string): boolean => {
    const fields = Object.entries(field.properties ?? field.items?.properties ?? {});
    const inner = fields.filter(([, one]) => carriesValue(one) || isGroup(one));
    const isOut = ([key, one]: [string, FormField]) => isUnseen(one, `${path}.${key}`);
    return rightTo(path) === 'hidden' || (inner.length > 0 && inner.every(isOut));
  };
  const limit = (field: FormField, path: string): FormField => {
    if (isUnseen(field, path)) {
      return { ...field, hidden: true, keepsValue: true, required: false, reactions: formulasOf(field) };
    }
    return rightTo(path) === 'readonly' ? { ...field, readOnly: true, othersWrite: field.readOnly !== true } : field;
  };
  return { ...schema, properties: mapFields(schema.properties, limit)! };
}

/** Fields that keep the value that the page gives them. */
export const lockFields = (schema: FormSchema, keys: readonly string[] = []): FormSchema =>
  applyFieldRights(schema, Object.fromEntries(keys.map((key) => [key, 'readonly'])));
