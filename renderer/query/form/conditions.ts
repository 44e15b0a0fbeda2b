import type { Condition, ConditionGroup } from '../../contracts/condition';
import type { QueryParamValue } from '../../contracts/query';
import { FieldType } from '../../contracts/widget';
import { CompareType, LogicType, StrFilterType } from '../../kernel/conditions';
import { plainDate } from '../../kernel/dates';
import { amountOf, typedNumber } from '../../kernel/numbers';
import { isRecord } from '../../kernel/records';
import { kindOf, STYLE_TYPE } from '../records';
import { isEmptyValue } from './values';

/** Ends of a range that are no part of it, by its `rangeType`. */
const WITHOUT_LOWER = [2, 3];
const WITHOUT_UPPER = [2, 4];

/** What somebody has typed, in the form in which columns of its type are compared with it. */
function expectedOf(typed: unknown, type: FieldType): unknown {
  if (typeof typed !== 'string') return typed;
  if (type === FieldType.date) return plainDate(typed) ?? typed;
  // Ids may have more digits than a number holds.
  return type === FieldType.number ? (typedNumber(typed) ?? amountOf(typed) ?? typed) : typed;
}

/** What a column filter of a query panel asks of its column. Without conditions it filters nothing. */
export function conditionsOf(given: QueryParamValue): ConditionGroup {
  const { name: column, value, rangeType } = given;
  const data_type = (Number(given.valueType) || FieldType.text) as FieldType;
  const codes = data_type === FieldType.text ? StrFilterType : CompareType;
  const ignoreCase = data_type === FieldType.text && Number(given.ignoreCase) === 1 && { ignoreCase: 1 };
  const condition = (type: number, expected: unknown, logic: number): Condition => ({
    column,
    type,
    value: expectedOf(expected, data_type),
    data_type,
    logic,
    ...ignoreCase,
  });
  const range = rangeOf(given);
  if (range) {
    const isOpen = (ends: number[]) => ends.includes(Number(rangeType));
    const [from, to] = range;
    const ends = [
      isOpen(WITHOUT_LOWER)
        ? condition(codes.GreaterThan, lastMoment(from), LogicType.And)
        : condition(codes.GreaterEqual, from, LogicType.And),
      isOpen(WITHOUT_UPPER)
        ? condition(codes.LessThan, to, LogicType.And)
        : condition(codes.LessEqual, lastMoment(to), LogicType.And),
    ];
    return { params: ends.filter((end) => !isEmptyValue(end.value)) };
  }
  if (isEmptyValue(value)) return { params: [] };
  if (Array.isArray(value)) return { params: value.map((entry) => condition(1, entry, LogicType.Or)) };
  const code = kindOf(given) === STYLE_TYPE.INPUT && Number(given.conditionType);
  return { params: [condition(code || 1, value, LogicType.And)] };
}

const MINUTE = / \d\d:\d\d$/;

/** Days, months and years compare as a whole, but a minute has seconds. */
export const lastMoment = <End>(end: End) => (typeof end === 'string' ? end.replace(MINUTE, '$&:59') : end);

/** Both ends of a range, of which one may be missing. */
function rangeOf({ value, ...given }: QueryParamValue): readonly unknown[] | undefined {
  if (isRecord(value)) return [value.start, value.end];
  const kind = kindOf(given);
  if (kind === STYLE_TYPE.DATE_PICKER && typeof value === 'string' && MINUTE.test(value)) return [value, value];
  return kind === STYLE_TYPE.DATE_RANGE && Array.isArray(value) ? value : undefined;
}
