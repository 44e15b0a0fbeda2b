/*
 * Checks how a missing value spreads through a stack, once for plain values and once for shares.
 */
import { expect, test } from 'vitest';
import { leaveGaps } from './option';

test('a month without a value leaves a gap in all that stands on it, and in all shares', () => {
  const series = [{ data: [1, 1, 1, 1] }, { data: [null, 5, null, 7] }, { data: [2, 2, 2, null] }];
  const dataOf = (isOfShares: boolean) => leaveGaps(series, isOfShares).map(({ data }) => data);
  expect(dataOf(false)).toEqual([
    [1, 1, 1, 1],
    [null, 5, null, 7],
    [2, 2, null, null],
  ]);
  // In shares the third month is empty for the first series too, as its total isn't known.
  expect(dataOf(true)).toEqual([
    [1, 1, null, 1],
    [null, 5, null, 7],
    [2, 2, null, null],
  ]);
});
