/*
 * Runs the operators of table formulas on pairs of cell values and compares the results strictly,
 * so that 7 and "7" differ. The word "fails" expects a throw, as for "-" between a text and a
 * number.
 */
import { expect, test } from 'vitest';
import type { Value } from '../formula/values';
import { tableFormulas } from './formulas';

test.each<[sign: string, left: Value, right: Value, result: Value | 'fails']>([
  ['+', '', '', ''],
  ['+', 5, '', 5],
  ['+', null, 'x', 'x'],
  ['+', '3', '4', 7],
  ['+', 'a', 2, 'a2'],
  ['-', 'a', 2, 'fails'],
  ['-', '', 5, -5],
  ['/', 7, 0, 0],
  ['/', '', 5, 0],
  ['*', '', 5, 0],
  ['=', 1, '1', true],
  ['!=', 1, '1', true],
  ['=', 'a', 'A', false],
  ['<', 'a', 1, false],
  ['<=', '', 0, true],
])('%s of %o and %o', (sign, left, right, result) => {
  const compute = () => tableFormulas.operators[sign]!(left, right);
  if (result === 'fails') expect(compute).toThrow();
  else expect(compute()).toBe(result);
});
