/*
 * Checks how numbers are cleaned, rounded and written. `writeNumber` gets one option per table,
 * groups, scale or decimals, so each is tested apart from the others. Values that it cannot read
 * as a number must come back unchanged, with their type.
 */
import { expect, test } from 'vitest';
import { writeNumber } from './numberFormat';
import { plainText, precision, roundTo } from './numbers';

test.each([
  [0.1 + 0.2, 0.3],
  [1.23456, 1.23456],
  [-1.00000049, -1],
  [-1.0000005, -1.000001],
  [1.23456789e-7, 1.23456789e-7],
  [1e21, 1e21],
  [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY],
  ['0.12345678', '0.12345678'],
  [null, null],
])('precision of %s is %s', (value, expected) => {
  expect(precision(value)).toBe(expected);
});

test.each([
  [1.005, 2, 1.01],
  [-2.5, 0, -3],
  [-0.2, 0, 0],
  [1e-9, 2, 0],
  [123456789012345680000, 2, 123456789012345680000],
])('%s rounded to %s places is %s', (value, places, expected) => {
  // `toBe` tells 0 from -0, so -0.2 must lose its sign when it rounds to 0. 1.005 lies just below
  // the half in binary and still has to give 1.01.
  expect(roundTo(value, places)).toBe(expected);
});

test.each([
  [1.5e-7, '0.00000015'],
  [-1.25e21, '-1250000000000000000000'],
  [12.5, '12.5'],
])('%s is written %s', (value, text) => {
  expect(plainText(value)).toBe(text);
});

test.each<[unknown, 0 | 3 | 4, unknown]>([
  [1234567, 3, '1,234,567'],
  [1234567, 4, '123,4567'],
  ['1234.5万', 3, '1,234.5万'],
  ['1234万', 3, '1,234万'],
  [-1234567, 3, '-1,234,567'],
  [-123, 3, '-123'],
  ['1234567.50', 4, '123,4567.50'],
  [1e21, 3, '1,000,000,000,000,000,000,000'],
  ['0012', 0, '12'],
  ['12345678901234567890', 3, '12,345,678,901,234,567,890'],
  ['2024-03-05', 3, '2024-03-05'],
  [Number.POSITIVE_INFINITY, 3, Number.POSITIVE_INFINITY],
  ['abc', 3, 'abc'],
  [0, 3, 0],
  [null, 3, null],
])('%s in groups of %s is %s', (value, size, text) => {
  // Grouping alone returns 0 as the number it is, not as text. The date stays whole because more
  // digits follow its first number.
  expect(writeNumber(value, { group: size })).toBe(text);
});

test.each<[unknown, number, unknown]>([
  [12345, 2, '1.2345万'],
  ['150000000人', 4, '1.5亿'],
  [-1234567, 3, '-1.234567百万'],
  [0.1234567, 5, '12.3457%'],
  ['12.5万', 2, '12.5万'],
  ['12.5万', 1, '125千'],
  ['15%', 5, '15%'],
  [12, 6, 12],
  ['abc', 1, 'abc'],
])('%s scaled by code %s is %s', (value, scale, text) => {
  // A unit already in the text counts first: "12.5万" is 125,000, which code 1 divides by 1,000 to
  // give "125千". Code 6 has no unit, so 12 stays a number.
  expect(writeNumber(value, { scale, units: ['千', '万', '百万', '亿'] })).toBe(text);
});

test.each<[unknown, number, unknown]>([
  ['3.14159', 2, '3.14'],
  ['12.3456万', 1, '12.3万'],
  ['1,234,567.5', 2, '1,234,567.5'],
  [2.5, 5, '3'],
  [2.5, -1, '3'],
  ['110101199003077758', -1, '110101199003077758'],
  [1.23456, 15, '1.23456'],
  [7, 2, '7.00'],
  [1.5, 0, 1.5],
  [1e22, 2, '10000000000000000000000'],
  ['110101199003077758', 5, '110101199003077758'],
  ['110101199003077758', 2, '110101199003077758.00'],
  ['abc', 2, 'abc'],
])('%s with decimals %s is %s', (value, code, text) => {
  // Codes 5 and -1 both give no decimals, and 15 gives five. The 18-digit text is never turned
  // into a number, which would change its last digits; code 2 only appends ".00".
  expect(writeNumber(value, { decimal: code })).toBe(text);
});
