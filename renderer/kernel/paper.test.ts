/*
 * Checks lengths and margins in pixels at 96 to the inch. Inches first lose 0.02: 8.27 becomes
 * 8.25 * 96 = 792.
 */
import { expect, test } from 'vitest';
import { marginToPx, switchPrintUnitToPx } from './paper';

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

// The margin's own unit beats the kind, which otherwise means centimetres.
test.each([
  ['of the print dialog', { value: '2.54' }, 1, 96],
  ['with a unit of its own', { value: 20, unitVal: 1 }, 1, 20],
  ['of any other settings', { value: 20 }, undefined, 20],
  ['that nobody set', undefined, 1, 0],
])('a margin %s', (_, margin, kind, pixels) => expect(marginToPx(margin, kind)).toBe(pixels));
