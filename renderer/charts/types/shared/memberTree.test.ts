/*
 * Checks createTree with plain rows, each case giving the rows and the tree expected from them.
 * textOf writes a tree as one line, a branch as its name with its children in brackets and a leaf
 * as its name and value, so a branch shows no value of its own.
 */
import { expect, test } from 'vitest';
import { createTree, type TreeItem } from './memberTree';

/** "A(B 1, C 2)" */
const textOf = (items: TreeItem[]): string =>
  items.map(({ name, value, children }) => (children ? `${name}(${textOf(children)})` : `${name} ${value}`)).join(', ');

// In "parents", two of the three given parents (1, "x", 2) are known ids, which is at least half,
// so the rows link by id and "Lost" lands on top.
test.each([
  [
    'one level, rows as they are',
    [
      ['A', 5],
      ['A', 7],
    ],
    'A 5, A 7',
  ],
  ['no level', [[5], [null]], '5 5,  0'],
  [
    'two levels',
    [
      ['E', 'S1', 5],
      ['W', 'S3', 4],
      ['E', 'S2', 'x'],
    ],
    'E(S1 5, S2 0), W(S3 4)',
  ],
  [
    'regions with provinces and cities',
    [
      ['E', 'J', 'N', 5],
      ['E', 'J', 'S', 1],
      ['E', 'Z', 'H', 2],
    ],
    'E(J(N 5, S 1), Z(H 2))',
  ],
  ['four levels', [['a', 'b', 'c', 'd', 5]], 'a(b(c(d 5)))'],
  [
    'parents',
    [
      ['Root', 1, '', 9],
      ['Child', 2, 1, 4],
      ['Lost', 3, 'x', 1],
      ['Leaf', 4, 2, 3],
    ],
    'Root(Child(Leaf 3)), Lost 1',
  ],
  [
    'a row that is its own parent',
    [
      ['Ring', 1, 1, 9],
      ['Below', 2, 1, 4],
      ['Top', 3, null, 1],
    ],
    'Top 1',
  ],
  [
    'two levels with the same names',
    [
      ['E', 'yes', 'no', 1],
      ['E', 'no', 'yes', 2],
      ['W', 'yes', 'yes', 4],
    ],
    'E(yes(no 1), no(yes 2)), W(yes(yes 4))',
  ],
  [
    'the same where a filter leaves two rows',
    [
      ['E', 'yes', 'no', 1],
      ['E', 'no', 'yes', 2],
    ],
    'E(yes(no 1), no(yes 2))',
  ],
  ['nothing', [], ''],
])('%s', (_, rows, tree) => expect(textOf(createTree(rows))).toBe(tree));
