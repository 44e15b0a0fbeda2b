import type { FormField } from '../../../contracts/form';
import { isEmptyValue } from '../displayValue';
import { fitsLimits } from '../schema/limits';
import { type Lock, lockIn, withLock } from '../schema/locked';
import { fieldEntries } from '../schema/order';
import { type DataPath, flatKeyOf, isRowList, readPath } from '../schema/paths';
import { fitsAtOnce } from '../schema/patterns';
import { type FieldRule, fieldRules, type RuleText } from '../schema/required';
import { type FormState, stateKey } from '../store';
import { createFieldReader } from './fieldReader';

/** The settings of rules that can be judged here; for all others the library has to be asked. */
const PLAIN = ['required', 'whitespace', 'type', 'message', 'pattern', 'len', 'fields'];

function surelyHolds(rule: FieldRule, value: unknown): boolean {
  if (rule.transform) return isEmptyValue(value) || fitsLimits(rule, value);
  if (Object.keys(rule).some((key) => !PLAIN.includes(key))) return false;
  if (isEmptyValue(value)) return !rule.required;
  if (rule.fields) return Array.isArray(value) && value.length === rule.len && !value.some(isEmptyValue);
  if (rule.len !== undefined || (rule.type !== undefined && rule.type !== typeof value)) return false;
  if (rule.pattern) return fitsAtOnce(rule.pattern, String(value)) === true;
  return !(rule.whitespace && String(value).trim() === '');
}

/**
 * Whether a row that nobody sees has to be checked with its fields. Most rows are plainly right, and drawing thousands of
 * them to hear that takes seconds.
 */
export function mayBeWrong(group: FormField, path: DataPath, state: FormState, text: RuleText, lock: Lock): boolean {
  return fieldEntries(group.properties).some(([key, own]) => {
    const place = [...path, key];
    const { field } = createFieldReader(own, stateKey(flatKeyOf(place)), place)(state);
    if (field.hidden || field.type === 'void') return false;
    const value = readPath(state.values, place);
    if (!fieldRules(withLock(field, lock), text).every((rule) => surelyHolds(rule, value))) return true;
    const isWrongIn = (inner: FormField, at: DataPath) => mayBeWrong(inner, at, state, text, lockIn(field, lock));
    if (isRowList(own)) return Array.isArray(value) && value.some((_row, row) => isWrongIn(own.items, [...place, row]));
    return own.properties !== undefined && own.widgetType !== 'field' && isWrongIn(own, place);
  });
}
