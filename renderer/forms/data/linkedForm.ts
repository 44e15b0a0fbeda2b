/** The form whose records a field refers to. */
import type { FormField, FormSchema } from '../../contracts/form';
import type { Id } from '../../contracts/widget';
import { isRecord } from '../../kernel/records';
import { getForm } from '../../services/form';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { flatSchemaOf } from '../render/schema/flat';
import { type FieldOption, optionsOf } from '../render/schema/options';
import { namedWidget } from '../render/schema/widgetName';
import { linkedFormOf } from './linked/linkedRecord';

export interface LinkedField {
  key: string;
  title: string;
  widget?: string;
  options: FieldOption[];
}

/** Lists that show as one value. */
const LEAF_LISTS = [
  ...['multiSelect', 'checkboxes', 'transfer', 'cascader'],
  ...['upload', 'imageUpload', 'departmentPicker', 'employeePicker'],
];

/** A saved schema, which older servers send as text; nothing for what is none. */
export function readSchema(config: unknown): FormSchema | undefined {
  if (isRecord(config)) return config as FormSchema;
  try {
    const schema: unknown = JSON.parse(String(config));
    return isRecord(schema) ? (schema as FormSchema) : undefined;
  } catch {
    return undefined;
  }
}

/** The fields of the top level by which people know a record. */
export const parseSchemaFields = (config: unknown): LinkedField[] =>
  Object.entries(readSchema(config)?.properties ?? {}).flatMap(([key, field]) => {
    const { type, title, widget } = field;
    const isList = type === 'array' && !LEAF_LISTS.includes(String(widget));
    return type === 'object' || type === 'void' || isList
      ? []
      : [{ key, title: title || key, widget, options: optionsOf(field) }];
  });

/** The required fields that nobody can fill in by a public link: he doesn't see the records of the other form. */
export function fieldsClosedToVisitors(config: unknown): string[] {
  const flat = flatSchemaOf(readSchema(config) ?? {});
  const isClosed = (field: FormField) =>
    namedWidget(field) === 'linkedFormPicker' && field.required === true && field.hidden !== true;
  return Object.values(flat).flatMap(({ schema }) => (isClosed(schema) ? String(schema.title || schema.$id) : []));
}

const known = new Map<string, FormSchema>();

/** The form of these records, once something on this page has read it. */
export const knownForm = (form: Id | undefined): FormSchema | undefined => known.get(String(form));

async function readConfig(form: Id): Promise<FormSchema | undefined> {
  const schema = readSchema((await getForm(form, { skipErrorMessage: true })).config);
  if (schema) known.set(String(form), schema);
  return schema;
}

/**
 * A link holds values of the other record as they are stored there: only the fields of that form tell how they read. Gives
 * whether there are such links.
 */
export async function readLinkedForms(form: FormSchema): Promise<boolean> {
  const forms = new Set(Object.values(flatSchemaOf(form)).flatMap(({ schema }) => linkedFormOf(schema).formId ?? []));
  await Promise.allSettled([...forms].map(readConfig));
  return forms.size > 0;
}

/** A form that can't be read has no schema. */
export function useLinkedFormRawSchema(form: Id | undefined): { schema?: FormSchema; loading: boolean } {
  const { value, loading } = useLoaded(form || undefined, readConfig);
  return { schema: value, loading };
}

export function useLinkedFormSchema(form: Id | undefined): { fields: LinkedField[]; loading: boolean } {
  const { schema, loading } = useLinkedFormRawSchema(form);
  return { fields: parseSchemaFields(schema), loading };
}
