/** The regular validation rules of a form, while their author edits them and before they are saved. */

import { isEqual } from 'lodash';
import type { FormSchema } from '../../contracts/form';
import { formatDate, readDate } from '../../kernel/dates';
import type { FormValueType } from '../../kernel/formParameters';
import { askedAmount } from '../../kernel/numbers';
import { isPeriod, isYesOrNo, kindOf } from '../render/values/kind';
import {
  collectValidationFields,
  getFormExtensions,
  normalizeRegularOperatorForFieldType,
  normalizeValidationSettings,
  REGULAR_OPERATORS,
  type RegularOperator,
  type RegularValidationRule,
  type ValidationField,
  type ValidationSettings,
} from './records';

export const regularOperatorNeedsValue = (operator: RegularOperator, fieldType: FormValueType = 'text'): boolean =>
  !['empty', 'notEmpty'].includes(normalizeRegularOperatorForFieldType(operator, fieldType));

const isFilled = (value: unknown) => value !== undefined && value !== null && String(value).trim() !== '';

/** Whether the rule lacks nothing that its operator takes. */
export const hasRegularRuleValue = ({ operator, fieldType, value }: RegularValidationRule): boolean =>
  !regularOperatorNeedsValue(operator, fieldType) || isFilled(value);

export function normalizeRegularValueForFieldType(value: unknown, fieldType: FormValueType = 'text'): number | string {
  if (!isFilled(value)) return fieldType === 'text' && typeof value === 'string' ? value : '';
  if (fieldType === 'number') {
    const number = askedAmount(value);
    return number !== undefined && Number.isFinite(number) ? number : '';
  }
  if (fieldType === 'text') return String(value);
  const day = readDate(value);
  return day && ['day', 'time'].includes(day.precision) ? formatDate(day.date, 'yyyy-MM-dd') : String(value).trim();
}

const FILES = /upload|richtext/i;

/** What of the operators of its type makes sense for a field. One that a rule has already stays in its list. */
export function operatorsOf({ field, fieldType }: ValidationField, present?: RegularOperator): RegularOperator[] {
  const kind = kindOf(field);
  const left: string[] =
    isPeriod(kind) || FILES.test(kind.widget)
      ? ['eq', 'neq'] // no period is a day
      : isYesOrNo(kind)
        ? ['contains', 'notContains']
        : /^linkedform/i.test(kind.widget)
          ? ['eq', 'neq', 'contains', 'notContains']
          : [];
  return REGULAR_OPERATORS[fieldType].filter((operator) => operator === present || !left.includes(operator));
}

const typeOf = ({ field, fieldType }: RegularValidationRule, fields: readonly ValidationField[]): FormValueType =>
  fields.find(({ path }) => path === field)?.fieldType ?? fieldType ?? 'text';

/** The rule with an operator and a value that fit its field as it is now. */
export function syncRegularRuleWithField(
  rule: RegularValidationRule,
  fields: readonly ValidationField[],
): RegularValidationRule {
  const fieldType = typeOf(rule, fields);
  const operator = normalizeRegularOperatorForFieldType(rule.operator, fieldType);
  const needsValue = regularOperatorNeedsValue(operator, fieldType);
  return {
    ...rule,
    fieldType,
    operator,
    value: needsValue ? normalizeRegularValueForFieldType(rule.value, fieldType) : '',
  };
}

/** Another field begins without a value. */
export function changeRegularRule(
  rule: RegularValidationRule,
  change: Partial<RegularValidationRule>,
  fields: readonly ValidationField[],
): RegularValidationRule {
  if (change.field === undefined || change.field === rule.field) {
    return syncRegularRuleWithField({ ...rule, ...change }, fields);
  }
  const field = fields.find(({ path }) => path === change.field);
  const offered = field ? operatorsOf(field) : REGULAR_OPERATORS.text;
  const wanted = change.operator ?? rule.operator;
  const operator = offered.find((one) => one === wanted) ?? offered[0]!;
  // Unless the list of fields knows better, it holds texts.
  return syncRegularRuleWithField({ ...rule, ...change, operator, fieldType: 'text', value: '' }, fields);
}

type MissingText = `validation.missing.${'rules' | 'conditions' | 'content' | 'model'}`;

/** The record to save, or the key of the message that says what is missing. */
export function checkValidationSettings(
  stored: unknown,
  fields: readonly ValidationField[],
): ValidationSettings | MissingText {
  const settings = normalizeValidationSettings(stored);
  const regularRules = settings.regularRules.map((rule) => syncRegularRuleWithField(rule, fields));
  const content = settings.content.trim();
  if (settings.regularEnabled) {
    if (!regularRules.length) return 'validation.missing.rules';
    if (!regularRules.every((rule) => rule.field && hasRegularRuleValue(rule))) return 'validation.missing.conditions';
  }
  if (settings.enabled) {
    if (!content) return 'validation.missing.content';
    if (!settings.modelId) return 'validation.missing.model';
  }
  return { ...settings, regularRules, content };
}

/** What is missing in validation settings that were changed since the form was saved: a rule without a value fits no record. */
export function unfinishedValidation(schema: FormSchema, saved: FormSchema): MissingText | undefined {
  const { validation } = getFormExtensions(schema);
  if (isEqual(validation, getFormExtensions(saved).validation)) return undefined;
  const checked = checkValidationSettings(validation, collectValidationFields(schema));
  return typeof checked === 'string' ? checked : undefined;
}
