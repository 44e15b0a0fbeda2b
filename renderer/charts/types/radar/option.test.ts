/*
 * Checks the two pure helpers of the radar: rounding up the end of an axis and turning rows into
 * columns.
 */
import { expect, test } from 'vitest';
import { roundUp, transformArray } from './option';

// Since toBe compares exactly, 0.015 and 0.3 must come out without a floating point tail.
test.each([
  [4850, 5000],
  [1330, 1500],
  [98, 100],
  [0.012, 0.015],
  [0.3, 0.3],
  [100, 100],
  [0, 1],
  [Number.NaN, 1],
])('an axis for %d ends at %d', (value, end) => expect(roundUp(value)).toBe(end));

// The first row sets the number of columns; a shorter row leaves undefined in its place.
test('rows become columns', () => {
  expect(
    transformArray([
      ['A', 1, 2],
      ['B', 3],
    ]),
  ).toEqual([
    ['A', 'B'],
    [1, 3],
    [2, undefined],
  ]);
  expect(transformArray([])).toEqual([]);
});
