/** From the errors of a record to what the user sees: a message, and the fields that it is about. */
import type { FormSchema } from '../../../contracts/form';
import { feedback } from '../../../shell/core/feedback';
import type { FormInstance } from '../../render/formInstance';
import { collectSchemaFields, fieldNames, placeOf } from './fieldNames';
import type { RecordValidationError, ValidationText } from './regular';

interface FormFieldError {
  name: (string | number)[];
  errors: string[];
}

/** What is wrong with the record as a whole stands at the first field, when no field has an error of its own. */
export function toFormFieldErrors(
  errors: readonly RecordValidationError[],
  schema: FormSchema,
  text: ValidationText,
): FormFieldError[] {
  const fields = collectSchemaFields(schema);
  const fieldOf = fieldNames(fields);
  const found = errors.flatMap(({ field: reference, message }) => {
    const field = reference && message ? fieldOf(reference) : undefined;
    return field ? { name: placeOf(reference, field), errors: [message] } : [];
  });
  const [first] = fields;
  if (found.length > 0 || errors.length === 0 || !first) return found;
  const message = errors.find((error) => error.message)?.message ?? text('validation.notPassed');
  return [{ name: placeOf('', first), errors: [message] }];
}

/** Rows by number say nothing to people: "items.0.qty" is the "qty" of the items. */
const withoutRows = (path: string): string => path.replace(/\[\d*\]/g, '').replace(/\.\d+(?=\.|$)/g, '');

/** Models often begin with the name that the field has for the system; people know its title. */
export function formatValidationMessage({ field, label, message }: RecordValidationError): string {
  const text = message.trim();
  if (!text || !label || !field || label === field) return text;
  const last = field.split('.').at(-1) ?? '';
  const names = [field, withoutRows(field), last];
  const start = names.find((name) => name && text.startsWith(name));
  if (start) return label + text.slice(start.length);
  // The path as the schema writes it, "items[].qty".
  const marked = /^[\w$.[\]]+/.exec(text)?.[0] ?? '';
  const isSame = marked !== '' && withoutRows(marked) === withoutRows(field);
  return isSame ? label + text.slice(marked.length) : text;
}

const NOTICE = 'form-record-validation';

/** Says what is wrong first, and leads there. */
export function showValidationFailureFeedback(
  form: FormInstance,
  errors: readonly RecordValidationError[],
  schema: FormSchema,
  text: ValidationText,
): void {
  const description = errors.map(formatValidationMessage).find(Boolean) ?? text('validation.checkFields');
  feedback?.notification.error({
    key: NOTICE,
    title: text('validation.title'),
    description,
    placement: 'topRight',
    duration: 2,
    pauseOnHover: false,
  });
  form.showErrors(toFormFieldErrors(errors, schema, text));
}
