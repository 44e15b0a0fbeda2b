/** The rules that compare one field with a fixed value. */

import type { FormSchema } from '../../../contracts/form';
import { isRecord, listOf, recordOf } from '../../../kernel/records';
import type { Say } from '../../../locales/texts';
import { comparedValue, displayValue, isEmptyValue, labelOf } from '../../render/displayValue';
import { choiceRulesOf, withChoices } from '../../render/reactions/choices';
import type { DisplayNames } from '../../render/registry';
import { flatSchemaOf } from '../../render/schema/flat';
import { parsePath } from '../../render/schema/paths';
import { type Comparison, distance, holdsAt } from '../../render/values/distance';
import {
  comparedFormatOf,
  hasRuledChoices,
  isYesOrNo,
  kindOf,
  peopleOf,
  type ValueKind,
} from '../../render/values/kind';
import { toComparedValue } from '../../render/values/storedValue';
import { dateText } from '../../render/widgets/dateSettings';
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

function comparableText(value: unknown): string {
  if (value === undefined || value === null) return '';
  if (Array.isArray(value)) return value.map(comparableText).join('、');
  if (!isRecord(value)) return String(value);
  return String(value.label ?? value.name ?? value.value ?? value.id ?? JSON.stringify(value));
}

interface RuleValue extends Comparison {
  value: unknown;
}

/**
 * Whether a value is as a rule wants it. An empty number or date fails every comparison. A rule whose own value can't be
 * read refuses nothing: nobody could save any more.
 */
export function valuePassesRegularRule(
  value: unknown,
  { operator, dataType, value: expected }: RuleValue,
  kind: ValueKind,
  names: DisplayNames = {},
): boolean {
  if (operator === 'empty') return isEmptyValue(value);
  if (operator === 'notEmpty') return !isEmptyValue(value);
  const read = toComparedValue({ ...kind, dataType }, expected, names);
  if (dataType === 'text') {
    const isNegated = operator === 'neq' || operator === 'notContains';
    const own = isYesOrNo(kind) ? value === true : comparedValue(kind.field, value);
    const texts = [comparableText(own), displayValue(kind.field, own, names).text];
    const wanted = comparableText(read.problem ? expected : read.value);
    // Of several choices one is meant, and no piece of a name.
    const isChosen = !read.problem && (kind.options.length > 0 || peopleOf(kind, names) !== undefined);
    const isIn = () =>
      (isChosen ? listOf(own).flat(Number.POSITIVE_INFINITY).map(String) : texts.join('\n')).includes(wanted);
    // Whoever has chosen a place in a tree has chosen all above it, too.
    const isWhole = (operator === 'eq' || operator === 'neq') && kind.widget.toLowerCase() !== 'cascader';
    return (isWhole ? texts.includes(wanted) : isIn()) !== isNegated;
  }
  if (read.problem) return true;
  const difference = isEmptyValue(value) ? undefined : distance(value, read.value, { operator, dataType });
  return difference !== undefined && holdsAt(operator, difference);
}

/** The value of a rule as its field reads. */
function shownValue(kind: ValueKind, value: unknown, names: DisplayNames): string {
  const read = value === '' ? undefined : toComparedValue(kind, value, names);
  if (!read || read.problem) return comparableText(value);
  const format = comparedFormatOf(kind);
  if (kind.dataType === 'date') return dateText(read.value, format, names.locale);
  const people = peopleOf(kind, names);
  if (people) return people[String(read.value)] ?? String(read.value);
  return kind.options.length > 0 ? labelOf(kind.options, read.value) : displayValue(kind.field, read.value, names).text;
}

/** What is wrong, in the words of the page: `text('validation.gt', { label, value })`. */
export type ValidationText = Say<'pages/formRecords'>;

export function validateFormDataWithRegularRules(
  schema: FormSchema,
  values: unknown,
  text: ValidationText,
  names: DisplayNames = {},
): RecordValidationError[] {
  const { regularEnabled, regularRules } = getValidationSettings(schema);
  if (!regularEnabled) return [];
  const fieldOf = fieldNames(collectSchemaFields(schema));
  const flat = flatSchemaOf(schema);
  return regularRules.flatMap((rule) => {
    const field = fieldOf(rule.field);
    if (!field) return [];
    const { schema: own = {} } = flat[field.path] ?? {};
    const kind = kindOf(own);
    const choiceRules = hasRuledChoices(own) ? choiceRulesOf(flat, field.path) : [];
    const kindAt = (path: string) =>
      choiceRules.length > 0 ? kindOf(withChoices(own, choiceRules, parsePath(path), recordOf(values))) : kind;
    const dataType = rule.fieldType ?? field.fieldType;
    const operator = normalizeRegularOperatorForFieldType(rule.operator, dataType);
    const message = text(`validation.${operator}`, { label: field.title, value: shownValue(kind, rule.value, names) });
    return getValueEntriesByPath(values, field.path)
      .filter(
        ({ value, path }) =>
          !valuePassesRegularRule(value, { operator, dataType, value: rule.value }, kindAt(path), names),
      )
      .map(({ path }) => ({ field: path, label: field.title, message }));
  });
}
