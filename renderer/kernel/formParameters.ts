/** Named parameters over the records of a form: what they can be bound to, how they compare, and what is wrong with them. */
import type { ParamValues, PreviewRequest, SheetParam } from '../contracts/data';
import type { FormField, FormSchema } from '../contracts/form';
import type { Id } from '../contracts/widget';
import { isMissing, isRecord, recordOf } from './records';

/** How the values of a field compare. */
export type FormValueType = 'text' | 'number' | 'date';

export interface BindableField {
  /** The keys of the groups around the field and its own, joined by ".". */
  column_id: string;
  label: string;
  data_type: FormValueType;
  /** "actor" is a person, "system_date" a time that the system keeps. */
  kind: 'field' | 'status' | 'actor' | 'system_date';
}

/** The names in an address that pages keep for themselves. */
export const RESERVED_QUERY_PARAM_NAMES: ReadonlySet<string> = new Set([
  'id',
  'share_uid',
  'uid',
  'sid',
  '__code',
  'penetrateId',
  '__query_dict_id',
]);

export const MOST_PARAMETERS = 20;

const WITHOUT_VALUE = ['empty', 'not_empty'];
const OPERATORS = {
  text: ['contains', 'eq', 'neq', ...WITHOUT_VALUE],
  order: ['eq', 'neq', 'gt', 'gte', 'lt', 'lte', ...WITHOUT_VALUE],
  choice: ['eq', 'neq', 'in', ...WITHOUT_VALUE],
  several: ['in'],
} as const;

export const takesValue = (operator: string | undefined) => !WITHOUT_VALUE.includes(operator ?? '');

const SYSTEM_FIELDS: BindableField[] = [
  { column_id: 'creator', label: '创建人', data_type: 'text', kind: 'actor' },
  { column_id: 'create_time', label: '创建时间', data_type: 'date', kind: 'system_date' },
  { column_id: 'last_editor', label: '最后更新人', data_type: 'text', kind: 'actor' },
  { column_id: 'update_time', label: '最后更新时间', data_type: 'date', kind: 'system_date' },
];
const STATUS: BindableField = {
  column_id: 'approval_status_label',
  label: '单据状态',
  data_type: 'text',
  kind: 'status',
};

const EXPLICIT_TYPES: Record<string, FormValueType> = {
  ...{ text: 'text', string: 'text', str: 'text' },
  ...{ number: 'number', integer: 'number', int: 'number', float: 'number' },
  ...{ date: 'date', datetime: 'date', time: 'date' },
};

/** How a field's values compare. Old forms tell it in many ways: the plainest one counts. */
export function inferRegularValidationFieldType(field: FormField): FormValueType {
  const { props = {} } = field;
  const first = (...values: unknown[]) => {
    const found = values.find((value) => value !== undefined && value !== null && value !== '');
    return String(found ?? '')
      .trim()
      .toLowerCase();
  };
  const explicit = first(field.fieldType, field.filterDataType, field.dataType, props.fieldType, props.dataType);
  if (Object.hasOwn(EXPLICIT_TYPES, explicit)) return EXPLICIT_TYPES[explicit]!;
  const widget = first(field.widget, field.widgetName, field['x-component'], props.widget, props.type);
  const type = first(field.type);
  const isTime = /date|time/.test(widget) || /^(date|datetime|time)$/.test(first(field.format, props.format));
  if (isTime || /^(date|datetime|time|datas)$/.test(type)) return 'date';
  return /number|rate|^slider$/.test(widget) || /^(number|integer|int)$/.test(type) ? 'number' : 'text';
}

/** Older servers send a form's schema as text. */
export function readFormSchema(config: unknown): FormSchema | undefined {
  if (typeof config === 'string') {
    try {
      return readFormSchema(JSON.parse(config));
    } catch {
      return undefined;
    }
  }
  return isRecord(config) ? ({ properties: {}, ...config } as FormSchema) : undefined;
}

/** The fields of a form, those inside its groups too; lists of rows have none. The system's own fields follow. */
export function deriveBindableFields(config: FormSchema | string | undefined): BindableField[] {
  const schema = readFormSchema(config);
  if (!schema) return [];
  const fields: BindableField[] = [];
  function walk(properties: unknown, ids: string, labels: string): void {
    for (const [key, entry] of Object.entries(recordOf(properties))) {
      if (!isRecord(entry) || entry.type === 'void') continue;
      const field = entry as FormField;
      const [column_id, label] = [ids + key, labels + (field.title || key)];
      if (field.type === 'object') walk(field.properties, `${column_id}.`, `${label}.`);
      else if (field.type !== 'array' || !field.items?.properties) {
        fields.push({ column_id, label, data_type: inferRegularValidationFieldType(field), kind: 'field' });
      }
    }
  }
  walk(schema.properties, '', '');
  const approval = schema['x-form-extensions']?.approval;
  const isApproved = isRecord(approval) && approval.mode === 'simple';
  return [...fields, ...SYSTEM_FIELDS, ...(isApproved ? [STATUS] : [])];
}

export function getAllowedOperators(field: BindableField | undefined, valueType = 1): readonly string[] {
  if (!field) return [];
  const isDate = field.data_type === 'date' || field.kind === 'system_date';
  if (valueType === 2) return isDate ? [] : OPERATORS.several;
  if (field.kind === 'actor' || field.kind === 'status') return OPERATORS.choice;
  return isDate || field.data_type === 'number' ? OPERATORS.order : OPERATORS.text;
}

/** In what a trial value is typed. */
export const getValueInputType = (field: BindableField | undefined, valueType = 1): FormValueType =>
  valueType === 2 ? 'text' : (field?.data_type ?? 'text');

/** Says a problem in the language of its reader. */
type Tell = (
  code: 'name' | 'repeated' | 'field' | 'operator' | 'missing',
  details: { number?: number; name: string },
) => string;

/** What is wrong with a definition, by its place in the list; empty when nothing is. */
export function definitionProblem(
  definitions: readonly SheetParam[],
  place: number,
  fields: readonly BindableField[],
  tell: Tell,
): string {
  const definition = definitions[place]!;
  const name = definition.name.trim();
  if (!/^[\w.\u4e00-\u9fff]+$/.test(name)) return tell('name', { number: place + 1, name });
  if (definitions.slice(0, place).some((earlier) => earlier.name.trim() === name)) return tell('repeated', { name });
  const field = fields.find(({ column_id }) => column_id === definition.column_id);
  if (!field) return tell('field', { name });
  const isAllowed = getAllowedOperators(field, definition.value_type).includes(definition.operator ?? '');
  return isAllowed ? '' : tell('operator', { name });
}

export function validateFormParamDefinitions(
  definitions: readonly SheetParam[],
  fields: readonly BindableField[],
  tell: Tell,
): string {
  for (const place of definitions.keys()) {
    const problem = definitionProblem(definitions, place, fields, tell);
    if (problem) return problem;
  }
  return '';
}

export function validateRequiredRuntimeValues(
  definitions: readonly SheetParam[],
  values: Readonly<Record<string, unknown>>,
  tell: Tell,
): string {
  const missing = definitions.find(
    ({ name, required, operator, default: usual }) =>
      required && takesValue(operator) && isMissing(values[name] ?? values[name.trim()]) && isMissing(usual),
  );
  return missing ? tell('missing', { name: missing.name.trim() }) : '';
}

interface FormPreview {
  formId: Id;
  /** Of a sheet that is changed. */
  dataSheetId?: Id;
  definitions: readonly SheetParam[];
  runtimeValues?: Readonly<Record<string, unknown>>;
  previewRows?: number;
}

/** The request for the first rows of a form's records. What has no trial value takes its default. */
export function buildFormPreviewPayload({
  formId,
  dataSheetId,
  definitions,
  runtimeValues = {},
  previewRows = 100,
}: FormPreview): PreviewRequest {
  const params = definitions.map((definition) => ({ ...definition, name: definition.name.trim() }));
  const runtime_params: ParamValues = definitions.map(({ name, default: usual }) => {
    const given = runtimeValues[name] ?? runtimeValues[name.trim()];
    return { name: name.trim(), value: isMissing(given) ? usual : given };
  });
  const sheet = dataSheetId === undefined ? {} : { data_sheet: dataSheetId };
  return { type: 'form', form: formId, params, ...sheet, runtime_params, preview_rows: previewRows };
}
