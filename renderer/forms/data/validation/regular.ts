/** The rules that compare one field with a fixed value. */
import type { FormSchema } from '../../../contracts/form';
import { readDate } from '../../../kernel/dates';
import type { FormValueType } from '../../../kernel/formParameters';
import { isRecord } from '../../../kernel/records';
import { isEmptyValue } from '../../render/displayValue';
import { momentOf } from '../../render/values/storedDates';
import { getValidationSettings, normalizeRegularOperatorForFieldType } from '../../settings/records';
import { collectSchemaFields, fieldNames } from './fieldNames';

export interface RecordValidationError {
  /** The path of the wrong value with the number of its row, or the empty text for the record as a whole. */
  field: string;
  label?: string;
  message: string;
}

interface FieldValueEntry {
  value: unknown;
  path: string;
}

const add = (path: string, step: string | number) => (path ? `${path}.${step}` : String(step));

/** All values of a field in a record: of a column one for each row, or one without a value where there is no row. */
export function getValueEntriesByPath(record: unknown, path: string): FieldValueEntry[] {
  const find = (value: unknown, steps: readonly string[], found: string): FieldValueEntry[] => {
    const [step, ...rest] = steps;
    if (step === undefined) return [{ value, path: found }];
    if (Array.isArray(value)) {
      if (!value.length) return [{ value: undefined, path: found }];
      return value.flatMap((row, place) => find(row, steps, add(found, place)));
    }
    const key = step.replace(/\[\]$/, '');
    if (!isRecord(value)) return [{ value: undefined, path: add(found, key) }];
    const inner = Object.hasOwn(value, key) ? value[key] : undefined;
    if (key === step || !Array.isArray(inner)) return find(inner, rest, add(found, key));
    if (!inner.length) return [{ value: undefined, path: [add(found, key), 0, ...rest].join('.') }];
    return inner.flatMap((row, place) => find(row, rest, add(add(found, key), place)));
  };
  const steps = path.split('.').filter(Boolean);
  return steps.length ? find(record, steps, '') : [];
}

function numberOf(value: unknown): number {
  if (typeof value === 'string' && value.trim()) return Number(value.trim().replace(/%$/, ''));
  return typeof value === 'number' ? value : Number.NaN;
}

export function comparableText(value: unknown): string {
  if (value === undefined || value === null) return '';
  if (Array.isArray(value)) return value.map(comparableText).join('、');
  if (!isRecord(value)) return String(value);
  return String(value.label ?? value.name ?? value.value ?? value.id ?? JSON.stringify(value));
}

const TESTS: Readonly<Record<string, (difference: number) => boolean>> = {
  eq: (difference) => difference === 0,
  neq: (difference) => difference !== 0,
  gt: (difference) => difference > 0,
  gte: (difference) => difference >= 0,
  lt: (difference) => difference < 0,
  lte: (difference) => difference <= 0,
};

/** What can't be read as the field's type fails every comparison. */
export function valuePassesRegularRule(
  value: unknown,
  { operator, fieldType, value: expected }: { operator: string; fieldType: FormValueType; value: unknown },
): boolean {
  if (operator === 'empty') return isEmptyValue(value);
  if (operator === 'notEmpty') return !isEmptyValue(value);
  if (fieldType === 'text') {
    const [text, wanted] = [comparableText(value), comparableText(expected)];
    if (operator === 'eq' || operator === 'neq') return (text === wanted) === (operator === 'eq');
    if (operator === 'contains' || operator === 'notContains') {
      return text.includes(wanted) === (operator === 'contains');
    }
    return true;
  }
  // A rule for a day means all of it.
  const isWholeDay = fieldType === 'date' && readDate(expected)?.precision !== 'time';
  const read = (one: unknown) => (fieldType === 'number' ? numberOf(one) : momentOf(one, isWholeDay));
  const difference = read(value) - read(expected);
  return !Number.isNaN(difference) && (TESTS[operator]?.(difference) ?? true);
}

/** What is wrong, in the words of the page: `text('validation.gt', { label, value })`. */
export type ValidationText = (key: string, values?: Record<string, unknown>) => string;

export function validateFormDataWithRegularRules(
  schema: FormSchema,
  values: unknown,
  text: ValidationText,
): RecordValidationError[] {
  const { regularEnabled, regularRules } = getValidationSettings(schema);
  if (!regularEnabled) return [];
  const fieldOf = fieldNames(collectSchemaFields(schema));
  return regularRules.flatMap((rule) => {
    const field = fieldOf(rule.field);
    if (!field) return [];
    const fieldType = rule.fieldType ?? field.fieldType;
    const operator = normalizeRegularOperatorForFieldType(rule.operator, fieldType);
    const message = text(`validation.${operator}`, { label: field.title, value: comparableText(rule.value) });
    return getValueEntriesByPath(values, field.path)
      .filter(({ value }) => !valuePassesRegularRule(value, { operator, fieldType, value: rule.value }))
      .map(({ path }) => ({ field: path, label: field.title, message }));
  });
}
