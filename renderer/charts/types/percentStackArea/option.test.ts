/*
 * Checks the shares within a single category, among them a total of 0, mixed signs, null and
 * numbers given as text.
 */
import { expect, test } from 'vitest';
import { toPercentages } from './option';

test.each<[unknown[], unknown[]]>([
  [
    [1, 2],
    [33.33, 66.67],
  ],
  [
    [0, 0],
    [0, 0],
  ],
  [
    [5, -5],
    [5, -5],
  ],
  [
    [300, -100],
    [75, -25],
  ],
  [
    [null, 4],
    [0, 100],
  ],
  [
    ['12.5', 37.5],
    [25, 75],
  ],
])('%j become %j percent', (values, shares) => {
  // Each value becomes a series of its own, as shares are taken across series.
  const series = toPercentages(values.map((value) => ({ data: [value] })));
  expect(series.map(({ data }) => data![0])).toEqual(shares);
});
