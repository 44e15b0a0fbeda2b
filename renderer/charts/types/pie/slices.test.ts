/*
 * Checks which slices a data limit keeps, in which order, and what the merged slice remembers of
 * its rows.
 */
import { expect, test } from 'vitest';
import { applyPieDataLimit, type Slice } from './slices';

const slice = (name: string, value: unknown, sourceIndex: number): Slice => {
  return { name, value, formattedValue: value, sourceIndex };
};
/**
 * B and C are equal, so the cases also show that sorting keeps the order of equal slices.
 */
const rows = [slice('A', 5, 0), slice('B', 9, 1), slice('C', 9, 2), slice('D', 1, 3), slice('E', 3, 4)];
const cut = (slices: Slice[], dataTruncationLength: unknown, overflowMode?: string) =>
  applyPieDataLimit(slices, { show: true, dataTruncationLength, overflowMode }, { formatValue: (sum) => `${sum}元` });

// Merging sorts by size and gives one of the places to the rest: 3 keeps B and C. A limit of 1 is
// too small for that and counts as none.
test.each<[number | string, string | undefined, string]>([
  [3, 'merge', 'B C Other'],
  [5, 'merge', 'B C A E D'],
  [3, 'truncate', 'A B C'],
  ['3.9', undefined, 'A B C'],
  [1, 'merge', 'A B C D E'],
  [0, 'truncate', 'A B C D E'],
  ['all', 'merge', 'A B C D E'],
])('a limit of %s, %s, leaves %s', (length, mode, names) => {
  expect(cut(rows, length, mode).map(({ name }) => name)).toEqual(names.split(' '));
});

test('the merged slice knows its rows, also the one that is named like it', () => {
  const other = { isOther: true, sourceIndex: null };
  expect(cut(rows, 3, 'merge').at(-1)).toMatchObject({
    ...other,
    value: 9,
    formattedValue: '9元',
    mergedCount: 3,
    sourceIndexes: [0, 4, 3],
  });
  const named = [...rows, slice('Other', 20, 5), slice('F', -4, 6), slice('G', null, 7)];
  const slices = cut(named, 3, 'merge');
  expect(slices.map(({ name }) => name)).toEqual(['B', 'C', 'Other']);
  // The sum is 5 + 3 + 1 + 20, as -4 and null count as 0; the row named Other comes last.
  expect(slices[2]).toMatchObject({ ...other, value: 29, mergedCount: 6, sourceIndexes: [0, 4, 3, 6, 7, 5] });
});
