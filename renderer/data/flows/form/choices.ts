import type { FieldSchema } from '../../../contracts/flow';
import type { Id, Json } from '../../../contracts/widget';
import { deepCopy, isRecord, recordsIn } from '../../../kernel/records';
import { pathKeys, readPath } from '../../../kernel/references/path';
import { firstReference } from '../../../kernel/references/text';
import { getNodeChoices, virtualDynamicChoicesAPI } from '../../../services/flowNode';
import { propsOf } from './factory';
import type { Option, StepOutput } from './types';

/** "source.key.label" or "source.field": the fields of the answered records that hold an option's value and label. */
export function getDynamicChoicesLabelKey(dynamic_choices: unknown) {
  const parts = typeof dynamic_choices === 'string' ? dynamic_choices.split('.') : [];
  const [, key, label = key] = parts;
  const isKnown = parts.length === 2 || parts.length === 3;
  return {
    dynamic_choices_key: isKnown ? key! : 'key',
    dynamic_choices_label: isKnown ? label! : 'key',
  };
}

/** Adds the values that the records lack, each as its own label. */
export function res_add_def_list(records: Json[], key: string, label: string, defaults: readonly unknown[]): void {
  for (const value of defaults) {
    if (!records.some((record) => String(record[key]) === String(value)))
      records.push({ [key]: value, [label]: value });
  }
}

/** What the display names of an output's columns are, and which values each can have. */
export interface ControlEntry {
  source_label: string;
  target_label: string;
  options?: Option[];
}

/** One field of an action's output. */
export interface OutputField {
  key: string;
  label: string;
  choices?: Record<string, string>;
  children?: OutputField[];
}

const joined = (parent: string, own: string) => (parent ? `${parent}__${own}` : own);

export function getControlList({
  output = [],
  parent_label = '',
  parent_key = '',
}: {
  output?: readonly OutputField[];
  parent_label?: string;
  parent_key?: string;
}): ControlEntry[] {
  return output.flatMap(({ key, label, choices, children }) => {
    const source_label = joined(parent_label, label);
    const target_label = joined(parent_key, key);
    if (children?.length) {
      const inside = getControlList({ output: children, parent_label: source_label, parent_key: target_label });
      return [{ source_label, target_label }, ...inside];
    }
    const options = choices && Object.entries(choices).map(([value, text]) => ({ label: text, value }));
    return [{ source_label, target_label, ...(options && { options }) }];
  });
}

/** The same from a record that has the shape of the data, with a display name in place of each value. */
export function getControlListForAI({
  output,
  parent_key = '',
}: {
  output: unknown;
  parent_key?: string;
}): ControlEntry[] {
  if (!isRecord(output)) return [];
  return Object.entries(output).flatMap(([key, value]) => {
    const target_label = joined(parent_key, key);
    if (typeof value === 'string') return [{ source_label: value, target_label }];
    return getControlListForAI({ output: Array.isArray(value) ? value[0] : value, parent_key: target_label });
  });
}

/** The part of an output's fields to which the segments of a reference lead, the first of them being the step. */
export function getControlListForOutPut({
  outputs,
  jsonpaths,
}: {
  outputs: readonly OutputField[];
  jsonpaths: readonly string[];
}): ControlEntry[] {
  const keys = pathKeys(jsonpaths.join('.'));
  let reached: readonly OutputField[] = outputs;
  for (const key of keys.slice(1)) reached = reached.find((field) => field.key === key)?.children ?? [];
  return getControlList({ output: reached });
}

/** The server names columns by the step's output fields, by a record in the shape of the data, or by a finished list. */
function readTranslation(answer: unknown, reference: string | undefined): Option[] {
  const list = recordsIn(answer);
  const outputs = list.filter((entry) => 'key' in entry) as unknown as OutputField[];
  let entries = list.filter((entry) => 'target_label' in entry) as unknown as ControlEntry[];
  if (isRecord(answer)) entries = getControlListForAI({ output: answer });
  else if (outputs.length && reference) {
    entries = getControlListForOutPut({ outputs, jsonpaths: reference.split('.') });
  } else if (outputs.length) entries = getControlList({ output: outputs });
  return entries.map(({ source_label, target_label, options }) => ({
    label: source_label,
    value: target_label,
    ...(options && { options }),
  }));
}

/** The parameter that holds a field's input data, and the one that maps its columns. */
const inputKeys = (field: FieldSchema) => {
  const { input_data_key = 'in_list', input_data_map_key } = propsOf(field);
  return { dataKey: String(input_data_key), mapKey: input_data_map_key && String(input_data_map_key) };
};

/** The values that go with a question for choices: a reference to input data gives way to the sample that it means. */
export function choiceParams(field: FieldSchema, values: Json, earlier: readonly StepOutput[]): Json {
  const { dataKey, mapKey } = inputKeys(field);
  const { [String(mapKey ?? '')]: _map, ...params } = values;
  const reference = firstReference(params[dataKey]);
  if (reference === undefined || earlier.length === 0) return deepCopy(params);
  const outputs = Object.fromEntries(earlier.map(({ id, sample }) => [id, sample]));
  const input = readPath(outputs, reference);
  // The sample itself may be large, so it isn't copied. Without one the server has to find the data.
  return input === undefined ? deepCopy(params) : { ...deepCopy({ ...params, [dataKey]: null }), [dataKey]: input };
}

interface ChoiceRequest {
  nodeId: number;
  field: FieldSchema;
  values: Json;
  earlier: readonly StepOutput[];
  signal: AbortSignal;
}

export async function loadNodeChoices({ nodeId, field, values, earlier, signal }: ChoiceRequest) {
  const { key, dynamic_choices = '' } = field;
  const params = choiceParams(field, values, earlier);
  const { records, translate } = await getNodeChoices(
    nodeId,
    { dynamic_choices, key, params },
    { skipErrorMessage: true, signal },
  );
  return {
    options: toOptions(records ?? [], dynamic_choices),
    translate: readTranslation(translate, firstReference(values[inputKeys(field).dataKey])),
  };
}

export function toOptions(records: readonly Json[], dynamic_choices: string): Option[] {
  const { dynamic_choices_key: key, dynamic_choices_label: label } = getDynamicChoicesLabelKey(dynamic_choices);
  return records.map((record) => ({
    value: record[key] as Option['value'],
    label: String(record[label] ?? record[key] ?? ''),
    ...(record.data_type !== undefined && { data_type: record.data_type as Option['data_type'] }),
  }));
}

/** The action that a field's values are meant for, where that is another one than the step's own, and the account for it. */
export interface ActionSource {
  api: string;
  action: string;
  auth: Id;
}

/** Choices of such an action: the last two parts of the text name the fields that hold an option's value and label. */
export async function loadActionChoices(source: ActionSource, dynamic_choices: string, signal: AbortSignal) {
  const [value = '', label = ''] = dynamic_choices.split('.').slice(-2);
  const request = { ...source, dynamic_choices, params: {} };
  const records = await virtualDynamicChoicesAPI(request, { skipErrorMessage: true, signal });
  const options = records.map((record) => ({
    value: record[value] as Option['value'],
    label: String(record[label] ?? record[value] ?? ''),
  }));
  return { options, translate: [] };
}
