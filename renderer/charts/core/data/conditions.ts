import { FieldType } from '../../../contracts/widget';
import { cellAggType } from '../../../kernel/aggregation';
import {
  CompareType,
  type ConditionTree,
  foldGroups,
  foldTree,
  joinResults,
  LogicType,
  nothingTest,
  numberTest,
  type OrderPolicy,
  orderTest,
  StrFilterType,
  type Test,
  type TextPolicy,
  textTest,
  valueKind,
  wordsTest,
} from '../../../kernel/conditions';
import { clockStart, type ExpectedDate, readColumnDate, readDate, readExpectedDate } from '../../../kernel/dates';
import type { DataFrame } from '../../../kernel/frame/DataFrame';
import { Series } from '../../../kernel/frame/Series';
import { askedAmount, isLongWhole } from '../../../kernel/numbers';
import { isMissing } from '../../../kernel/records';
import { dateUtils } from '../../../kernel/relativeDates';
import type { BoundField, FilterCondition, FilterConditionGroup } from '../../contracts';
import { columnRename, type FieldListKey, sourceColumn } from './columns';

/** One truth value per row of a frame. */
type Mask = Series<boolean>;

/** Whoever can tell which column a name with its aggregation means. */
export interface ColumnLookup {
  getUuidByName(name: string, types?: readonly FieldListKey[]): string | undefined;
}

/** Number types also hold texts: a missing number is no zero. */
const readNumber = (value: unknown): number => askedAmount(value) ?? Number.NaN;

const texts: TextPolicy = {
  text: (value) => (isMissing(value) ? '' : String(value)),
  isEmpty: (value) => !value,
  equals: (value, expected) =>
    typeof value === 'number' ? value === readNumber(expected) : texts.text(value) === expected,
};

const numbers: OrderPolicy = {
  number: readNumber,
  isEmpty: (value) => isMissing(value) || Number.isNaN(value),
  unreadableDiffers: true,
};

/** Dates compare as exactly as the expected one was written: a day equals every moment in it. */
function dates({ precision }: Pick<ExpectedDate, 'precision'>): OrderPolicy {
  const known = new Map<unknown, number>();
  const number = (value: unknown) => {
    let time = known.get(value);
    if (time === undefined) {
      const read = readColumnDate(value);
      time = read ? clockStart({ date: read.date, precision }) : Number.NaN;
      known.set(value, time);
    }
    return time;
  };
  return { ...numbers, number };
}

const isDay = (value: unknown) =>
  typeof value === 'string' && ['day', 'time'].includes(readDate(value)?.precision ?? '');

/** Ids with more digits than a number can hold come as texts, and only as such are two of them different. */
const isLongNumber = (value: unknown): boolean => typeof value === 'string' && isLongWhole(value);

const ignoresCase = ({ ignoreCase }: FilterCondition) => Number(ignoreCase) === 1;

/** The test that a condition puts to each value of its column. */
export function conditionTest(condition: FilterCondition): Test {
  const { value } = condition;
  const type = valueKind(condition.data_type) ?? 1;
  const code = Number(condition.type);
  if (type === FieldType.text) {
    // A day in a column of texts may be written in another way. Only whether it is the same can be asked by date.
    if (isDay(value) && code === StrFilterType.Match) return dayTest(CompareType.Equal, readDate(value));
    if (isDay(value) && code === StrFilterType.NoMatch) return dayTest(CompareType.NoEqual, readDate(value));
    return textTest(code, texts.text(value), texts, ignoresCase(condition));
  }
  if (type === FieldType.number)
    return condition.marks ? orderTest(code, value as number, numbers) : numberTest(code, value, numbers);
  return dateTest(code, condition);
}

/** `more` changes how dates are read and compared. */
export function dateTest(code: number, condition: FilterCondition, more: Partial<OrderPolicy> = {}): Test {
  const { date_value, value } = condition;
  const expected = expectedDate(condition);
  if (isRelative(condition)) return dayTest(code, expected, more);
  const written = date_value ?? value;
  const policy = { ...numbers, ...more };
  const words = expected ? undefined : wordsTest(code, written, policy);
  return nothingTest(code, written, policy) ?? words ?? dayTest(code, expected, more);
}

const isRelative = ({ date_value_type, date_type }: FilterCondition) => (date_value_type || date_type) === 2;

/** The date with which a condition compares. It may be named by its distance from today. */
function expectedDate(condition: FilterCondition): ExpectedDate | undefined {
  const { date_dynamic_value, date_value, value } = condition;
  if (!isRelative(condition)) return readExpectedDate(date_value ?? value);
  const date = dateUtils(date_dynamic_value);
  return date && { date, precision: 'day' };
}

function dayTest(code: number, expected: ExpectedDate | undefined, more: Partial<OrderPolicy> = {}): Test {
  const policy = { ...dates(expected ?? { precision: 'time' }), ...more };
  return orderTest(code, expected ? clockStart(expected) : Number.NaN, policy);
}

/** A condition on a column that the frame lacks holds for no row. */
export function resolve_condition(
  df: DataFrame,
  condition: FilterCondition,
  uuidColumnTypes?: readonly FieldListKey[],
  dataHandler?: ColumnLookup,
): Mask {
  const name = condition.column ?? '';
  const column = df.column(name) ?? df.column(dataHandler?.getUuidByName(name, uuidColumnTypes) ?? '');
  return new Series(column ? column.$data.map(conditionTest(condition)) : new Array<boolean>(df.size).fill(false));
}

/** @public */
export const logicby = (left: readonly unknown[], logic: number, right: readonly unknown[]): Mask =>
  new Series(left.map((value, row) => joinResults(Boolean(value), logic, Boolean(right[row]))));

interface FilterRequest {
  df: DataFrame;
  uuidColumnTypes?: readonly FieldListKey[];
  dataHandler?: ColumnLookup;
}

const foldRules = ({ df, uuidColumnTypes, dataHandler }: FilterRequest, emptyOf: (logic: number) => boolean) => ({
  test: (condition: FilterCondition) => resolve_condition(df, condition, uuidColumnTypes, dataHandler),
  join: (left: Mask, logic: number, right: Mask) => logicby(left.$data, logic, right.$data),
  empty: (logic: number) => new Series(new Array<boolean>(df.size).fill(emptyOf(logic))),
});

/** From here on it pays to look a value up among the expected ones. */
const MANY = 20;

/** The same as trying each condition, for many that ask whether a text or a number is the expected one. */
function oneOf(conditions: readonly FilterCondition[]): Test | undefined {
  if (conditions.length < MANY) return undefined;
  const areAll = (type: number, isOther: (value: unknown) => boolean) =>
    conditions.every((one) => Number(one.data_type) === type && Number(one.type) === 1 && !isOther(one.value));
  const numbersIn = () => new Set(conditions.map(({ value }) => readNumber(value)).filter((one) => !Number.isNaN(one)));
  if (areAll(2, (value) => isMissing(value) || isLongNumber(value))) {
    const expected = numbersIn();
    return (value) => expected.has(readNumber(value));
  }
  const folds = ignoresCase(conditions[0]!);
  if (!areAll(3, isDay) || conditions.some((one) => ignoresCase(one) !== folds)) return undefined;
  const fold = (value: unknown) => (folds ? texts.text(value).toLowerCase() : texts.text(value));
  const [expected, expectedNumbers] = [new Set(conditions.map(({ value }) => fold(value))), numbersIn()];
  return (value) => (typeof value === 'number' ? expectedNumbers.has(value) : expected.has(fold(value)));
}

/** Alternatives on one column are tried once for each of its values: users choose from long lists. */
function alternatives(df: DataFrame, { logic, params }: ConditionTree<FilterCondition>): Mask | undefined {
  const conditions = params as readonly FilterCondition[];
  const name = conditions[0]?.column;
  const haveOneColumn = name !== undefined && conditions.every(({ column }) => column === name);
  const column = logic === LogicType.Or && haveOneColumn ? df.column(name) : undefined;
  if (!column) return undefined;
  const tests = [oneOf(conditions) ?? conditions.map(conditionTest)].flat();
  const known = new Map<unknown, boolean>();
  return new Series(
    column.$data.map((value) => {
      let holds = known.get(value);
      if (holds === undefined) {
        holds = tests.some((test) => test(value));
        known.set(value, holds);
      }
      return holds;
    }),
  );
}

/** The rows for which a tree of any depth holds. */
export const resolve_conditions = (request: FilterRequest, condition: ConditionTree<FilterCondition>): Mask =>
  foldTree(condition, {
    ...foldRules(request, (logic) => logic === LogicType.And),
    group: (tree) => alternatives(request.df, tree),
  });

/** The rows for which two levels of conditions hold, as the designers write them. */
export function control_resolve_conditions({
  condition,
  ...request
}: FilterRequest & { condition: { params: readonly FilterConditionGroup[] } }): Mask {
  const rules = foldRules(request, () => false);
  return foldGroups(condition.params, rules) ?? rules.empty(LogicType.And);
}

/** Of texts and dates, these are texts and dates again. A count or a mean of them is a number. */
const KEEPING_TYPE = ['min', 'max', 'head', 'tail'];

/** As what the values of a field are read; nothing where its record doesn't say. */
export function typeOfValues({ aggregate, data_type, type }: Partial<BoundField>): FieldType | undefined {
  const aggregation = cellAggType.resolveAggName(aggregate);
  if (aggregation && !KEEPING_TYPE.includes(aggregation)) return FieldType.number;
  const isKnown = (code: number): code is FieldType => Object.values<number>(FieldType).includes(code);
  return [data_type, type].map(Number).find(isKnown);
}

/**
 * The conditions of a filter field or a warning rule, each on the column of its field unless it has one of its own. They
 * read values as that field does where they don't say how.
 */
export function toCondition(
  field: Pick<BoundField, 'name'> & Partial<BoundField>,
  columnOf: (condition: FilterCondition) => string = () => columnRename(field.name, field.aggregate),
  typeOf: (column: string) => FieldType | undefined = () => typeOfValues(field),
) {
  const complete = (condition: FilterCondition): FilterCondition => {
    const column = columnOf(condition);
    const data_type = valueKind(condition.data_type) ?? typeOf(column);
    return { ...condition, column, ...(data_type !== undefined && { data_type }) };
  };
  const groups = field._filter ?? field.conditions ?? [];
  return {
    logic: LogicType.And,
    params: groups
      .filter(Boolean)
      .map((group) => ({ ...group, params: (group.params ?? []).filter(Boolean).map(complete) })),
  };
}

/** Whether a filter field looks at the single rows of the dataset rather than at aggregated ones. */
export function filtersValues({ aggregate }: BoundField): boolean {
  const aggregation = cellAggType.resolveAggName(aggregate);
  return !aggregation || aggregation === 'head' || aggregation === 'tail';
}

/** The rows that pass all filter fields of one pass: 0 before the aggregation, 1 after it. */
export function filter_results({
  filters,
  type,
  ...request
}: FilterRequest & { filters: readonly BoundField[]; type: 0 | 1 }): DataFrame {
  // The rows of a dataset have its own names, groups those of the fields with their aggregation.
  const inDataset = (field: BoundField) => ({ name: sourceColumn(field, request.df.$columns) ?? field.name });
  const masks = filters
    .filter((field) => field.styleEffect || filtersValues(field) === (type === 0))
    .map((field) => toCondition(type === 0 ? { ...field, ...inDataset(field), aggregate: undefined } : field))
    .filter((condition) => condition.params.length > 0)
    .map((condition) => control_resolve_conditions({ ...request, condition }));
  if (masks.length === 0) return request.df;
  return request.df.query(masks.reduce((all, mask) => logicby(all.$data, LogicType.And, mask.$data)));
}
