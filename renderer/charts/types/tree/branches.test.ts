/*
 * Checks the tree that branchesOf builds from flat rows with the measure in their last cell. A
 * single member at the top is the root itself; several, or none, hang on a node called root.
 */
import { expect, test } from 'vitest';
import { branchesOf } from './branches';

const east = [
  ['East', 'Shop A', 10],
  ['East', 'Shop B', 5],
];
/**
 * Expected both as a whole tree and as one branch below root.
 */
const eastern = {
  name: 'East',
  children: [
    { name: 'Shop A', value: 10 },
    { name: 'Shop B', value: 5 },
  ],
};

test.each([
  [
    'two members at the top',
    [...east, ['West', 'Shop C', 7]],
    { name: 'root', children: [eastern, { name: 'West', children: [{ name: 'Shop C', value: 7 }] }] },
  ],
  ['one member at the top', east, eastern],
  [
    'one dimension',
    [
      ['A', 1],
      ['B', 2],
    ],
    {
      name: 'root',
      children: [
        { name: 'A', value: 1 },
        { name: 'B', value: 2 },
      ],
    },
  ],
  ['one row', [['A', 1]], { name: 'A', value: 1 }],
  ['nothing', [], { name: 'root', children: [] }],
])('%s', (_, rows, tree) => expect(branchesOf(rows)).toEqual(tree));
