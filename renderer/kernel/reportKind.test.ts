/*
 * Checks that reportKind sorts types, written as numbers or as text, into the right kinds.
 */
import { expect, test } from 'vitest';
import { reportKind } from './reportKind';

test.each([
  [20, 'spreadsheet'],
  ['20', 'spreadsheet'],
  ['30', 'html'],
  ['1', 'dashboard'],
])('a report of type %j opens as a %s', (type, kind) => {
  expect(reportKind({ type: type as number })).toBe(kind);
});
