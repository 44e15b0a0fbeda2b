import type { Condition, ConditionGroup } from '../../../contracts/condition';
import { FieldType } from '../../../contracts/widget';
import { joinResults, LogicType, type Test, valueKind } from '../../../kernel/conditions';
import { isGiven, isRecord, type PlainRecord, recordOf, recordsIn } from '../../../kernel/records';
import { fieldOf, identifiersOf } from '../model/columns';
import type { TableColumn, TableSource } from '../model/contracts';
import { isCodeOf, valueTest } from './compare';

/** Tells of a row, by its position in the model, whether it meets a condition. */
export type RowTest = (row: number) => boolean;

export interface RuleContext {
  columns: readonly TableColumn[];
  source: Pick<TableSource, 'value'>;
}

/** A condition as designers of any age store it, or a group of them in `params`. */
type StoredCondition = Condition & PlainRecord;

const never: RowTest = () => false;

/** The type that a condition or its field names; nothing where the values have to tell. */
function namedType(condition: StoredCondition, column: TableColumn): FieldType | undefined {
  const types = [column.field, column.measure].flatMap((field) => [field?.data_type, field?.dataType, field?.type]);
  return valueKind([condition.data_type, condition.dataType, ...types].find(isGiven));
}

/** Codes from 200 compare as texts and those from 100 as numbers, whatever the type. */
function fixedComparison({ type, compareType }: StoredCondition): { type?: FieldType; code: number } {
  const code = Number(type || compareType || 0);
  if (isCodeOf(FieldType.text, code - 200)) return { type: FieldType.text, code: code - 200 };
  return isCodeOf(FieldType.number, code - 100) ? { type: FieldType.number, code: code - 100 } : { code };
}

/** Unknown codes count as 2. */
function comparisonOf(condition: StoredCondition, own: FieldType): { type: FieldType; code: number } {
  const { type, code } = fixedComparison(condition);
  return { type: type ?? own, code: type || isCodeOf(own, code) ? code : 2 };
}

/** A condition of any age in the words of today. */
export function plainCondition({ field, compareType, dataType, ...condition }: StoredCondition): Condition {
  const { type, code } = fixedComparison({ compareType, ...condition });
  const data_type = type ?? valueKind(condition.data_type ?? dataType);
  return { ...condition, column: String(condition.column ?? field ?? ''), type: code, ...(data_type && { data_type }) };
}

const bareName = (name: unknown) => String(name).replace(/\(\w+\)$/, '');

/**
 * The column that a condition names. In a cross table a measure has many columns: that of the column with the rule
 * counts, which stands with it under the same heading.
 */
function findColumn(condition: StoredCondition, owner: TableColumn, columns: readonly TableColumn[]) {
  const names = [condition.field, condition.column, condition.showName].filter((name) => name).map(String);
  const blockOf = ({ index, measureIndex = 0 }: TableColumn) => index - measureIndex;
  for (const name of [...names, ...names.map(bareName)]) {
    const named = columns.filter((column) => identifiersOf(column).includes(name));
    const own = named.find((column) => blockOf(column) === blockOf(owner)) ?? named[0];
    if (own) return own;
  }
  return undefined;
}

function conditionTest(condition: StoredCondition, owner: TableColumn, { columns, source }: RuleContext): RowTest {
  const column = findColumn(condition, owner, columns);
  if (!column) return never;
  const tests = new Map<FieldType, Test>();
  const testFor = (own: FieldType) => {
    let test = tests.get(own);
    if (!test) {
      const { type, code } = comparisonOf(condition, own);
      test = valueTest(type, code, condition);
      tests.set(own, test);
    }
    return test;
  };
  const named = namedType(condition, column);
  return (row) => {
    const value = source.value(row, column.index);
    return testFor(named ?? (typeof value === 'number' ? FieldType.number : FieldType.text))(value);
  };
}

const logicOf = ({ logic }: PlainRecord) => (logic === undefined || logic === null ? undefined : Number(logic));

/** A condition, or a group in which each one says how the next joins it. */
export function createTest(stored: unknown, owner: TableColumn, context: RuleContext): RowTest {
  if (!isRecord(stored)) return never;
  const { params } = stored;
  if (!Array.isArray(params)) return conditionTest(stored, owner, context);
  const members = params.filter(isRecord);
  const tests = members.map((member) => createTest(member, owner, context));
  const logics = members.map((member) => logicOf(member) ?? LogicType.And);
  return (row) =>
    tests.length > 0 &&
    tests.reduce(
      (result, test, place) => (place === 0 ? test(row) : joinResults(result, logics[place - 1]!, test(row))),
      false,
    );
}

/** The conditions of a rule in groups, wherever its record has them. Each group says how it joins those before it. */
export function groupsOfRule(rule: PlainRecord): (PlainRecord & ConditionGroup)[] {
  const filter = recordOf(rule.filter);
  const entries = [rule.conditions, filter.params, rule.params].find((list) => list !== undefined && list !== null);
  const fallback = logicOf(rule) ?? logicOf(filter) ?? LogicType.And;
  return (Array.isArray(entries) ? entries.map(recordOf) : []).map((entry) => {
    const logic = logicOf(entry) ?? fallback;
    return Array.isArray(entry.params) ? { ...entry, logic, params: entry.params } : { logic, params: [entry] };
  });
}

/** The rows that a rule holds for. */
export function createRuleTest(rule: PlainRecord, owner: TableColumn, context: RuleContext): RowTest {
  const groups = groupsOfRule(rule);
  const tests = groups.map((group) => createTest(group, owner, context));
  return (row) =>
    tests.reduce(
      (result, test, place) => (place === 0 ? test(row) : joinResults(result, groups[place]!.logic!, test(row))),
      false,
    );
}

/** The rules of a column's field under one of its settings. */
export function rulesOf(column: TableColumn, setting: 'warn' | 'shapeRules'): PlainRecord[] {
  const rules = fieldOf(column)?.[setting];
  return recordsIn(rules);
}
