/*
 * Checks formatNumber row by row: rounding, padding, grouping, signs and odd settings.
 */
import { expect, test } from 'vitest';
import { formatNumber } from './formatNumber';

// Padding comes before grouping, so 1235 with six digits becomes 001235 and then 001,235. Text
// such as 'many' counts as 0 digits, and 1e8 is cut to 100.
test.each([
  [1234.5, 0, '', false, '1235'],
  [1234.5, 2, '', false, '1234.50'],
  [1234.5, 2, '', true, '1,234.50'],
  [1234.5, 0, 6, true, '001,235'],
  [1234.5, 0, 2, false, '1235'],
  [2.5, '', 'many', false, '3'],
  [2.5, 0, 1e8, false, '3'.padStart(100, '0')],
  [-1234.5, 1, 6, false, '-001234.5'],
  [-1234.5, 1, 2, false, '-1234.5'],
  [-0.2, 0, '', false, '0'],
  [1.005, 2, '', false, '1.01'],
  [1e21, 0, '', true, '1,000,000,000,000,000,000,000'],
])('%d with %j decimals, %j digits, commas %s: %s', (value, decimals, integerDigits, thousandSeparator, text) => {
  const settings = { number: { integerDigits }, separator: { decimals, thousandSeparator } };
  expect(formatNumber(value, settings)).toBe(text);
});
