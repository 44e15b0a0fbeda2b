import { comparedNumber } from '../../../kernel/conditions';
import { plainDate } from '../../../kernel/dates';
import type { FormValueType } from '../../../kernel/formParameters';
import { dateRanks } from '../../../kernel/script/order';

export interface Comparison {
  operator: string;
  dataType: FormValueType;
}

const dateText = (value: unknown): string => plainDate(String(value)) ?? String(value);

/**
 * How far a stored number or date lies behind another one, for rules and filters. A period comes after a day when it starts
 * after it, and before it when it ends before it. Nothing where there is nothing to compare.
 */
export function distance(value: unknown, expected: unknown, comparison: Comparison): number | undefined {
  const { operator, dataType } = comparison;
  if (Array.isArray(value)) {
    const [start, end = start] = value.map((one) => distance(one, expected, comparison));
    if (operator.startsWith('g')) return start;
    return operator.startsWith('l') || end === 0 ? end : start;
  }
  const ranks =
    dataType === 'number'
      ? ([comparedNumber(value), comparedNumber(expected)] as const)
      : dataType === 'date'
        ? dateRanks(dateText(value), dateText(expected))
        : undefined;
  const difference = ranks && ranks[0] - ranks[1];
  return Number.isNaN(difference) ? undefined : difference;
}

const TESTS: Readonly<Record<string, (difference: number) => boolean>> = {
  eq: (difference) => difference === 0,
  neq: (difference) => difference !== 0,
  gt: (difference) => difference > 0,
  gte: (difference) => difference >= 0,
  lt: (difference) => difference < 0,
  lte: (difference) => difference <= 0,
};

/** Whether the operator holds at that distance; one that asks for something else does. */
export const holdsAt = (operator: string, difference: number): boolean => TESTS[operator]?.(difference) ?? true;
