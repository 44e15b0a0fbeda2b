import { add } from '../../kernel/numbers';
import { FormulaFailure, type Language } from '../formula/evaluate/compile';
import type { Operators } from '../formula/evaluate/operators';
import { shownValue } from '../formula/evaluate/shown';
import { LEGACY } from '../formula/syntax';
import { isEmpty, isList, numberIn, type Value } from '../formula/values';

const PLACES = 6;

type Sign = '+' | '-' | '*' | '/';

const isZero = (value: Value) => isEmpty(value) || value === false || numberIn(value) === 0;

/** An operand as a number; nothing when it is another text. */
const amountOf = (value: Value) => (typeof value === 'boolean' ? Number(value) : isEmpty(value) ? 0 : numberIn(value));

/** Two cells in one calculation: an empty one leaves the other as it is, a division by nothing gives 0, "+" joins texts. */
function calculate(sign: Sign, left: Value, right: Value): Value {
  if (left instanceof Error) return left;
  if (right instanceof Error) return right;
  if (isList(left) || isList(right)) throw new FormulaFailure();
  if (isEmpty(left) && isEmpty(right)) return '';
  if (sign === '/' && (isZero(left) || isZero(right))) return 0;
  if (sign === '*' && (isEmpty(left) || isEmpty(right))) return 0;
  if (sign === '+' && isEmpty(right)) return left;
  if (sign === '+' && isEmpty(left)) return right;
  const [one, other] = [amountOf(left), amountOf(right)];
  if (one === undefined || other === undefined) {
    if (sign === '+') return `${left}${right}`;
    throw new FormulaFailure();
  }
  if (sign === '*') return one * other;
  return sign === '/' ? one / other : add(one, sign === '-' ? -other : other);
}

/** Texts compare sign by sign, anything else as numbers. */
const comparison = (holds: (left: number | string, right: number | string) => boolean) => (left: Value, right: Value) =>
  typeof left === 'string' && typeof right === 'string'
    ? holds(left, right)
    : holds(amountOf(left) ?? Number.NaN, amountOf(right) ?? Number.NaN);

const operators: Operators = {
  '+': (left, right) => calculate('+', left, right),
  '-': (left, right) => calculate('-', left, right),
  '*': (left, right) => calculate('*', left, right),
  '/': (left, right) => calculate('/', left, right),
  '=': comparison((left, right) => left === right),
  // The text "1" equals the number 1, and yet differs from it.
  '!=': (left, right) => (left ?? '') !== (right ?? ''),
  '<': comparison((left, right) => left < right),
  '>': comparison((left, right) => left > right),
  '<=': comparison((left, right) => left <= right),
  '>=': comparison((left, right) => left >= right),
};

/** The formulas that readers type into tables of pages, and that scripts load with them. */
export const tableFormulas: Language = {
  dialect: LEGACY,
  operators,
  shown: (value) => {
    if (typeof value === 'boolean') return value;
    // Here a number that goes on, or seems to, keeps all of its six decimals.
    const [, decimals = ''] = String(value).split('.');
    const number = decimals.length > PLACES ? numberIn(value) : undefined;
    return number === undefined ? shownValue(value) : number.toFixed(PLACES);
  },
  failsInCircle: true,
  failed: (text, isCircle) => (isCircle ? text : text.slice(1)).replaceAll('"', "'"),
};
