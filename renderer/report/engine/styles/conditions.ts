/*
 * Decides whether a cell's value meets a condition that is given by name. The name picks a
 * comparison from a table, which gets the value and up to two bounds; order is compared by number,
 * the search for parts by text.
 */
import type { CellValue } from '../../../contracts/sheet';
import { comparedNumber } from '../../../kernel/conditions';
import { textOf } from '../../../kernel/frame/Column';
import { amountOf } from '../../../kernel/numbers';
import { isEmpty } from '../data/aggregate';

/** The amount that a value stands for, or the number that a text begins with: "12 kg" is 12. */
const leadingNumber = (value: CellValue): number => amountOf(value) ?? Number.parseFloat(String(value ?? ''));

type Condition = (value: CellValue, first: CellValue, second: CellValue) => boolean;

const CONDITIONS: Readonly<Record<string, Condition>> = {
  lessThan: (value, limit) => leadingNumber(value) < comparedNumber(limit),
  lessOrEqual: (value, limit) => leadingNumber(value) <= comparedNumber(limit),
  greaterThan: (value, limit) => leadingNumber(value) > comparedNumber(limit),
  greaterOrEqual: (value, limit) => leadingNumber(value) >= comparedNumber(limit),
  // Strict, without conversion: the number 5 does not equal the text "5".
  equal: (value, other) => value === other,
  notEqual: (value, other) => value !== other,
  between: (value, least, most) =>
    leadingNumber(value) >= comparedNumber(least) && leadingNumber(value) <= comparedNumber(most),
  // Not the opposite of "between": a text such as "kg" gives NaN, which fails each comparison, so
  // it meets neither.
  notBetween: (value, least, most) =>
    leadingNumber(value) < comparedNumber(least) || leadingNumber(value) > comparedNumber(most),
  contains: (value, part) => textOf(value).includes(textOf(part)),
  notContains: (value, part) => !textOf(value).includes(textOf(part)),
  beginsWith: (value, part) => textOf(value).startsWith(textOf(part)),
  endsWith: (value, part) => textOf(value).endsWith(textOf(part)),
  isBlank: isEmpty,
  isNotBlank: (value) => !isEmpty(value),
};

const NEEDS_NO_BOUND = new Set(['isBlank', 'isNotBlank']);

/** Whether a value meets a condition. One that nobody knows, or that lacks its bounds, never holds. */
export function matchCondition(value: CellValue, name: string, values: readonly CellValue[] | undefined): boolean {
  // Only the table's own keys count, or an inherited name such as "toString" would be called as a
  // condition.
  if (!Object.hasOwn(CONDITIONS, name) || (!values && !NEEDS_NO_BOUND.has(name))) return false;
  return CONDITIONS[name]!(value, values?.[0], values?.[1]);
}
