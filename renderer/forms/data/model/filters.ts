/** Conditions on records: how a field compares, and what a condition's value becomes for it. */
import { type FormValueType, getAllowedOperators, takesValue } from '../../../kernel/formParameters';
import { askedAmount } from '../../../kernel/numbers';
import { isAbsent, isMissing, isRecord, listOf, recordOf } from '../../../kernel/records';
import { isYesOrNo } from '../../render/values/kind';
import { toComparedValue } from '../../render/values/storedValue';
import type { RecordField } from './fields';

export interface FilterCondition {
  id: string;
  /** The field's path. */
  field: string;
  operator: string;
  /** Null where the operator takes none, a list for "in". */
  value: unknown;
  dataType: FormValueType;
  /** "option" when the value is chosen among the field's options. */
  filterMode: 'option' | 'value';
}

export interface FilterState {
  logic: 'and' | 'or';
  conditions: FilterCondition[];
}

export interface SortRule {
  id: string;
  field: string;
  order: 'asc' | 'desc';
}

export const NO_FILTER: FilterState = { logic: 'and', conditions: [] };

const PEOPLE = ['employeepicker', 'departmentpicker'];

export const getFilterMode = ({ options, widget, field }: RecordField): FilterCondition['filterMode'] =>
  options.length > 0 ||
  PEOPLE.includes(widget.toLowerCase()) ||
  isYesOrNo({ field, widget }) ||
  isRecord(field.props?.optionSourceConfig)
    ? 'option'
    : 'value';

/** The first one is the usual one. */
export const getFilterOperators = (data_type: FormValueType, mode: FilterCondition['filterMode']): readonly string[] =>
  getAllowedOperators({ column_id: '', label: '', data_type, kind: mode === 'option' ? 'status' : 'field' });

export function normalizeFilterValue(dataType: FormValueType, value: unknown): unknown {
  if (isAbsent(value)) return null;
  if (dataType === 'text') return value;
  if (dataType === 'date') return Array.isArray(value) ? value : String(value || '').trim() || null;
  if (Array.isArray(value))
    return value.map((one) => normalizeFilterValue('number', one)).filter((one) => one !== null);
  const number = askedAmount(value);
  return number !== undefined && Number.isFinite(number) ? number : null;
}

let lastId = 0;
export const newId = (): string => `rule-${++lastId}`;

/**
 * A condition that fits its field as it is now, whatever was stored or chosen before. Old settings hold labels of
 * options in place of their values.
 */
export function fitCondition(stored: unknown, fields: readonly RecordField[]): FilterCondition {
  const rule = recordOf(stored);
  const field = fields.find(({ path }) => path === rule.field);
  const dataType = field?.dataType ?? 'text';
  const filterMode = field ? getFilterMode(field) : 'value';
  const operators = getFilterOperators(dataType, filterMode);
  const operator = operators.includes(String(rule.operator)) ? String(rule.operator) : (operators[0] as string);
  const own = { id: typeof rule.id === 'string' && rule.id ? rule.id : newId(), field: String(rule.field ?? '') };
  const shaped = operator === 'in' ? listOf(rule.value) : Array.isArray(rule.value) ? rule.value[0] : rule.value;
  const named = filterMode === 'option' && field ? fromLabels(shaped, field) : shaped;
  // The values of choices are what the form stores, of whatever type.
  const type = filterMode === 'option' ? 'text' : dataType;
  return {
    ...own,
    operator,
    value: takesValue(operator) ? normalizeFilterValue(type, named) : null,
    dataType,
    filterMode,
  };
}

function fromLabels(value: unknown, field: RecordField): unknown {
  if (Array.isArray(value)) return value.map((one) => fromLabels(one, field));
  if (field.options.some((option) => option.value === value)) return value;
  const named = field.options.filter(({ label }) => label === value);
  return typeof value === 'string' && named.length === 1 ? named[0]!.value : value;
}

/** The condition after a change; another field begins with its usual operator. */
export function updateFilterCondition(
  condition: FilterCondition,
  patch: Partial<FilterCondition>,
  fields: readonly RecordField[],
): FilterCondition {
  const isOther = patch.field !== undefined && patch.field !== condition.field;
  const next = { ...condition, ...patch, ...(isOther && { operator: '' }) };
  const fitted = fitCondition(next, fields);
  if (!isOther || 'value' in patch) return fitted;
  // The old value is none of the new field's options, and seldom one of its dates.
  if (fitted.filterMode === 'option') return { ...fitted, value: fitted.operator === 'in' ? [] : null };
  const field = fields.find(({ path }) => path === fitted.field);
  if (!field || fitted.dataType !== 'date') return fitted;
  const read = toComparedValue(field, fitted.value);
  return { ...fitted, value: read.problem ? null : read.value };
}

const OPPOSITE: Readonly<Record<string, string>> = { eq: 'neq', in: 'neq', neq: 'eq' };

/** A switch that nobody has touched is off, too, but has no value: "no" asks for whatever is not "yes". */
export function askedCondition(condition: FilterCondition, field: RecordField | undefined): FilterCondition {
  const values = listOf(condition.value);
  const isAboutOff = values.length === 1 && values[0] === false && /^(switch|checkbox)$/i.test(field?.widget ?? '');
  const operator = isAboutOff ? OPPOSITE[condition.operator] : undefined;
  return operator ? { ...condition, operator, value: true } : condition;
}

const isEmpty = (value: unknown) => isMissing(value) || (Array.isArray(value) && value.length === 0);

/** Whether it says something: who has chosen a field and typed nothing wants no filter yet. */
export const isComplete = ({ field, operator, value }: FilterCondition): boolean =>
  field !== '' && (!takesValue(operator) || !isEmpty(value));
