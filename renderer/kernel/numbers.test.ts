import { expect, test } from 'vitest';
import { amountOf } from './numbers';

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
