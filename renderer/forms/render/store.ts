import type { FormField, FormSchema } from '../../contracts/form';
import type { Json } from '../../contracts/widget';
import { isRecord, recordOf } from '../../kernel/records';
import { optionsOf } from './schema/options';
import type { DataPath } from './schema/paths';

/** What the fields of a drawn form look at. */
export interface FormState {
  schema: FormSchema;
  /** All values, as the library's form holds them. */
  values: Json;
  /** What rules, scripts and pages have made of fields, by flat key, or by row path for one row. */
  states: Readonly<Record<string, Json>>;
  /** Changes when what widgets are still doing, such as an upload, belongs to a record that has gone. */
  drawing: number;
  isSubmitting: boolean;
  /** The page wants templates to stay texts. */
  asWritten: boolean;
  /** While the form is checked, also the rows that nobody sees have their fields. */
  isChecking: boolean;
  /** What the last check found, for rows that nobody sees. */
  errors: readonly FieldError[];
  /** The field that the user has to see now: whatever hides it opens. */
  shown?: DataPath;
}

export interface FieldError {
  name: (string | number)[];
  errors: string[];
}

/** One way to write a key: a list is one field, with or without "[]" at its end, and a row has no "." before it. */
export const stateKey = (key: string): string => key.replace(/\[\]$/, '').replaceAll('.[', '[');

/** Choices that are given as plain values keep the names that these have in the field, wherever they stand now. */
function namesOfChoices(field: FormField, change: Json): Pick<FormField, 'enumNames'> | undefined {
  const hasNames = Array.isArray(field.enumNames) || Array.isArray(field.props?.options);
  if (!hasNames || !Array.isArray(change.enum) || change.enumNames || recordOf(change.props).options) return undefined;
  const known = new Map(optionsOf(field).map(({ value, label }) => [String(value), label]));
  if (known.size === 0) return undefined; // names alone are those of what a rule offers
  const names = change.enum.map((value) => known.get(String(value)));
  return { enumNames: names.some((name) => name !== undefined) ? names : undefined };
}

/** A field with what has been made of it; its `props` are merged one level deeper. */
export function mergeField(field: FormField, ...changes: (Json | undefined)[]): FormField {
  let merged = field;
  for (const change of changes) {
    if (!change) continue;
    const props = isRecord(change.props) && { props: { ...merged.props, ...change.props } };
    merged = { ...merged, ...change, ...props, ...namesOfChoices(merged, change) };
  }
  return merged;
}
