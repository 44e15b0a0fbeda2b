/** The value of a field that refers to a record of another form: its id, with what people know it by. */
import type { FormField } from '../../../contracts/form';
import type { Id, Json } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';

interface LinkedForm {
  formId?: Id;
  displayField: string;
  displayFields: string[];
}

export function linkedFormOf({ props }: FormField): LinkedForm {
  const settings = isRecord(props?.linkedForm) ? props.linkedForm : {};
  const { formId, displayField, displayFields } = settings;
  return {
    formId: (formId as Id) || undefined,
    displayField: String(displayField ?? ''),
    displayFields: Array.isArray(displayFields) ? displayFields.map(String) : [],
  };
}

export const linkedId = (value: unknown): string | undefined => {
  const id = isRecord(value) ? value.id : value;
  return typeof id === 'string' || typeof id === 'number' ? String(id) || undefined : undefined;
};

/** What is stored of a chosen record. */
export function linkTo(record: { id: Id; data: Json }, { displayField, displayFields }: LinkedForm): Json {
  const keys = [...new Set([displayField, ...displayFields])].filter((key) => key && record.data[key] !== undefined);
  return { id: String(record.id), ...Object.fromEntries(keys.map((key) => [key, record.data[key]])) };
}
