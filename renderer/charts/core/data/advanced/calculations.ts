import { aggregateAll, chartPolicy } from '../../../../kernel/aggregation';
import { roundTo, tidySum } from '../../../../kernel/numbers';
import { compareValues } from '../../../../kernel/textOrder';
import type { CalculationDetails } from '../../../contracts';

/** Calculations over a whole column of aggregated values. Each gives one value per row. */
export type Calculation = (values: readonly unknown[], details: CalculationDetails) => unknown[];

/** Gives every value a place of its own: equal ones follow each other in row order. */
export function rankWithoutPlaceholderIncrement(values: readonly number[]): number[] {
  const places = new Array<number>(values.length);
  ascending(values).forEach((row, place) => {
    places[row] = place + 1;
  });
  return places;
}

/** Equal values share a place. The next one counts all before it, or only the places before it. */
const sharedRank = (leavesGaps: boolean) => (values: readonly number[]) => {
  const places = new Array<number>(values.length);
  let place = 0;
  ascending(values).forEach((row, position, order) => {
    if (position === 0 || values[row] !== values[order[position - 1]!]) place = leavesGaps ? position + 1 : place + 1;
    places[row] = place;
  });
  return places;
};

const ascending = (values: readonly number[]) =>
  [...values.keys()].sort((left, right) => compareValues(values[left], values[right]));

/** The ways to treat equal values, by the `sortOrder` of a ranking: 1, 2, 3, 4 or 1, 2, 2, 4 or 1, 2, 2, 3. */
export const rankMethods: Readonly<Record<number, (values: readonly number[]) => number[]>> = {
  1: rankWithoutPlaceholderIncrement,
  2: sharedRank(true),
  3: sharedRank(false),
};

/** Missing values rank with the smallest one. */
export const calculateRank: Calculation = (values, { sortMode, sortOrder = 1 }) => {
  const smallest = aggregateAll('min', values, chartPolicy) as number;
  const sign = sortMode === 1 ? 1 : -1;
  return rankMethods[sortOrder]?.(values.map((value) => sign * ((value ?? smallest) as number))) ?? [];
};

const isNumber = (value: unknown): value is number => typeof value === 'number' && !Number.isNaN(value);

export const calculatePercentage: Calculation = (values) => {
  const total = values.filter(isNumber).reduce((sum, value) => sum + value, 0);
  return values.map((value) => (isNumber(value) && total !== 0 ? `${roundTo((value / total) * 100, 0)}%` : ''));
};

/** Rows without a number repeat what has come together before them. */
export const calculateAccumulation: Calculation = (values, { accumulationType = 1 }) => {
  let sum = 0;
  let count = 0;
  let largest = Number.NEGATIVE_INFINITY;
  let smallest = Number.POSITIVE_INFINITY;
  return values.map((value) => {
    if (isNumber(value)) {
      sum += value;
      count++;
      largest = Math.max(largest, value);
      smallest = Math.min(smallest, value);
    }
    return count === 0 ? null : tidySum([sum, sum / count, largest, smallest][accumulationType - 1]!);
  });
};

const wholeColumn = ['sum', 'mean', 'max', 'min'] as const;

export const getAllValues: Calculation = (values, { allValue = 1 }) => {
  const name = wholeColumn[allValue - 1]!;
  return new Array(values.length).fill(aggregateAll(name, values, chartPolicy));
};
