import { expect, test } from 'vitest';
import { switchPrintUnitToPx } from './paper';

test.each([
  [11.69, 2, 1120.32],
  ['8.27', 'Inch', 792],
  [29.7, '3', 1122.52],
  [2.54, '厘米', 96],
  [40, undefined, 40],
  ['40', '1', 40],
  ['abc', 2, 0],
  [undefined, 3, 0],
])('%s in unit %s is %d pixels', (value, unit, pixels) => {
  expect(switchPrintUnitToPx(value, unit)).toBeCloseTo(pixels, 2);
});
