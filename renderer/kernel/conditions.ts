/** Conditions as the designers store them: their codes, the comparisons behind these, and how results join. */

import { FieldType } from '../contracts/widget';
import { askedAmount, isLongWhole } from './numbers';
import { isMissing, ownValue } from './records';
import { compareValues } from './textOrder';

export const LogicType = { And: 1, Or: 2, Not: 3 } as const;

/** Conditions on numbers and dates. */
export const CompareType = {
  Equal: 1,
  NoEqual: 2,
  GreaterThan: 3,
  GreaterEqual: 4,
  LessThan: 5,
  LessEqual: 6,
  Null: 7,
  NoNull: 8,
} as const;

/** Conditions on texts. */
export const StrFilterType = {
  Match: 1,
  Contain: 2,
  Null: 3,
  StartWith: 4,
  EndWith: 5,
  NoMatch: 6,
  NoContain: 7,
  NoNull: 8,
  NoStartWith: 9,
  NoEndWith: 10,
  /** In the order of texts. Designers don't offer these, query panels ask for ranges with them. */
  GreaterThan: 21,
  GreaterEqual: 22,
  LessThan: 23,
  LessEqual: 24,
} as const;

/** A new condition is a line above. The compiler then names what else it needs: its test, its name, and its SQL in the demo. */
export type OrderCode = (typeof CompareType)[keyof typeof CompareType];
export type TextCode = (typeof StrFilterType)[keyof typeof StrFilterType];

/** Those that hold wherever another one doesn't. */
const OPPOSITES = {
  [StrFilterType.NoMatch]: StrFilterType.Match,
  [StrFilterType.NoContain]: StrFilterType.Contain,
  [StrFilterType.NoNull]: StrFilterType.Null,
  [StrFilterType.NoStartWith]: StrFilterType.StartWith,
  [StrFilterType.NoEndWith]: StrFilterType.EndWith,
} as const;

const KINDS: Readonly<Record<string, FieldType>> = {
  ...{ date: FieldType.date, datetime: FieldType.date, time: FieldType.date, timestamp: FieldType.date },
  ...{ text: FieldType.text, string: FieldType.text },
};

/**
 * As what a condition reads values. Records have that as a code, some with one of its own for decimals, or as a name;
 * nothing where they say nothing.
 */
export function valueKind(type: unknown): FieldType | undefined {
  if (isMissing(type)) return undefined;
  const name = String(type).toLowerCase();
  const code = Number(name);
  return ownValue(KINDS, name) ?? (code === FieldType.date || code === FieldType.text ? code : FieldType.number);
}

export type Test = (value: unknown) => boolean;

const never: Test = () => false;
const not =
  (test: Test): Test =>
  (value) =>
    !test(value);

export interface TextPolicy {
  /** The text by which a value is compared. */
  text(value: unknown): string;
  isEmpty: Test;
  /** Whether a value equals the expected text; without it, whether its text does. */
  equals?(value: unknown, expected: string): boolean;
}

/** The test of a text condition; one of an unknown code holds for nothing. */
export function textTest(code: number, expected: string, policy: TextPolicy, ignoresCase = false): Test {
  const { text, isEmpty, equals } = policy;
  if (ignoresCase) {
    return textTest(code, expected.toLowerCase(), { text: (value) => text(value).toLowerCase(), isEmpty });
  }
  const inOrder =
    (holds: (order: number) => boolean): Test =>
    (value) =>
      !isEmpty(value) && holds(compareValues(text(value), expected));
  const own: Readonly<Record<Exclude<TextCode, keyof typeof OPPOSITES>, Test>> = {
    [StrFilterType.Match]: equals ? (value) => equals(value, expected) : (value) => text(value) === expected,
    [StrFilterType.Contain]: (value) => text(value).includes(expected),
    [StrFilterType.Null]: isEmpty,
    [StrFilterType.StartWith]: (value) => text(value).startsWith(expected),
    [StrFilterType.EndWith]: (value) => text(value).endsWith(expected),
    [StrFilterType.GreaterThan]: inOrder((order) => order > 0),
    [StrFilterType.GreaterEqual]: inOrder((order) => order >= 0),
    [StrFilterType.LessThan]: inOrder((order) => order < 0),
    [StrFilterType.LessEqual]: inOrder((order) => order <= 0),
  };
  const tests: Readonly<Record<number, Test>> = own;
  const opposites: Readonly<Record<number, number>> = OPPOSITES;
  return tests[code] ?? (opposites[code] ? not(tests[opposites[code]]!) : never);
}

/** By which number a value is compared: "1,399.48" by 1399.48. What is empty counts as 0, whatever else is no number as none. */
export const comparedNumber = (value: unknown): number =>
  typeof value === 'string' && value.trim() ? (askedAmount(value) ?? Number.NaN) : Number(value);

export interface OrderPolicy {
  /** The number by which a value is compared: a date by its milliseconds. */
  number(value: unknown): number;
  isEmpty: Test;
  /** Whether values that read as no number differ from every number, or pass no comparison at all. */
  unreadableDiffers: boolean;
}

/** The test of a condition on numbers or dates; one of an unknown code holds for nothing. */
export function orderTest(code: number, expected: number, { number, isEmpty, unreadableDiffers }: OrderPolicy): Test {
  const known = code as OrderCode;
  switch (known) {
    case CompareType.Equal:
      return (value) => number(value) === expected;
    case CompareType.NoEqual:
      return (value) => {
        const found = number(value);
        return found !== expected && (unreadableDiffers || !Number.isNaN(found - expected));
      };
    case CompareType.GreaterThan:
      return (value) => number(value) > expected;
    case CompareType.GreaterEqual:
      return (value) => number(value) >= expected;
    case CompareType.LessThan:
      return (value) => number(value) < expected;
    case CompareType.LessEqual:
      return (value) => number(value) <= expected;
    case CompareType.Null:
      return isEmpty;
    case CompareType.NoNull:
      return not(isEmpty);
    default:
      known satisfies never;
      return never;
  }
}

/** Equal to nothing is what is empty, whatever the type of a column; undefined for a condition that asks for more. */
export function nothingTest(code: number, written: unknown, { isEmpty }: Pick<OrderPolicy, 'isEmpty'>) {
  if (!isMissing(written)) return undefined;
  return code === CompareType.Equal ? isEmpty : code === CompareType.NoEqual ? not(isEmpty) : undefined;
}

/** A period in words, such as "2026年上半年", reads as no date: it equals the same words. Undefined for what asks for an order. */
export function wordsTest(code: number, written: unknown, { unreadableDiffers }: OrderPolicy): Test | undefined {
  const isSame: Test = (value) => !isMissing(value) && String(value) === String(written);
  if (code === CompareType.Equal) return isSame;
  return code === CompareType.NoEqual && unreadableDiffers ? not(isSame) : undefined;
}

/** The test of a condition on numbers by what somebody has written. Long ids have digits that no number holds. */
export function numberTest(code: number, written: unknown, policy: OrderPolicy): Test {
  const nothing = nothingTest(code, written, policy);
  if (nothing) return nothing;
  const expected = policy.number(written);
  if (typeof written !== 'string' || !isLongWhole(written.trim())) return orderTest(code, expected, policy);
  const isSame: Test = (value) =>
    typeof value === 'number' ? value === expected : String(value).trim() === written.trim();
  if (code === CompareType.Equal) return isSame;
  return code === CompareType.NoEqual ? not(isSame) : orderTest(code, expected, policy);
}

/** Joins two results; `Not` takes the opposite of the left one alone. */
export function joinResults(left: boolean, logic: number, right: boolean): boolean {
  if (logic === LogicType.Not) return !left;
  return logic === LogicType.Or ? left || right : left && right;
}

interface Joined {
  logic?: number | null;
}

export interface ConditionGroup<Condition> extends Joined {
  params: readonly Condition[];
}

/** How conditions are answered: for one value with a boolean, for a column with one per row. */
export interface FoldRules<Condition, Result> {
  test(condition: Condition): Result;
  join(left: Result, logic: number, right: Result): Result;
  /** The result of a group without conditions, joined by the given logic. */
  empty(logic: number): Result;
}

const logicOf = ({ logic }: Joined) => logic ?? LogicType.And;

/**
 * Two levels, as the designers write them. Everything joins from left to right without precedence: a condition by the
 * logic of the one before it, a group by its own. Without groups there is no result.
 */
export function foldGroups<Condition extends Joined, Result>(
  groups: readonly ConditionGroup<Condition>[],
  { test, join, empty }: FoldRules<Condition, Result>,
): Result | undefined {
  const results = groups.map((group) => {
    const [first, ...rest] = group.params;
    if (!first) return empty(logicOf(group));
    return rest.reduce(
      (result, condition, position) => join(result, logicOf(group.params[position]!), test(condition)),
      test(first),
    );
  });
  return results.length === 0
    ? undefined
    : results.reduce((result, next, position) => join(result, logicOf(groups[position]!), next));
}

export interface ConditionTree<Condition> extends Joined {
  params: readonly (Condition | ConditionTree<Condition>)[];
}

export interface TreeRules<Condition, Result> extends FoldRules<Condition, Result> {
  /** Answers a whole group where that is quicker than one condition after the other. */
  group?(tree: ConditionTree<Condition>): Result | undefined;
}

/** Any depth: all members of a group join by the group's logic. */
export function foldTree<Condition extends object, Result>(
  tree: ConditionTree<Condition>,
  rules: TreeRules<Condition, Result>,
): Result {
  const whole = rules.group?.(tree);
  if (whole !== undefined) return whole;
  const logic = logicOf(tree);
  const results = tree.params.map((member) =>
    'params' in member ? foldTree(member as ConditionTree<Condition>, rules) : rules.test(member as Condition),
  );
  return results.length === 0 ? rules.empty(logic) : results.reduce((result, next) => rules.join(result, logic, next));
}
