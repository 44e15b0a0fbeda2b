import { chartshow } from '../../../charts/core/base/chartshow';
import type { Condition } from '../../../contracts/condition';
import type { ShelfField } from '../../../contracts/workspace';
import { isGiven } from '../../../kernel/records';
import { operatorsOf } from '../../../widgets/conditions/operators';
import { relativeDates } from '../../runtime/controls/date/relativeDates';
import { typeOf } from './fields';

/** What a condition compares with, in whichever place it stands. Zero and "no" are values. */
export const operandOf = ({ value, date_value, date_dynamic_value }: Condition): unknown =>
  [date_dynamic_value, date_value, value].find(isGiven);

/** The first condition in a few words; nothing for a field without any. */
export function describeConditions(field: ShelfField): string {
  const conditions = (field.conditions ?? []).flatMap(({ params }) => params);
  const [first] = conditions;
  if (!first) return '';
  const operator = operatorsOf(typeOf(field), chartshow.t).find(({ value }) => value === Number(first.type))?.name;
  const operand = operandOf(first);
  const shown = relativeDates().find(({ value }) => value === operand)?.name ?? operand ?? '';
  return `${[operator, shown].filter(isGiven).join(' ')}${conditions.length > 1 ? ' …' : ''}`;
}
