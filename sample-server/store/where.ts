import type { Condition } from '../../renderer/contracts/condition';
import { FieldType } from '../../renderer/contracts/widget';
import {
  CompareType,
  type ConditionGroup,
  type ConditionTree,
  foldGroups,
  foldTree,
  LogicType,
  type OrderCode,
  StrFilterType,
  type TextCode,
} from '../../renderer/kernel/conditions';
import { clockBounds, type ExpectedDate, readExpectedDate } from '../../renderer/kernel/dates';
import { askedAmount, isLongWhole } from '../../renderer/kernel/numbers';
import { isMissing, isRecord } from '../../renderer/kernel/records';
import { dateUtils } from '../../renderer/kernel/relativeDates';
import type { Select } from './Database';
import type { Cell } from './tables';

/** In back quotes: what stands in double ones would be a text where there is no such column. */
export const quoted = (name: string) => `\`${name.replaceAll('`', '``')}\``;

const part = (sql: string, ...values: Cell[]): Select => ({ sql, values });
const all = part('1=1');
const none = part('1=0');
const not = ({ sql, values }: Select) => part(`not (${sql})`, ...values);

function join(left: Select, logic: number, right: Select): Select {
  if (logic === LogicType.Not) return not(left);
  return part(`(${left.sql} ${logic === LogicType.Or ? 'or' : 'and'} ${right.sql})`, ...left.values, ...right.values);
}

/**
 * Conditions as a WHERE text, with the meaning that the pages give them: a list is two levels of groups, a record a tree
 * of any depth. "1=1" without conditions.
 */
export function whereText(tree: unknown, now: Date): Select {
  const rules = {
    test: (condition: Condition) => conditionText(condition, now),
    join,
    empty: (logic: number) => (logic === LogicType.Or ? none : all),
  };
  if (Array.isArray(tree)) return foldGroups(tree as ConditionGroup<Condition>[], rules) ?? all;
  if (!isRecord(tree) || !Array.isArray(tree.params) || tree.params.length === 0) return all;
  return foldTree(tree as unknown as ConditionTree<Condition>, rules);
}

const EXCLUDING: readonly number[] = [
  ...[StrFilterType.NoMatch, StrFilterType.NoContain, StrFilterType.NoStartWith, StrFilterType.NoEndWith],
];

/** The number that a text stands for as a whole: the database would take 12 out of "12万", and 1 out of "1,399.48". */
export const wholeNumber = (key: string): string =>
  `case typeof(${key}) when 'text' then amount(${key}, 1) else ${key} end`;

/** A value of a column that holds numbers: amounts that came as texts are such, and what is none stays as it is. */
export const numberOrText = (key: string): string =>
  `case typeof(${key}) when 'text' then coalesce(amount(${key}, 0), ${key}) else ${key} end`;

/** Of several values one must fit, or none may. */
function conditionText(condition: Condition, now: Date): Select {
  if (!Array.isArray(condition.value)) return valueText(condition, now);
  const isExcluding = Number(condition.data_type) === FieldType.text && EXCLUDING.includes(Number(condition.type));
  const logic = isExcluding ? LogicType.And : LogicType.Or;
  const tests = condition.value.map((value) => valueText({ ...condition, value }, now));
  return tests.length > 0
    ? tests.reduce((left, right) => join(left, logic, right))
    : valueText({ ...condition, value: '' }, now);
}

function valueText(condition: Condition, now: Date): Select {
  const column = quoted(condition.column ?? '');
  const code = Number(condition.type);
  const { value } = condition;
  const type = Number(condition.data_type ?? 1);
  if (type === 3) return textCondition(column, code, String(value ?? ''));
  const isRelativeDate = (condition.date_value_type || condition.date_type) === 2;
  if (!isRelativeDate && isMissing(type === 1 ? (condition.date_value ?? value) : value)) {
    // Equal to nothing is what is empty.
    if (code === CompareType.Equal) return orderCondition(column, CompareType.Null, null);
    if (code === CompareType.NoEqual) return orderCondition(column, CompareType.NoNull, null);
  }
  if (type === 2) {
    // Ids may have more digits than a number holds.
    if (code === CompareType.Equal && isLongWhole(String(value)))
      return textCondition(column, StrFilterType.Match, String(value));
    if (code === CompareType.NoEqual && isLongWhole(String(value)))
      return textCondition(column, StrFilterType.NoMatch, String(value));
    return orderCondition(wholeNumber(column), code, askedAmount(value) ?? Number.NaN);
  }

  // Trees of analyses carry the code of a relative date as their value.
  const isCode = /^\$\(\d+\)$/.test(String(value));
  const isRelative = isCode || isRelativeDate;
  const day = isRelative ? dateUtils(isCode ? value : condition.date_dynamic_value, now) : undefined;
  if (day) return dateCondition(column, code, { date: day, precision: 'day' });
  const written = condition.date_value ?? value;
  const expected = isRelative ? undefined : readExpectedDate(written);
  // A period in words, such as "2026年上半年", equals the same words.
  if (!expected && !isRelative && code === CompareType.Equal)
    return textCondition(column, StrFilterType.Match, String(written));
  return dateCondition(column, code, expected);
}

function textCondition(column: string, code: number, expected: string): Select {
  const found = `coalesce(${column}, '')`;
  const inOrder = (sign: string) => part(`${found} <> '' and cast(${found} as text) ${sign} ?`, expected);
  const known = code as TextCode;
  switch (known) {
    case StrFilterType.Match:
      return part(`cast(${found} as text) = ?`, expected);
    case StrFilterType.Contain:
      return part(`instr(${found}, ?) > 0`, expected);
    case StrFilterType.StartWith:
      return part(`substr(${found}, 1, ${[...expected].length}) = ?`, expected);
    case StrFilterType.EndWith:
      return expected ? part(`substr(${found}, ${-[...expected].length}) = ?`, expected) : all;
    case StrFilterType.Null:
      return part(`${found} = ''`);
    case StrFilterType.NoMatch:
      return not(textCondition(column, StrFilterType.Match, expected));
    case StrFilterType.NoContain:
      return not(textCondition(column, StrFilterType.Contain, expected));
    case StrFilterType.NoStartWith:
      return not(textCondition(column, StrFilterType.StartWith, expected));
    case StrFilterType.NoEndWith:
      return not(textCondition(column, StrFilterType.EndWith, expected));
    case StrFilterType.NoNull:
      return not(textCondition(column, StrFilterType.Null, expected));
    case StrFilterType.GreaterThan:
      return inOrder('>');
    case StrFilterType.GreaterEqual:
      return inOrder('>=');
    case StrFilterType.LessThan:
      return inOrder('<');
    case StrFilterType.LessEqual:
      return inOrder('<=');
    default:
      known satisfies never;
      return none;
  }
}

/** Conditions on a value and the bounds [first, next) of what counts as equal to the expected one. */
function orderCondition(found: string, code: number, first: Cell, next?: Cell): Select {
  const known = code as OrderCode;
  if (known === CompareType.Null) return part(`coalesce(${found}, '') = ''`);
  if (known === CompareType.NoNull) return part(`coalesce(${found}, '') <> ''`);
  if (first === null || Number.isNaN(first)) return code === CompareType.NoEqual ? all : none;
  const before = (bound: Cell) => part(`coalesce(${found} < ?, 0)`, bound);
  const from = (bound: Cell) => part(`coalesce(${found} >= ?, 0)`, bound);
  const equal =
    next === undefined
      ? part(`coalesce(${found} = ?, 0)`, first)
      : part(`coalesce(${found} >= ? and ${found} < ?, 0)`, first, next);
  switch (known) {
    case CompareType.Equal:
      return equal;
    case CompareType.NoEqual:
      return not(equal);
    case CompareType.GreaterThan:
      return next === undefined ? part(`coalesce(${found} > ?, 0)`, first) : from(next);
    case CompareType.GreaterEqual:
      return from(first);
    case CompareType.LessThan:
      return before(first);
    case CompareType.LessEqual:
      return next === undefined ? part(`coalesce(${found} <= ?, 0)`, first) : before(next);
    default:
      known satisfies never;
      return none;
  }
}

/**
 * A value as "2026-03-31 14:05:00". Columns hold texts of any length ("2026-03"), milliseconds, and days as people write them:
 * 20260331 is one too, and no moment of 1970. What begins with no year is no time.
 */
export const writtenTime = (value: string): string =>
  `(select case typeof(v) when 'text' then case when v glob '[0-9][0-9][0-9][0-9]*'
      then substr(v || substr('0000-01-01 00:00:00', length(v) + 1), 1, 19) end
    else datetime(v / 1000, 'unixepoch') end
    from (select case when v between 10000000 and 99999999 or typeof(v) = 'text' and v not glob '[0-9][0-9][0-9][0-9]-[0-9][0-9]*'
      then plain_day(v) else v end as v from (select ${value} as v)))`;

/** Dates compare as exactly as the expected one was written: a day equals every moment in it. */
function dateCondition(column: string, code: number, expected: ExpectedDate | undefined): Select {
  if (code === CompareType.Null || code === CompareType.NoNull) return orderCondition(column, code, null);
  const found = writtenTime(column);
  if (!expected) return orderCondition(found, code, null);
  return orderCondition(found, code, ...clockBounds(expected));
}
