/*
 * Sets the border between texts that count as amounts and those that must not, then checks that
 * sums drop binary rounding errors.
 */
import { expect, test } from 'vitest';
import { amountOf, askedAmount, sumOf } from './numbers';

test.each([
  [12.5, 12.5],
  ['12.50', 12.5],
  ['1,399.48', 1399.48],
  ['-1,250', -1250],
  ['￥1001', 1001],
  ['１００１', 1001],
  ['１２。５', 12.5],
  [' 80 ', 80],
  ['+5', 5],
  ['1.5e3', 1500],
  ['12%', 0.12],
  ['１２．５％', 0.125],
  ['0.35', 0.35],
  ['0', 0],
])('%j stands for %d', (value, amount) => expect(amountOf(value)).toBe(amount));

// "007%" shows that the rule for leading zeros also holds in front of a percent sign; "1e999" is
// well formed but overflows to infinity.
test.each([
  '007',
  '007%',
  '310115198001011234',
  '12,5',
  '1,2,3',
  '2025-01-22',
  '12 kg',
  '%',
  '',
  ' ',
  '1e999',
  'Infinity',
  '0x10',
  null,
  undefined,
  true,
  Number.NaN,
  new Date(0),
  [5],
])('%j stands for no number', (value) => expect(amountOf(value)).toBeUndefined());

test('where a number is asked for, codes are read too', () => {
  expect(['007', '1000000000000000000', '1,250', 'x', true].map(askedAmount)).toEqual([
    ...[7, 1e18, 1250, undefined, undefined],
  ]);
});

test('entries that cancel out leave nothing', () => {
  const entries = [1250.1, 80.35, -0.3, 99_999.99];
  expect(sumOf([...entries, ...entries.map((entry) => -entry), 0.1, 0.2, -0.3])).toBe(0);
  // The total loses its binary noise, but a real 1e-9 must survive.
  expect(sumOf([0.1, 0.2, 1e-9])).toBe(0.300000001);
});
