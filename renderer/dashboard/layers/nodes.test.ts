/*
 * Checks walking, copying and changing trees of layers. Small trees are built afresh by `tree` and
 * compared as the ids in walking order. That order shows where a node stands but not how deep, so
 * the insertion inside a node is checked by its shape.
 */
import { expect, test } from 'vitest';
import { copyLayers, findLayer, insertLayer, removeLayer, walkLayers } from './nodes';

interface Layer {
  id: string;
  name?: string;
  extra?: object;
  children?: Layer[];
}

const layer = (id: string, ...children: Layer[]): Layer => ({ id, ...(children.length > 0 && { children }) });
const tree = (): Layer[] => [layer('group', layer('a'), layer('inner', layer('b'), layer('c'))), layer('d')];
const order = (nodes: readonly Layer[], limit = 100) =>
  [...walkLayers(nodes, limit)].map(({ node }) => node.id).join(' ');

test('a walk meets each node before its children, and only so many', () => {
  expect(order(tree())).toBe('group a inner b c d');
  expect(order(tree(), 3)).toBe('group a inner');
});

test('a tree that contains itself ends', () => {
  const [root] = tree();
  // From here the root is its own child, and a walk that didn't remember the nodes it met would go
  // on until its limit.
  root!.children!.push(root!);
  expect(order([root!])).toBe('group a inner b c');
  expect(order(copyLayers([root!], 100))).toBe('group a inner b c');
  expect(findLayer([root!], 'nowhere', 100)).toBeUndefined();
});

test('a copy has plain values only, and may leave nodes out', () => {
  const source: Layer[] = [{ id: 'a', name: 'A', extra: {}, children: [{ id: 'gone' }] }];
  // `extra` is dropped as an object. The child list stays, though empty, since a node is left out
  // only after its parent's list was begun.
  expect(copyLayers(source, 100, ({ id }) => id !== 'gone')).toEqual([{ id: 'a', name: 'A', children: [] }]);
});

test('moving a node leaves the tree that was given alone', () => {
  const before = tree();
  const { node, nodes } = removeLayer(before, 'b', 100);
  expect([node, order(nodes)]).toEqual([{ id: 'b' }, 'group a inner c d']);
  expect(order(insertLayer(nodes, 'a', node!, 'before', 100))).toBe('group b a inner c d');
  expect(order(insertLayer(nodes, 'inner', node!, 'after', 100))).toBe('group a inner c b d');
  expect(insertLayer(nodes, 'd', node!, 'inside', 100)[1]).toMatchObject({
    id: 'd',
    children: [{ id: 'b' }],
    chartOpen: true,
  });
  // An unknown target gives back the same list, not a copy.
  expect(insertLayer(nodes, 'nowhere', node!, 'after', 100)).toBe(nodes);
  expect(before).toEqual(tree());
  // d lies outside the changed branch, so old and new tree share it.
  expect(nodes[1]).toBe(before[1]);
});
