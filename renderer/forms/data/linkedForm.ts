/** The form whose records a field refers to. */
import type { FormSchema } from '../../contracts/form';
import type { Id } from '../../contracts/widget';
import { isRecord } from '../../kernel/records';
import { getForm } from '../../services/form';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { type FieldOption, optionsOf } from '../render/schema/options';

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

const readConfig = async (form: Id) => readSchema((await getForm(form, { skipErrorMessage: true })).config);

/** A form that can't be read has no schema. */
export function useLinkedFormRawSchema(form: Id | undefined): { schema?: FormSchema; loading: boolean } {
  const { value, loading } = useLoaded(form || undefined, readConfig);
  return { schema: value, loading };
}

export function useLinkedFormSchema(form: Id | undefined): { fields: LinkedField[]; loading: boolean } {
  const { schema, loading } = useLinkedFormRawSchema(form);
  return { fields: parseSchemaFields(schema), loading };
}
