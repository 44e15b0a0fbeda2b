/*
 * Runs `cls` over a table of argument lists: nested lists flatten, and falsy entries, numbers and
 * a bare `true` add nothing.
 */
import { expect, test } from 'vitest';
import { type ClassValue, cls } from './cls';

test.each<[ClassValue[], string]>([
  [['a', null, ['b', ['c', '']], { d: true, e: 0 }, 5], 'a b c d'],
  [[], ''],
  [[false, '', { a: false }], ''],
  [[{ late: 1, early: 'x' }, true], 'late early'],
])('%j gives %j', (values, expected) => {
  expect(cls(...values)).toBe(expected);
});
