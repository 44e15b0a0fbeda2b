import { columnRename } from '../../../charts/core/data/columns';
import { typeOfValues } from '../../../charts/core/data/conditions';
import type { Condition, ConditionGroup } from '../../../contracts/condition';
import { type BoundField, FieldType } from '../../../contracts/widget';
import { valueKind } from '../../../kernel/conditions';
import { isMissing, recordsIn } from '../../../kernel/records';
import { DATE_FIELDS, OperandStore } from '../../../widgets/conditions/operand';
import { needsOperand, operatorsOf } from '../../../widgets/conditions/operators';
import { stripAggregateName } from '../../records/fields';
import { show_aggregate } from '../texts/fields';

const FIRST_DATE = '2000-01-01';
const TODAY = '$(1)';

/** The name by which a condition means this field, and no other one that is made of the same column. */
export const conditionKey = ({ name, aggregate }: BoundField): string => columnRename(name, aggregate);

/** The same for people. */
export const conditionName = (field: BoundField): string => field.name + show_aggregate(field);

export const valueTypeOf = (field: BoundField, fallback: FieldType = FieldType.text): FieldType =>
  typeOfValues(field) ?? fallback;

/** The field that a condition names: among several of one column the one with the same aggregation, if there is one. */
export function findColumnItem(fields: readonly BoundField[], column: string): BoundField | null {
  if (!column) return null;
  const bare = stripAggregateName(column);
  const rules: ((field: BoundField) => boolean)[] = [
    ({ name, field, aggregate }) => [name, field].some((own) => own && columnRename(own, aggregate) === column),
    ({ uuid, field, name }) => [uuid, field, name].includes(column),
    ({ field, name }) => [field, stripAggregateName(name)].includes(bare),
  ];
  for (const rule of rules) {
    const found = fields.find(rule);
    if (found) return found;
  }
  return null;
}

const operands = new OperandStore(true);

/** A stored condition of any age with all that it needs, and nothing that its comparison doesn't read. */
export function normalizeParam(condition: Condition, fields: readonly BoundField[]): Condition {
  const { column = '', value, showName } = condition;
  const field = findColumnItem(fields, column);
  const stored = valueKind(condition.data_type);
  const data_type = field ? valueTypeOf(field, stored) : (stored ?? FieldType.text);
  const codes = operatorsOf(data_type, String).map((operator) => operator.value);
  const type = codes.find((code) => code === Number(condition.type)) ?? codes[0]!;
  const normal: Condition = {
    ...condition,
    column,
    showName: showName || (field ? conditionName(field) : stripAggregateName(column)),
    data_type,
    type,
    logic: Number(condition.logic) || 1,
  };
  for (const key of [...DATE_FIELDS, 'value'] as const) delete normal[key];
  if (!needsOperand(data_type, type)) return normal;
  if (data_type === FieldType.date) {
    const { isRelative, value: date } = operands.readDate(condition);
    operands.writeDate(normal, { isRelative, value: date || (isRelative ? TODAY : FIRST_DATE) });
  } else normal.value = value ?? '';
  return normal;
}

/** A list of any age as groups with conditions. */
export const groupsIn = (groups: unknown, complete: (condition: Condition) => Condition): ConditionGroup[] =>
  recordsIn(groups).map((group) => ({
    ...group,
    logic: Number(group.logic) || 1,
    params: (recordsIn(group.params) as Condition[]).map(complete),
  }));

const isFinished = ({ column, type, data_type, value, date_value, date_dynamic_value }: Condition): boolean => {
  const hasOperand = [value, date_value, date_dynamic_value].some((operand) => !isMissing(operand));
  return Boolean(column) && (hasOperand || !needsOperand(data_type!, Number(type)));
};

/** Without conditions that lack a field or what they compare with: no row would meet them. */
export const finishedGroups = (groups: readonly ConditionGroup[]): ConditionGroup[] =>
  groups
    .map((group) => ({ ...group, params: group.params.filter(isFinished) }))
    .filter(({ params }) => params.length > 0);
