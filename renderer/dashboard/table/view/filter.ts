import { periodOf } from '../../../charts/core/data/periods';
import type { Condition, ConditionGroup } from '../../../contracts/condition';
import { FieldType } from '../../../contracts/widget';
import { comparedNumber, foldGroups, joinResults, type Test, valueKind } from '../../../kernel/conditions';
import { isMissing } from '../../../kernel/records';
import { needsOperand } from '../../../widgets/conditions/operators';
import type { TableColumn, TableField, TableModel } from '../model/contracts';
import { isCodeOf, valueTest } from '../rules/compare';

/** Older records write `dataType`. */
type StoredCondition = Condition & { dataType?: unknown };

const typeOf = ({ data_type, dataType }: StoredCondition): FieldType =>
  valueKind(data_type ?? dataType) ?? FieldType.text;

/** Here an empty cell counts as 0, and what is no number as empty. */
const numbers = {
  number: comparedNumber,
  isEmpty: (value: unknown) => isMissing(value) || !Number.isFinite(comparedNumber(value)),
};

/** The test of one condition of a header filter. */
export function conditionTest(condition: StoredCondition): Test {
  const type = typeOf(condition);
  const code = Number(condition.type) || 1;
  if (isCodeOf(type, code)) return valueTest(type, code, condition, type === FieldType.number ? numbers : {});
  if (type === FieldType.text) return () => true;
  // What a later version may ask for hides nothing but what can't be compared.
  const isDate = valueTest(FieldType.date, 8, condition);
  const isComparable = (value: unknown) =>
    type === FieldType.date ? isDate(value) : Number.isFinite(comparedNumber(value));
  return (value) => isComparable(value) && isComparable(condition.value);
}

/** Everything joins from left to right; without any conditions every value passes. */
export function filterTest(groups: readonly ConditionGroup[]): Test {
  const conditions = groups.flatMap(({ params }) => params);
  // Most filters have a single one, and ask it of very many rows.
  if (groups.length === 1 && conditions.length === 1) return conditionTest(conditions[0]!);
  const tests = new Map(conditions.map((one) => [one, conditionTest(one)]));
  return (value) =>
    foldGroups(groups, { test: (one) => tests.get(one)!(value), join: joinResults, empty: () => true }) ?? true;
}

/** Without those that still wait for something to compare with. */
export function completeConditions(groups: readonly ConditionGroup[]): ConditionGroup[] {
  const isComplete = (condition: StoredCondition) =>
    !needsOperand(typeOf(condition), Number(condition.type) || 1) ||
    !isMissing(condition.date_value ?? condition.value);
  return groups
    .map((group) => ({ ...group, params: (group.params ?? []).filter(isComplete) }))
    .filter(({ params }) => params.length > 0);
}

/** A quarter has the value of all its months. */
const MONTHS_OR_YEAR = /^\d{4}(-\d\d)?(,|$)/;

/** The dialog asks for a day. Where the rows are grouped by months, quarters or years it means the one in which it lies. */
function asGrouped(groups: ConditionGroup[], dimension: TableField): ConditionGroup[] {
  const period = periodOf(dimension);
  if (!period) return groups;
  const widened = (condition: Condition): Condition => {
    const value = String(period(condition.value));
    return MONTHS_OR_YEAR.test(value) ? { ...condition, value } : condition;
  };
  return groups.map((group) => ({ ...group, params: group.params.map(widened) }));
}

/** What the filter in the header of a column asks for. */
export function askedOf({ meta }: TableModel, { index, field }: TableColumn, groups: readonly ConditionGroup[] = []) {
  const asked = completeConditions(groups);
  return meta.dimensionColumnIndexes?.includes(index) ? asGrouped(asked, field!) : asked;
}

/** By the codes of texts that this filter knows. */
const QUICK_TESTS: Readonly<Record<number, (value: string, expected: string) => boolean>> = {
  1: (value, expected) => value === expected,
  2: (value, expected) => value.includes(expected),
  3: (value) => value === '',
  4: (value, expected) => value.startsWith(expected),
  5: (value, expected) => value.endsWith(expected),
  6: (value, expected) => value !== expected,
};

/** The one-line filter that a field may have from its author; nothing while it is off or has no value. */
export function quickTest({ filter }: Pick<TableField, 'filter'>): Test | undefined {
  if (!filter || filter.open === false || isMissing(filter.value)) return undefined;
  const expected = String(filter.value);
  const test = QUICK_TESTS[Number(filter.type ?? filter.compareType ?? 2)] ?? QUICK_TESTS[2]!;
  return (value) => test(value === null || value === undefined ? '' : String(value), expected);
}
