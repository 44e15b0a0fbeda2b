import { expect, test } from 'vitest';
import { textOf } from './ToolSection';

test.each([
  [1, '[\n  []\n]'.length],
  [3000, 6002],
])('what is nested %i levels deep is no longer in lines than it has to be', (levels, length) => {
  const nested = JSON.parse('['.repeat(levels + 1) + ']'.repeat(levels + 1));
  expect(textOf(nested)).toHaveLength(length);
});
