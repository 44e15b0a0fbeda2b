/*
 * Turns stored filters into predicates and picks the rows of a frame that satisfy them. A filter
 * comes in one of two forms: groups of typed conditions joined by and/or, or a simple list of
 * field, operator and value, which must all hold. The grouped form is tried first and the simple
 * one is the fallback, both when compiling and when checking that the comparisons are known, so
 * the two paths must stay in step. Expected values are prepared once per condition, and the
 * resulting closures then run for each row.
 */
import type { Condition, ConditionGroup } from '../../../contracts/condition';
import type { GroupFilter, SimpleCondition } from '../../../contracts/reportTemplate';
import type { FilterRecord } from '../../../contracts/sheet';
import { FieldType } from '../../../contracts/widget';
import {
  CompareType,
  comparedNumber,
  foldGroups,
  LogicType,
  nothingTest,
  numberTest,
  type OrderPolicy,
  orderTest,
  StrFilterType,
  type Test,
  textTest,
  valueKind,
  wordsTest,
} from '../../../kernel/conditions';
import { clockStart, type Exactness, readColumnDate, readExpectedDate } from '../../../kernel/dates';
import { amountOf } from '../../../kernel/numbers';
import { isAbsent, isRecord, recordsIn } from '../../../kernel/records';
import { dateUtils } from '../../../kernel/relativeDates';
import { isEmpty } from './aggregate';
import type { ReadonlyDataFrame } from './store';

type Holds<Thing> = (thing: Thing) => boolean;

/** The rows that a group's own filter and the reader's let pass. */
export function filterRows(
  frame: ReadonlyDataFrame,
  ...filters: readonly (GroupFilter | null | undefined)[]
): ReadonlyDataFrame {
  const tests = filters.flatMap((filter) => {
    // A missing filter, or one without conditions, yields no test here and is dropped by the
    // flatMap, so it never restricts the rows.
    const test =
      filter &&
      compileFilter(filter, (name) => {
        // The column is looked up once per condition, not once per row. A name that the frame
        // lacks reads as undefined in every row.
        const column = frame.find(name);
        return (row: number) => column?.at(row);
      });
    return test ?? [];
  });
  if (tests.length === 0) return frame;
  // Sized for the case that all rows pass, then cut to the number kept. If rows 1 and 3 of five
  // pass, it holds 1, 3, 0, 0, 0 and count is 2; without the slice, row 0 would be taken three
  // more times. Rows keep their order.
  const kept = new Int32Array(frame.rowCount);
  let count = 0;
  for (let row = 0; row < frame.rowCount; row++) if (tests.every((test) => test(row))) kept[count++] = row;
  // When every row passes, the caller gets the same frame object back instead of a copy.
  return count === frame.rowCount ? frame : frame.take(kept.slice(0, count));
}

/**
 * The test that a filter puts to rows, cells or whatever `read` finds the values of its conditions in. Nothing for a
 * filter without conditions, which holds for everything.
 */
export function compileFilter<Thing>(
  filter: GroupFilter,
  read: (name: string) => (thing: Thing) => unknown,
): Holds<Thing> | undefined {
  const compile = (name: string, test: Test): Holds<Thing> => {
    const readValue = read(name);
    return (thing) => test(readValue(thing));
  };
  const groups = toLegacyFilterGroups(filter);
  if (groups) {
    return foldGroups<Condition, Holds<Thing>>(groups, {
      test: (condition) => compile(String(condition.column ?? ''), conditionTest(condition)),
      // Only the code for "or" gives an or; any other logic, also a missing one, joins with and.
      // The right side is not evaluated once the left has decided.
      join: (left, logic, right) =>
        Number(logic) === LogicType.Or
          ? (thing) => left(thing) || right(thing)
          : (thing) => left(thing) && right(thing),
      empty: () => () => true,
    });
  }
  // Conditions that are null or have no field yet are skipped. If none remains, the result is
  // undefined rather than a test that always holds, which lets filterRows return early.
  const tests = conditionsOf(filter).flatMap((condition) =>
    condition?.field ? [compile(condition.field, simpleTest(condition))] : [],
  );
  return tests.length === 0 ? undefined : (thing) => tests.every((test) => test(thing));
}

/** Whether every comparison of a filter has a rule. Nobody knows which rows one without a rule means. */
export function isKnownFilter(filter: GroupFilter | null | undefined): boolean {
  if (!filter) return true;
  const groups = toLegacyFilterGroups(filter);
  if (groups) return groups.every(({ params }) => params.every(isKnownCondition));
  return conditionsOf(filter).every((condition) => !condition?.field || condition.operator in OPERATORS);
}

/** A condition that somebody has begun compares nothing yet. */
function isKnownCondition({ column, type, data_type }: Condition): boolean {
  if (isEmpty(column) || isEmpty(type)) return true;
  // A condition without a recognised kind counts as text, as it does in conditionTest. Both
  // defaults have to change together, or a code would be checked against the wrong list.
  const isText = (valueKind(data_type) ?? FieldType.text) === FieldType.text;
  const codes: readonly number[] = Object.values(isText ? StrFilterType : CompareType);
  return codes.includes(Number(type));
}

/** The groups of a filter in the form that the designers and the grid write; nothing for the simple form. */
function toLegacyFilterGroups(filter: GroupFilter): ConditionGroup[] | undefined {
  const params: unknown = Array.isArray(filter) ? filter : (filter as Partial<FilterRecord>).params;
  if (!Array.isArray(params) || params.length === 0) return undefined;
  const [first] = params as unknown[];
  // The first entry alone decides the form: one with its own params array means groups, one with a
  // column means bare conditions, and anything else is left to the simple form.
  if (isRecord(first) && Array.isArray(first.params)) {
    // The filter's own logic serves each group that states none.
    const { logic } = filter as Partial<FilterRecord>;
    return recordsIn(params).map((group) => ({
      ...group,
      params: recordsIn(group.params) as unknown as Condition[],
      logic: (group.logic as number | undefined) ?? logic,
    }));
  }
  // Conditions without a group around them count as one.
  return isRecord(first) && first.column !== undefined ? [{ params: params as Condition[] }] : undefined;
}

const texts = { text: (value: unknown) => (value === null || value === undefined ? '' : String(value)), isEmpty };

const numbers: OrderPolicy = { number: comparedNumber, isEmpty, unreadableDiffers: false };

/** The test that a stored condition puts to values. */
function conditionTest(condition: Condition): Test {
  const { value, ignoreCase } = condition;
  const code = Number(condition.type);
  switch (valueKind(condition.data_type) ?? FieldType.text) {
    case FieldType.text:
      return textTest(code, texts.text(value), texts, Number(ignoreCase) === 1);
    case FieldType.date:
      // A dynamic date that is still empty falls back on the stored value.
      return dateTest(code, condition.date_value_type === 2 ? condition.date_dynamic_value || value : value);
    default:
      return numberTest(code, value, numbers);
  }
}

/** Dates compare as exactly as the expected one is written: a day equals every moment in it. */
function dateTest(code: number, expected: unknown): Test {
  const nothing = nothingTest(code, expected, numbers);
  if (nothing) return nothing;
  const isRelative = typeof expected === 'string' && expected.startsWith('$(');
  const day = isRelative ? dateUtils(expected) : undefined;
  // A relative expression always counts as a whole day. One that gives no day leaves nothing to
  // read, and NaN goes to the order test below.
  const read = isRelative ? day && { date: day, precision: 'day' as const } : readExpectedDate(withoutCount(expected));
  const words = read || isRelative ? undefined : wordsTest(code, expected, numbers);
  if (words) return words;
  const precision = read?.precision ?? 'time';
  // Remembers the time of each distinct raw value for the life of this test, so repeated dates are
  // parsed once. Unreadable values are remembered too, as NaN is not undefined.
  const known = new Map<unknown, number>();
  const number = (value: unknown) => {
    let time = known.get(value);
    if (time === undefined) {
      time = toDateTimestamp(value, precision);
      known.set(value, time);
    }
    return time;
  };
  return orderTest(code, read ? clockStart(read) : Number.NaN, { ...numbers, number });
}

/**
 * Cuts a column's date to the precision of the expected one. If a day is expected, 5 March 14:30
 * becomes the start of 5 March and so equals it.
 */
function toDateTimestamp(value: unknown, precision: Exactness): number {
  const read = isEmpty(value) ? undefined : readColumnDate(withoutCount(value));
  return read ? clockStart({ date: read.date, precision }) : Number.NaN;
}

/** Milliseconds may have come as a text; four digits are a year. */
const withoutCount = (value: unknown) => (typeof value === 'string' && /^\d{10,}$/.test(value) ? Number(value) : value);

/**
 * Accepts a record with params, a bare array or a single condition, which becomes a list of one.
 * Entries may be null, so callers must check them.
 */
function conditionsOf(filter: GroupFilter): readonly (SimpleCondition | null)[] {
  const params = isRecord(filter) && Array.isArray(filter.params) ? filter.params : filter;
  return (Array.isArray(params) ? params : [params]) as readonly (SimpleCondition | null)[];
}

type Comparison = (value: unknown, target: unknown) => boolean;

const differs: Comparison = (value, target) => !isLooselyEqual(value, target);
const isMore: Comparison = (value, target) => compare(value, target, (left, right) => left > right);
const isNoLess: Comparison = (value, target) => compare(value, target, (left, right) => left >= right);
const isLess: Comparison = (value, target) => compare(value, target, (left, right) => left < right);
const isNoMore: Comparison = (value, target) => compare(value, target, (left, right) => left <= right);

const OPERATORS: Readonly<Record<string, Comparison>> = {
  eq: isLooselyEqual,
  '=': isLooselyEqual,
  '==': isLooselyEqual,
  neq: differs,
  '!=': differs,
  '<>': differs,
  gt: isMore,
  '>': isMore,
  gte: isNoLess,
  '>=': isNoLess,
  lt: isLess,
  '<': isLess,
  lte: isNoMore,
  '<=': isNoMore,
  // Case matters here. An empty target is part of every text, so it lets all values pass.
  contains: (value, target) => String(value || '').includes(String(target || '')),
  // Without a list as target everything passes. Members must agree in type as well: 1 is not found
  // in a list holding "1", although eq treats them as equal.
  in: (value, target) => !Array.isArray(target) || target.includes(value),
};

/**
 * An operator without an entry in the table passes every value; isKnownFilter is how a caller can
 * tell beforehand.
 */
function simpleTest({ operator, value: target }: SimpleCondition): Test {
  const holds = OPERATORS[operator];
  return holds ? (value) => holds(value, target) : () => true;
}

/** 1 equals "1", 0 the empty text, and nothing only nothing. */
function isLooselyEqual(left: unknown, right: unknown): boolean {
  // Must come before compare, which would turn a missing value into a number and could make it
  // equal to a real one.
  if (isAbsent(left) || isAbsent(right)) return isAbsent(left) && isAbsent(right);
  return compare(left, right, (one, other) => one === other);
}

/** Two texts are compared as such, unless both stand for amounts. */
function compare(left: unknown, right: unknown, holds: <Side extends string | number>(l: Side, r: Side) => boolean) {
  // "10" and "9" both read as amounts, so 10 is more than 9, while as texts "10" would come first.
  // If either text is no amount, both are compared as texts; a text beside a number is compared as
  // a number.
  const areTexts = typeof left === 'string' && typeof right === 'string';
  return areTexts && (amountOf(left) === undefined || amountOf(right) === undefined)
    ? holds(left, right)
    : holds(comparedNumber(left), comparedNumber(right));
}
