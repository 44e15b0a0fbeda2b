/*
 * Checks how a layer tree is flattened into rows, by folding and by search, with each expected row
 * written as its id and depth.
 */
import { expect, test } from 'vitest';
import type { ControlLayerNode } from '../../../contracts/dashboard';
import { rowsOf } from './rows';

const node = (id: string, children?: ControlLayerNode[], more: Partial<ControlLayerNode> = {}): ControlLayerNode => ({
  id,
  name: `Layer ${id}`,
  c_type: children ? 2 : 1,
  chartShow: true,
  chartLock: false,
  ...(children && { children }),
  ...more,
});
/**
 * The layer with an empty id and the second A appear in no expected list, nor does what lies in
 * them.
 */
const tree = [
  node('A'),
  node('G', [node('B', [], { name: 'Bar' }), node('C', [node('D')])], { chartShow: false }),
  node('', [node('E')]),
  node('A', [node('F')]),
];

test.each<[string, { query?: string; branches?: boolean; open?: string[] }, string[]]>([
  ['folded groups', {}, ['A 0', 'G 0']],
  ['an unfolded group', { open: ['G'] }, ['A 0', 'G 0', 'B 1', 'C 1']],
  ['an unfolded group in a folded one', { open: ['C'] }, ['A 0', 'G 0']],
  ['a search', { query: 'ba' }, ['B 1']],
  ['a search for what lies deep', { query: 'layer d', open: ['G'] }, ['D 2']],
  ['a search with branches', { query: 'layer d', branches: true }, ['G 0', 'C 1', 'D 2']],
])('%s', (_, { open = [], ...options }, expected) => {
  const rows = rowsOf(tree, {
    ...options,
    isOpen: ({ id }) => open.includes(id),
    nameOf: ({ name }) => name ?? '',
  });
  expect(rows.map(({ node: { id }, depth }) => `${id} ${depth}`)).toEqual(expected);
  // Only G is hidden by its own flag; B, C and D must take that over from it.
  expect(rows.every(({ isHidden, node: { id } }) => isHidden === (id !== 'A'))).toBe(true);
});
