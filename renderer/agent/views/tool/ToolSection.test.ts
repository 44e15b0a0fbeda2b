/*
 * Checks that the text made of nested values stays short, even at depths where indentation would
 * fill the memory.
 */
import { expect, test } from 'vitest';
import { textOf } from './ToolSection';

test.each([
  [1, '[\n  []\n]'.length],
  [20_000, 203],
])('what is nested %i levels deep can be shown, and is no longer than it has to be', (levels, length) => {
  const nested = JSON.parse('['.repeat(levels + 1) + ']'.repeat(levels + 1));
  expect(textOf(nested)).toHaveLength(length);
});
