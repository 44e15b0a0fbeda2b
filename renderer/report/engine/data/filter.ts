import type { Condition, ConditionGroup } from '../../../contracts/condition';
import type { GroupFilter, SimpleCondition } from '../../../contracts/reportTemplate';
import type { FilterRecord } from '../../../contracts/sheet';
import { foldGroups, LogicType, type OrderPolicy, orderTest, type Test, textTest } from '../../../kernel/conditions';
import { type DatePrecision, readDate, startOf } from '../../../kernel/dates';
import { isAbsent, isRecord } from '../../../kernel/records';
import { dateUtils } from '../../../kernel/relativeDates';
import { isEmpty } from './aggregate';
import type { ReadonlyDataFrame } from './store';

const FILTER_DATA_TYPE = { DATE: 1, NUMBER: 2, TEXT: 3 } as const;

const TYPE_NAMES: Record<string, number> = {
  text: FILTER_DATA_TYPE.TEXT,
  string: FILTER_DATA_TYPE.TEXT,
  date: FILTER_DATA_TYPE.DATE,
  datetime: FILTER_DATA_TYPE.DATE,
  time: FILTER_DATA_TYPE.DATE,
  timestamp: FILTER_DATA_TYPE.DATE,
};

type Holds<Thing> = (thing: Thing) => boolean;

/** The rows that a group's own filter and the reader's let pass. */
export function filterRows(
  frame: ReadonlyDataFrame,
  ...filters: readonly (GroupFilter | null | undefined)[]
): ReadonlyDataFrame {
  const tests = filters.flatMap((filter) => {
    const test =
      filter &&
      compileFilter(filter, (name) => {
        const column = frame.find(name);
        return (row: number) => column?.at(row);
      });
    return test ?? [];
  });
  if (tests.length === 0) return frame;
  const kept = new Int32Array(frame.rowCount);
  let count = 0;
  for (let row = 0; row < frame.rowCount; row++) if (tests.every((test) => test(row))) kept[count++] = row;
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
      join: (left, logic, right) =>
        Number(logic) === LogicType.Or
          ? (thing) => left(thing) || right(thing)
          : (thing) => left(thing) && right(thing),
      empty: () => () => true,
    });
  }
  const params = isRecord(filter) && Array.isArray(filter.params) ? filter.params : filter;
  const conditions = (Array.isArray(params) ? params : [params]) as readonly (SimpleCondition | null)[];
  const tests = conditions.flatMap((condition) =>
    condition?.field ? [compile(condition.field, simpleTest(condition))] : [],
  );
  return tests.length === 0 ? undefined : (thing) => tests.every((test) => test(thing));
}

/** The groups of a filter in the form that the designers and the grid write; nothing for the simple form. */
function toLegacyFilterGroups(filter: GroupFilter): ConditionGroup[] | undefined {
  const params: unknown = Array.isArray(filter) ? filter : (filter as Partial<FilterRecord>).params;
  if (!Array.isArray(params) || params.length === 0) return undefined;
  const [first] = params as unknown[];
  if (isRecord(first) && Array.isArray(first.params)) {
    const { logic } = filter as Partial<FilterRecord>;
    return (params as ConditionGroup[]).map((group) => ({ ...group, logic: group.logic ?? logic }));
  }
  // Conditions without a group around them count as one.
  return isRecord(first) && first.column !== undefined ? [{ params: params as Condition[] }] : undefined;
}

const texts = { text: (value: unknown) => (value === null || value === undefined ? '' : String(value)), isEmpty };

const asNumber = (value: unknown) => (value === undefined ? Number.NaN : Number(value));

const numbers: OrderPolicy = { number: asNumber, isEmpty, unreadableDiffers: false };

/** The test that a stored condition puts to values. */
function conditionTest(condition: Condition): Test {
  const { value, ignoreCase } = condition;
  const code = Number(condition.type);
  switch (normalizeFilterDataType(condition.data_type)) {
    case FILTER_DATA_TYPE.TEXT:
      return textTest(code, texts.text(value), texts, Number(ignoreCase) === 1);
    case FILTER_DATA_TYPE.DATE:
      return dateTest(code, condition.date_value_type === 2 ? condition.date_dynamic_value || value : value);
    default:
      return orderTest(code, asNumber(value), numbers);
  }
}

function normalizeFilterDataType(dataType: unknown): number {
  if (typeof dataType === 'number') return dataType;
  if (isEmpty(dataType)) return FILTER_DATA_TYPE.TEXT;
  const name = String(dataType).toLowerCase();
  const code = Number(name);
  return TYPE_NAMES[name] ?? (code >= 1 && code <= 3 ? code : FILTER_DATA_TYPE.NUMBER);
}

/** Dates compare as exactly as the expected one is written: a day equals every moment in it. */
function dateTest(code: number, expected: unknown): Test {
  const isRelative = typeof expected === 'string' && expected.startsWith('$(');
  const day = isRelative ? dateUtils(expected) : undefined;
  const precision = day ? 'day' : (readDate(expected)?.precision ?? 'time');
  const known = new Map<unknown, number>();
  const number = (value: unknown) => {
    let time = known.get(value);
    if (time === undefined) {
      time = toDateTimestamp(value, precision);
      known.set(value, time);
    }
    return time;
  };
  return orderTest(code, number(isRelative ? day : expected), { ...numbers, number });
}

function toDateTimestamp(value: unknown, precision: DatePrecision): number {
  const read = isEmpty(value)
    ? undefined
    : readDate(typeof value === 'string' && isCount(value) ? Number(value) : value);
  return read ? startOf(read.date, precision).getTime() : Number.NaN;
}

/** Milliseconds that came as a text; four digits are a year. */
const isCount = (text: string) => /^\d{10,}$/.test(text);

function simpleTest({ operator, value: target }: SimpleCondition): Test {
  switch (operator) {
    case 'eq':
    case '=':
    case '==':
      return (value) => isLooselyEqual(value, target);
    case 'neq':
    case '!=':
    case '<>':
      return (value) => !isLooselyEqual(value, target);
    case 'gt':
    case '>':
      return (value) => compare(value, target, (left, right) => left > right);
    case 'gte':
    case '>=':
      return (value) => compare(value, target, (left, right) => left >= right);
    case 'lt':
    case '<':
      return (value) => compare(value, target, (left, right) => left < right);
    case 'lte':
    case '<=':
      return (value) => compare(value, target, (left, right) => left <= right);
    case 'contains':
      return (value) => String(value || '').includes(String(target || ''));
    case 'in':
      return Array.isArray(target) ? (value) => target.includes(value) : () => true;
    default:
      return () => true;
  }
}

/** 1 equals "1", 0 the empty text, and nothing only nothing. */
function isLooselyEqual(left: unknown, right: unknown): boolean {
  if (isAbsent(left) || isAbsent(right)) return isAbsent(left) && isAbsent(right);
  return typeof left === 'string' && typeof right === 'string' ? left === right : Number(left) === Number(right);
}

function compare(left: unknown, right: unknown, holds: <Side extends string | number>(l: Side, r: Side) => boolean) {
  return typeof left === 'string' && typeof right === 'string'
    ? holds(left, right)
    : holds(asNumber(left), asNumber(right));
}
