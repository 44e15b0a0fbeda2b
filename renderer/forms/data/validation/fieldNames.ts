/** The ways in which rules, models and people name a field, and the field that they mean. */
import type { FormField, FormSchema } from '../../../contracts/form';
import { type FormValueType, inferRegularValidationFieldType } from '../../../kernel/formParameters';
import { type FieldOption, optionsOf } from '../../render/schema/options';
import { orderedFields } from '../../render/schema/order';
import { parsePath } from '../../render/schema/paths';
import { resolveWidgetName } from '../../render/schema/widgetName';
import { carriesValue, isGroup, isRowTable } from '../model/fields';

export interface ValidationFieldInfo {
  /** With "[]" after the key of each list around it: "items[].amount". */
  path: string;
  title: string;
  type?: FormField['type'];
  fieldType: FormValueType;
  required: boolean;
  options?: Pick<FieldOption, 'label' | 'value'>[];
}

/** Without hidden fields: nobody could put right what is wrong there. */
export function collectSchemaFields(schema: FormSchema): ValidationFieldInfo[] {
  const collect = (holder: FormField, prefix: string): ValidationFieldInfo[] => {
    const needed: unknown[] = Array.isArray(holder.required) ? holder.required : [];
    return orderedFields(holder.properties).flatMap(([key, field]) => {
      const path = prefix + key;
      if (!carriesValue(field) || field.hidden === true) return [];
      if (isRowTable(field)) return collect(field.items, `${path}[].`);
      if (isGroup(field)) return collect(field, `${path}.`);
      const options = optionsOf(field).filter(({ label, value }) => label !== '' || value !== undefined);
      return {
        path,
        title: typeof field.title === 'string' && field.title ? field.title : key,
        type: field.type,
        fieldType: inferRegularValidationFieldType({ ...field, widget: resolveWidgetName(field) }),
        required: needed.includes(key) || field.required === true,
        ...(options.length > 0 && { options: options.map(({ label, value }) => ({ label, value })) }),
      };
    });
  };
  return collect(schema, '');
}

/** "items.2.amount" and "items[2].amount" name the same field as "items.amount". */
const plain = (path: string): string =>
  path
    .trim()
    .replace(/\[\d*\]/g, '')
    .replace(/\.\d+(?=\.|$)/g, '');

/** Gives the field that a reference means: by its path, with or without row numbers, or by its title. */
export function fieldNames(fields: readonly ValidationFieldInfo[]) {
  const known = new Map<string, ValidationFieldInfo>();
  for (const field of fields) known.set(field.title, field);
  for (const field of fields) known.set(plain(field.path), field);
  return (reference: unknown): ValidationFieldInfo | undefined => {
    const text = String(reference ?? '');
    return known.get(plain(text)) ?? known.get(text.trim());
  };
}

/** Where the field stands in the form; a reference without a row number means the first row. */
export function placeOf(reference: string, { path }: ValidationFieldInfo): (string | number)[] {
  const rows = parsePath(reference.trim()).filter((step) => typeof step === 'number');
  return path.split('.').flatMap((step) => (step.endsWith('[]') ? [step.slice(0, -2), rows.shift() ?? 0] : [step]));
}
