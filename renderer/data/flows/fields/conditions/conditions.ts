import type { FieldSchema } from '../../../../contracts/flow';
import type { Option } from '../../form/types';

/** Left operand, operator, right operand. */
export type Condition = [left: string, operator: string, right: string];
/** Groups of which one has to hold, with all its conditions. */
export type ConditionGroups = Condition[][];

const DEFAULT_OPERATOR = 'text_equal';
export const newCondition = (): Condition => ['', DEFAULT_OPERATOR, ''];

/** "empty" and "not_empty" have no right operand. */
export const hasRightSide = (operator: string) => operator !== 'empty' && operator !== 'not_empty';

/** Stored conditions may lack parts. Nothing at all stands for one empty condition; an empty list stays one. */
export function readConditions(value: unknown): ConditionGroups {
  if (!Array.isArray(value)) return [[newCondition()]];
  return value
    .filter(Array.isArray)
    .map((group) =>
      group
        .filter(Array.isArray)
        .map(
          ([left, operator, right]): Condition => [
            String(left ?? ''),
            String(operator || DEFAULT_OPERATOR),
            String(right ?? ''),
          ],
        ),
    );
}

const OPERATORS = [
  DEFAULT_OPERATOR,
  'text_not_equal',
  'contains',
  'not_contains',
  'starts',
  'ends',
  'greater',
  'less',
  'empty',
  'not_empty',
] as const;

/** Those that the schema names, else the usual ones. */
export function operatorsOf(
  { method_choices }: FieldSchema,
  t: (operator: (typeof OPERATORS)[number]) => string,
): Option[] {
  const named = Object.entries(method_choices ?? {});
  if (named.length) return named.map(([value, label]) => ({ value, label }));
  return OPERATORS.map((value) => ({ value, label: t(value) }));
}
