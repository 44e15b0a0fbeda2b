/*
 * Checks rounding to the grid, clamping at the bounds and stepping, above all with decimal steps
 * and a maximum that lies off the grid.
 */
import { expect, test } from 'vitest';
import { stepOnScale, toScale } from './scale';

test.each([
  [0.31, { min: 0, max: 1, step: 0.1 }, 0.3],
  [0.7, { min: 0.1, max: 0.9, step: 0.2 }, 0.7],
  [99, { min: 0, max: 10, step: 3 }, 10],
  [9.4, { min: 0, max: 10, step: 3 }, 9],
  [9.2, { min: 0.5, max: 9.2, step: 1 }, 9.2],
  [-5, { min: 2, max: 10, step: 3 }, 2],
  [0.3, { min: 0, max: 0.3, step: 0.1 }, 0.3],
  [0.000_000_4, { min: 0, max: 1, step: 1e-7 }, 0.000_000_4],
  [3.7, { min: 0, max: 10, step: 0 }, 3.7],
])('%d on %j is %d', (value, scale, expected) => {
  expect(toScale(value, scale)).toBe(expected);
});

// From 9.2 a step back leads onto the grid at 8.5. One step on would be 9.5 and is cut to 9.2.
test('both ends can be reached and left, also when the last one lies off the steps', () => {
  const scale = { min: 0.5, max: 9.2, step: 1 };
  const end = stepOnScale(0.5, Number.POSITIVE_INFINITY, scale);
  const back = stepOnScale(end, -1, scale);
  expect([end, back, stepOnScale(back, 1, scale), stepOnScale(back, -10, scale)]).toEqual([9.2, 8.5, 9.2, 0.5]);
});
