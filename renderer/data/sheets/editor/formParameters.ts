/** The parameters of a form's records while they are being defined. */
import type { SheetParam } from '../../../contracts/data';
import { type BindableField, getAllowedOperators, MOST_PARAMETERS } from '../../../kernel/formParameters';

/** What is typed to try the parameters, by the `key` of each. */
export type TrialValues = Readonly<Record<string, string>>;

export const runtimeValuesByName = (definitions: readonly SheetParam[], trial: TrialValues): Record<string, string> =>
  Object.fromEntries(definitions.flatMap(({ key, name }) => (trial[key] ? [[name, trial[key]]] : [])));

const fieldOf = (fields: readonly BindableField[], id: string | undefined) =>
  fields.find(({ column_id }) => column_id === id);

/** An operator that fits no more gives way to the first that does; there may be none. */
function withFittingOperator(definition: SheetParam, fields: readonly BindableField[]): SheetParam {
  const allowed = getAllowedOperators(fieldOf(fields, definition.column_id), definition.value_type);
  return allowed.includes(definition.operator ?? '') ? definition : { ...definition, operator: allowed[0] };
}

export function addDefinition(definitions: readonly SheetParam[], fields: readonly BindableField[]): SheetParam[] {
  const [first] = fields;
  if (!first || definitions.length >= MOST_PARAMETERS) return [...definitions];
  const definition: SheetParam = {
    ...{ key: crypto.randomUUID(), name: '', column_id: first.column_id, value_type: 1, default: '', note: '' },
    required: false,
  };
  return [...definitions, withFittingOperator(definition, fields)];
}

/** A date is always one value. */
export function bindField(definition: SheetParam, column_id: string, fields: readonly BindableField[]): SheetParam {
  const isDate = fieldOf(fields, column_id)?.data_type === 'date';
  return withFittingOperator({ ...definition, column_id, ...(isDate && { value_type: 1 }) }, fields);
}

export const changeValueType = (
  definition: SheetParam,
  value_type: 1 | 2,
  fields: readonly BindableField[],
): SheetParam => withFittingOperator({ ...definition, value_type }, fields);
