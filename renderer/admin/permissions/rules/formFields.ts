import type { FormField } from '../../../contracts/form';
import type { FormRights } from '../../../contracts/grants';
import { type FormValueType, inferRegularValidationFieldType, readFormSchema } from '../../../kernel/formParameters';
import { isRecord, recordOf } from '../../../kernel/records';

/** A field of a form as its rights list it. */
export interface FormFieldEntry {
  /** Of a field inside a container: the container's key, "." and its own. */
  key: string;
  title: string;
  /** Without the container's. */
  ownTitle: string;
  widget: string;
  type: string;
  dataType: FormValueType;
  isContainer?: boolean;
  parentKey?: string;
}

/** The fields of a form, each container before what is in it. Dividers and texts have no values, so no rights either. */
export function extractFieldsFromConfig(config: unknown): FormFieldEntry[] {
  const schema = readFormSchema(config);
  return fieldsIn(schema?.properties).flatMap(([key, field]) => {
    const inner =
      field.type === 'array' ? field.items?.properties : field.type === 'object' ? field.properties : undefined;
    const own = entryOf(key, field);
    if (!isRecord(inner)) return [own];
    const children = fieldsIn(inner).map(([name, child]): FormFieldEntry => {
      const entry = entryOf(name, child);
      return { ...entry, key: `${key}.${name}`, title: `${own.title}.${entry.title}`, parentKey: key };
    });
    return [{ ...own, isContainer: true }, ...children];
  });
}

const fieldsIn = (properties: unknown): [string, FormField][] =>
  Object.entries(recordOf(properties)).filter(
    (entry): entry is [string, FormField] =>
      isRecord(entry[1]) && entry[1].widget !== 'divider' && entry[1].type !== 'void',
  );

const entryOf = (key: string, field: FormField): FormFieldEntry => ({
  key,
  title: field.title || key,
  ownTitle: field.title || key,
  widget: field.widget ?? '',
  type: field.type ?? 'string',
  dataType: inferRegularValidationFieldType(field),
});

type FieldRight = FormRights['fields'][string];

/** What holds for a field: its own choice, else that of its container. */
export const rightOf = (fields: FormRights['fields'], { key, parentKey }: FormFieldEntry): FieldRight =>
  fields[key] ?? (parentKey === undefined ? undefined : fields[parentKey]) ?? 'edit';
