/*
 * Builds the tables by which formulas apply a sign to one or two values. A sign's function is
 * wrapped by eachPair, which goes through lists pair by pair, and arithmetic adds the conversion
 * to numbers and the handling of errors. Sums go their own way because dates may take part in
 * them. Comparisons all rest on one signed order, where below 0 means that the left value comes
 * first. Failures travel as Error values, the left one before the right.
 */
import { add, amountOf, tidy } from '../../../kernel/numbers';
import { compareValues } from '../../../kernel/textOrder';
import { overLists } from '../lists';
import { dateText, serialOf } from '../serials';
import { errors, isEmpty, isList, readNumber, toNumber, toText, type Value } from '../values';

/** How formulas compute with two values, by the sign between them. */
export type Operators = Readonly<Record<string, (left: Value, right: Value) => Value>>;

/**
 * The flag tells an operation that it computes an item of a list, which only division heeds.
 */
type Operate = (left: Value, right: Value, isWithinList: boolean) => Value;

const eachPair =
  (operate: Operate) =>
  (left: Value, right: Value): Value =>
    isList(left) || isList(right)
      ? overLists((one, other) => operate(one, other, true), [left, right])
      : operate(left, right, false);

const arithmetic = (compute: (left: number, right: number, isWithinList: boolean) => Value) =>
  eachPair((left, right, isWithinList) => {
    const one = toNumber(left);
    const other = toNumber(right);
    if (one instanceof Error) return one;
    if (other instanceof Error) return other;
    // Overflow and undefined powers end here: (-8) ^ 0.5 is NaN and becomes errors.num. An Error
    // that compute returns itself passes unchanged.
    const result = compute(one, other, isWithinList);
    return typeof result === 'number' && !Number.isFinite(result) ? errors.num : result;
  });

/** Dates go on or back by days; of other texts "+" makes nothing. */
const sum = (sign: 1 | -1) =>
  eachPair((left, right) => {
    if (typeof left === 'number' && typeof right === 'number') return add(left, sign * right);
    if (left instanceof Error) return left;
    if (right instanceof Error) return right;
    // Dates are looked for before numbers, so a text that reads as both counts as a date.
    const [leftDay, rightDay] = [serialIn(left), serialIn(right)];
    const one = leftDay ?? termOf(left, sign);
    const other = rightDay ?? termOf(right, sign);
    if (one instanceof Error) return one;
    if (other instanceof Error) return other;
    const total = add(one, sign * other);
    // A day plus 3 is a date, and so is a day minus 3. Two days added, two days subtracted, or a
    // number minus a day give a plain number.
    const isDate =
      sign === 1
        ? (leftDay === undefined) !== (rightDay === undefined)
        : leftDay !== undefined && rightDay === undefined;
    if (!isDate) return total;
    return total >= 0 && total < 2_958_466 ? dateText(total) : errors.num;
  });

const serialIn = (value: Value) => (typeof value === 'string' ? serialOf(value) : undefined);

/**
 * With "+", a text that is no number adds 0, so 5 + "abc" is 5, while 5 - "abc" stays
 * errors.value. The test is by identity, so other errors pass through.
 */
function termOf(value: Value, sign: 1 | -1): number | Error {
  const number = toNumber(value);
  return number === errors.value && sign === 1 ? 0 : number;
}

/** A single division by zero gives 0. In a list it is an error, by which lookups know the rows that don't fit. */
const quotient = arithmetic((left, right, isWithinList) =>
  right === 0 ? (isWithinList ? errors.div0 : 0) : left / right,
);

/** Below, the same or above, in the order of a spreadsheet: numbers, texts, flags. Letters count without their case. */
export function compare(left: Value, right: Value): number {
  if (left === right) return 0;
  if (isEmpty(left) || isEmpty(right)) return compareEmpty(left, right);
  const order = rank(left) - rank(right);
  if (order !== 0) return order;
  // Two errors give NaN here, which becomes 0: they count as equal. TRUE against FALSE gives 1.
  if (rank(left) > 0) return Number(left) - Number(right) || 0;
  if (typeof left === 'string' && typeof right === 'string') return compareTexts(left, right);
  const one = typeof left === 'string' ? spelt(left) : (left as number);
  const other = typeof right === 'string' ? spelt(right) : (right as number);
  // A text that is neither number nor date stands above every number.
  if (one === undefined) return 1;
  if (other === undefined) return -1;
  // Tidying both sides keeps tiny remainders of computing from making equal amounts differ.
  return one === other || tidy(one) === tidy(other) ? 0 : one - other;
}

/** Beside a number, a date is the number of its day. */
const spelt = (text: string) => readNumber(text.trim()) ?? serialOf(text.trim());

const rank = (value: Value) => (typeof value === 'boolean' ? 1 : value instanceof Error ? 2 : 0);

/** An empty cell is 0, the empty text or FALSE, as the other value wants it. */
function compareEmpty(left: Value, right: Value): number {
  // Swapping the sides turns the sign: empty against 5 gives -5, empty against a text -1.
  if (isEmpty(left)) return isEmpty(right) ? 0 : -compareEmpty(right, left);
  return typeof left === 'number' ? left : typeof left === 'boolean' ? Number(left) : 1;
}

/**
 * Amounts, then days, decide only if both texts can be read that way; otherwise the lowercase
 * texts are compared.
 */
function compareTexts(left: string, right: string): number {
  const [one, other] = [left.toLowerCase(), right.toLowerCase()];
  if (one === other) return 0;
  const amount = amountOf(left);
  const otherAmount = amount === undefined ? undefined : amountOf(right);
  if (amount !== undefined && otherAmount !== undefined) return amount - otherAmount;
  const day = serialOf(left);
  const otherDay = day === undefined ? undefined : serialOf(right);
  return day === undefined || otherDay === undefined ? compareValues(one, other) : day - otherDay;
}

/**
 * Errors are returned before the order is asked for, so even "=" between two errors gives the left
 * error, not TRUE.
 */
const comparison = (holds: (order: number) => boolean) =>
  eachPair((left, right) =>
    left instanceof Error ? left : right instanceof Error ? right : holds(compare(left, right)),
  );

export const operators: Operators = {
  '+': sum(1),
  '-': sum(-1),
  '*': arithmetic((left, right) => left * right),
  '/': quotient,
  '^': arithmetic((left, right) => left ** right),
  '&': eachPair((left, right) => {
    const one = toText(left);
    const other = toText(right);
    return one instanceof Error ? one : other instanceof Error ? other : one + other;
  }),
  '=': comparison((order) => order === 0),
  '<>': comparison((order) => order !== 0),
  '<': comparison((order) => order < 0),
  '>': comparison((order) => order > 0),
  '<=': comparison((order) => order <= 0),
  '>=': comparison((order) => order >= 0),
};

/**
 * The second operand is unused; signs pass null for it, and lists are still negated item by item.
 */
const negative = arithmetic((number) => -number);
const hundredth = arithmetic((number) => number / 100);

/** Signs before a value, and the percent sign behind it. */
export const signs: Readonly<Record<string, (value: Value) => Value>> = {
  '+': (value) => value,
  '-': (value) => negative(value, null),
  '%': (value) => hundredth(value, null),
};
