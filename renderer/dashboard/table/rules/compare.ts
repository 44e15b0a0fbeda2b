import { dateTest } from '../../../charts/core/data/conditions';
import type { Condition } from '../../../contracts/condition';
import { FieldType } from '../../../contracts/widget';
import {
  comparedNumber,
  numberTest,
  type OrderPolicy,
  type Test,
  type TextPolicy,
  textTest,
} from '../../../kernel/conditions';
import { isMissing } from '../../../kernel/records';

const texts: TextPolicy = {
  text: (value) => (value === null || value === undefined ? '' : String(value)),
  isEmpty: isMissing,
};

/** What is no number passes no comparison, and an empty cell is no zero. */
const numbers: OrderPolicy = {
  number: (value) => (isMissing(value) ? Number.NaN : comparedNumber(value)),
  isEmpty: isMissing,
  unreadableDiffers: false,
};

/** The test of a condition on values of one type, by the code of that type. Dates are as exact as they were written. */
export function valueTest(
  type: FieldType,
  code: number,
  condition: Condition,
  policy: Partial<OrderPolicy> = {},
): Test {
  if (type === FieldType.text) return textTest(code, texts.text(condition.value), texts);
  if (type === FieldType.date) return dateTest(code, condition, { isEmpty: isMissing, unreadableDiffers: false });
  return numberTest(code, condition.value, { ...numbers, ...policy });
}

/** Whether the codes of a type have this one. */
export const isCodeOf = (type: FieldType, code: number): boolean =>
  Number.isInteger(code) && code >= 1 && code <= (type === FieldType.text ? 10 : 8);
