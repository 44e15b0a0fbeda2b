/*
 * Checks the choice rules on plain data, without drawing anything. The results in the large table
 * are computed while the table is built, so an exception there stops the whole file and not just
 * one case.
 */
import { expect, test } from 'vitest';
import { type Choice, check, collectSelectableKeys, filterTree, remove, selectAll, type TransferNode } from './choice';

/**
 * Carl is disabled, so a and b alone make the folder whole. A search for "anna" shows a inside the
 * folder and d beside it, but hides b.
 */
const tree: TransferNode[] = [
  {
    key: 'sales',
    title: 'Sales',
    children: [
      { key: 'a', title: 'Anna' },
      { key: 'b', title: 'Bert' },
      { key: 'c', title: 'Carl', disabled: true },
    ],
  },
  { key: 'empty', title: 'Empty', children: [] },
  { key: 'd', title: 'Anna II' },
];
const choice = (value: string[], search = '', checkStrictly = false): Choice => ({
  value,
  tree,
  shownTree: filterTree(tree, search),
  checkStrictly,
});

test('a folder that matches keeps all it holds; another one only what matches', () => {
  expect(filterTree(tree, 'SALES')).toEqual([tree[0]]);
  // The folder keeps one of its three children, while d has no `children` field at all.
  expect(filterTree(tree, 'anna').map(({ children }) => children?.length)).toEqual([1, undefined]);
  expect(collectSelectableKeys(tree, false)).toEqual(['a', 'b', 'd']);
  expect(collectSelectableKeys(tree, true)).toEqual(['sales', 'a', 'b', 'empty', 'd']);
});

// In the half shown case the tree reports a and sales, since a is the only child it sees. The full
// tree has two open items, a and b, and b is not chosen, so sales is taken out again.
test.each<[string, string[], string[]]>([
  ['what the search hides stays', check(choice(['b', 'other']), []), ['other']],
  ['hidden and other choices stay', check(choice(['b', 'other'], 'anna'), ['d']), ['b', 'other', 'd']],
  ['a half shown folder is not chosen', check(choice([], 'anna'), ['a', 'sales']), ['a']],
  ['its last item makes it whole', check(choice(['b'], 'anna'), ['a', 'sales']), ['b', 'a', 'sales']],
  ['a chosen folder keeps what was hidden', check(choice(['sales'], 'anna'), []), ['b']],
  ['each node by itself', check(choice(['b'], 'anna', true), ['sales']), ['b', 'sales']],
  ['all at once', selectAll(choice(['x']), true), ['x', 'a', 'b', 'd', 'sales']],
  ['all of the search', selectAll(choice([], 'anna'), true), ['a', 'd']],
  ['none of them', selectAll(choice(['x', 'sales', 'a', 'b']), false), ['x']],
  ['one item leaves its folder', remove(choice(['a', 'b', 'sales']), { key: 'a' }, new Map()), ['b']],
] as [string, string[], string[]][])('%s', (_name, result, expected) => {
  expect(result).toEqual(expected);
});

test('a folder is whole without the empty ones in it', () => {
  // The empty folder adds nothing to the count of open items, so a alone completes the company.
  const company = [{ key: 'company', children: [{ key: 'new', children: [] }, { key: 'a' }] }];
  const { value } = choice([]);
  expect(selectAll({ value, tree: company, shownTree: company, checkStrictly: false }, true)).toEqual(['a', 'company']);
});

test('an item that stands in two places leaves both, and unknown keys stay', () => {
  // x and y are two places of item 1, so removing x takes y along. "gone" has no node and is
  // compared by its key.
  const nodes = new Map(
    [
      ['x', 1],
      ['y', 1],
      ['z', 2],
    ].map(([key, id]) => [key as string, { key, id } as TransferNode]),
  );
  expect(remove(choice(['x', 'y', 'z', 'gone'], '', true), nodes.get('x')!, nodes)).toEqual(['z', 'gone']);
});
