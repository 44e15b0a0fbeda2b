/*
 * Turns the state of one form item into the record that leaves the form, without changing the
 * item. `QueryForm.collect` calls `recordOf` for each entry; this takes the plain value from
 * `chosenValue`, decides whether it is missing, and quotes it last, unless it is for a plan.
 * Loading options uses `chosenValue` alone, so values go there unquoted. `isWrong` is a separate
 * question, which `recordOf` doesn't ask.
 */
import type { QueryParamValue } from '../../contracts/query';
import { FieldType } from '../../contracts/widget';
import { amountOf, typedNumber } from '../../kernel/numbers';
import { COLUMN_FILTER, DATASET_PARAMETER, isChoice, isTextRange, isYes, STYLE_TYPE, takesSeveral } from '../records';
import type { FormItem } from './QueryForm';
import { isEmptyValue, type Range } from './values';

export type CollectUse = 'submit' | 'read' | 'plan';

/** What is chosen for a parameter, in the form in which hosts know it. */
export function chosenValue({ kind, param, value }: FormItem): Pick<QueryParamValue, 'value' | 'rangeType'> {
  const isRange = isTextRange(kind) || kind === STYLE_TYPE.DATE_RANGE;
  const range = isRange && param.rangeType !== undefined ? { rangeType: param.rangeType } : {};
  return { value: plainValue(kind, value), ...range };
}

function plainValue(kind: FormItem['kind'], value: unknown): unknown {
  if (kind === STYLE_TYPE.CHECKBOX) return (value as unknown[]).map(String);
  if (kind === STYLE_TYPE.DATE_RANGE) return isEmptyValue(value) ? null : value;
  if (!isTextRange(kind)) return value;
  const [start, end] = value as Range;
  // Trimming only decides whether an end counts; its text stays as typed. [' 5', ' '] becomes {
  // start: ' 5' }, and two blank ends become null.
  const ends = { ...(start.trim() && { start }), ...(end.trim() && { end }) };
  return Object.keys(ends).length > 0 ? ends : null;
}

/**
 * Joining makes [] and [''] both '', so either counts as nothing chosen.
 */
const isMissing = (value: unknown): boolean =>
  value === null || ['', 'null', 'undefined'].includes(Array.isArray(value) ? value.join(',') : String(value));

/** The record of one parameter, where it has something to say. */
export function recordOf(item: FormItem, use: CollectUse): { record?: QueryParamValue; isMissing: boolean } {
  const { param, kind, options } = item;
  const chosen = chosenValue(item);
  // An optional list with nothing chosen still gets a record, with null; an optional single value
  // of '' gets none below.
  const value = takesSeveral(kind) && isEmptyValue(chosen.value) ? null : chosen.value;
  const lacks = isYes(param.required) && use !== 'plan' && isMissing(value);
  if (lacks || (value === '' && use !== 'plan')) return { isMissing: lacks };
  const { id, name, linkColumn, type, styleType, valueType, conditionType, ignoreCase } = param;
  // `value` has to come after `...chosen`, which would otherwise put the unquoted value back.
  const record = {
    ...(use !== 'submit' && { realname: name }),
    name: use === 'plan' ? name : linkColumn,
    type,
    styleType,
    valueType,
    conditionType,
    ignoreCase,
    ...(use !== 'submit' && { id }),
    ...chosen,
    value: use === 'plan' ? value : quoted(item, value),
    ...(isChoice(kind) && options.length > 0 && { currentOptions: options }),
  };
  return { record, isMissing: false };
}

/** Whether somebody has typed for a column of numbers what is none: no row would fit. */
export function isWrong({ param, kind, value }: FormItem): boolean {
  const isTyped = kind === STYLE_TYPE.INPUT || isTextRange(kind);
  if (!isTyped || Number(param.type) !== COLUMN_FILTER || Number(param.valueType) !== FieldType.number) return false;
  // Flattening treats a single text and both ends of a range alike; blank ones are not wrong.
  const texts = [value].flat().filter((text): text is string => typeof text === 'string' && text.trim() !== '');
  return texts.some((text) => typedNumber(text) === undefined && amountOf(text) === undefined);
}

const QUOTES: Readonly<Record<string, string>> = { 0: '', 1: "'" };

/** Datasets put the values into their SQL as their authors have written it, some of them with quotes. */
function quoted({ param, kind }: FormItem, value: unknown): unknown {
  // Any `quoteType` other than 0 and 1, or none, means double quotes.
  const quote = QUOTES[String(param.quoteType)] ?? '"';
  if (Number(param.type) !== DATASET_PARAMETER || !takesSeveral(kind) || !quote || value === null) return value;
  // Quotes inside a value are doubled: with `quoteType` 1, it's becomes 'it''s'.
  return (value as unknown[]).map((entry) => quote + String(entry).replaceAll(quote, quote + quote) + quote);
}
