import { expect, test } from 'vitest';
import { toScale } from './scale';

test.each([
  [0.31, { min: 0, max: 1, step: 0.1 }, 0.3],
  [0.7, { min: 0.1, max: 0.9, step: 0.2 }, 0.7],
  [99, { min: 0, max: 10, step: 3 }, 9],
  [-5, { min: 2, max: 10, step: 3 }, 2],
  [0.3, { min: 0, max: 0.3, step: 0.1 }, 0.3],
  [0.000_000_4, { min: 0, max: 1, step: 1e-7 }, 0.000_000_4],
  [3.7, { min: 0, max: 10, step: 0 }, 3.7],
])('%d on %j is %d', (value, scale, expected) => {
  expect(toScale(value, scale)).toBe(expected);
});
