import { periodIn } from '../../../kernel/periods';
import type { BoundField } from '../../contracts';
import { fieldType } from './format/format';

/**
 * What the values of a field are grouped by, where that is not the values themselves: a dimension that shows months has
 * one group for each month, however exact its dates are.
 */
export function periodOf(field: BoundField): ((value: unknown) => unknown) | undefined {
  const pattern = field.format?.date || field.format?.dateFormat;
  return pattern && fieldType(field) === 1 ? periodIn(pattern) : undefined;
}
