/*
 * Checks that names for worksheets lose forbidden signs, stay within 31 characters and avoid taken
 * ones and "History", whatever their case.
 */
import { expect, test } from 'vitest';
import { sheetName } from './workbookLimits';

test.each([
  ['a/b[1]*?:', [], 'ab1'],
  ["'", [], 'Sheet'],
  ["a ' ", [], 'a'],
  [`${'x'.repeat(30)}'s sales`, [], 'x'.repeat(30)],
  [`${'x'.repeat(30)}😀`, [], 'x'.repeat(30)],
  ['History', [], 'History(2)'],
  ['销售', ['销售', '销售(2)'], '销售(3)'],
  ['x'.repeat(40), ['X'.repeat(31)], `${'x'.repeat(28)}(2)`],
])('a worksheet for "%s"', (name, taken, free) => expect(sheetName(name, taken)).toBe(free));
