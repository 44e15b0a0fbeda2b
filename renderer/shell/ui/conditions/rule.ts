import type { ConditionParam, RowPermissionRule, RuleGroup } from '../../../contracts/grants';
import type { FieldType, Id } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';
import { needsOperand } from '../../../widgets/conditions/operators';

/** A column that conditions can name. */
export interface ConditionColumn {
  o_name: string;
  name: string;
  data_type: FieldType;
}

const FIRST_OPERATOR = 1;
export const FIXED = 1;
export const ATTRIBUTE = 2;

/** The groups of a stored rule: the record of today, or the bare list of older ones. */
export function groupsOf(stored: unknown): RuleGroup[] {
  const list = isRecord(stored)
    ? [{ logic: stored.logic, params: stored.params }, ...(Array.isArray(stored.children) ? stored.children : [])]
    : stored;
  if (!Array.isArray(list)) return [];
  return (list as RuleGroup[]).filter((group) => Array.isArray(group?.params) && group.params.length > 0);
}

export function toRule([first, ...others]: readonly RuleGroup[]): RowPermissionRule {
  return {
    logic: first?.logic ?? 1,
    params: first?.params ?? [],
    ...((others.length > 0 || !first) && { children: others }),
  };
}

export function newCondition(column?: ConditionColumn, withKind = false): ConditionParam {
  return {
    column: column?.o_name ?? '',
    ...(column && { cname: column.name }),
    data_type: column?.data_type ?? 3,
    type: FIRST_OPERATOR,
    ...(withKind && { value_type: FIXED }),
    value: undefined,
    logic: 1,
  };
}

/** Another column has other comparisons and other values. */
export function onColumn({ logic, value_type }: ConditionParam, column: ConditionColumn): ConditionParam {
  return { ...newCondition(column, value_type !== undefined), logic };
}

/** Whether a condition says all that its comparison needs. Half a condition would let through more than its author wanted. */
export function isComplete({ column, data_type, type, value }: ConditionParam): boolean {
  if (!column) return false;
  return !needsOperand(data_type, type) || valuesOf(value).length > 0;
}

/** One value or several, without empty ones. */
export function valuesOf(value: unknown): Id[] {
  return (Array.isArray(value) ? value : [value]).filter(
    (one) => (typeof one === 'string' && one.trim() !== '') || typeof one === 'number',
  );
}
