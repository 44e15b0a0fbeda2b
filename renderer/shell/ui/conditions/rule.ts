import type { ConditionParam } from '../../../contracts/grants';
import { FieldType, type Id } from '../../../contracts/widget';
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

export function newCondition(column?: ConditionColumn, withKind = false): ConditionParam {
  return {
    column: column?.o_name ?? '',
    ...(column && { cname: column.name }),
    data_type: column?.data_type ?? FieldType.text,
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
