import { expect, test } from 'vitest';
import { type ResourceNode, ROOT_KEY } from '../../shell/ui/resource/resourceNode';
import { buildPortalMoveCommand, type DropEvent, HOME_PAGES, isAllowedDrop, moveNodeInTree } from './move';

const entry = (key: string): ResourceNode => ({ key, id: key, title: key, type: 'entry' });
const folder = (id: string, children?: ResourceNode[], key = `sub_${id}`): ResourceNode => ({
  ...{ key, id, title: id, type: 'folder', children },
});
/** Folder 7 stands beside entry 7, and after "upper" and before "lower". */
const tree = [
  folder('pages', [entry('home')], HOME_PAGES),
  folder(
    'root',
    [
      folder('upper', [entry('u')]),
      ...'ABCD'.split('').map(entry),
      folder('7', [entry('7')]),
      entry('12'),
      folder('lower', [entry('l')]),
    ],
    ROOT_KEY,
  ),
];
const siblings = tree[1]!.children!;

const drop = (dragged: string, target: string, place: 'inside' | 'before' | 'after'): DropEvent => {
  const index = siblings.findIndex(({ key }) => key === target);
  return {
    dragNode: { key: dragged },
    node: { key: target, pos: `0-1-${index}` },
    dropToGap: place !== 'inside',
    dropPosition: place === 'before' ? index - 1 : place === 'after' ? index + 1 : index,
  };
};
const order = (event: DropEvent): string => {
  const { targetParent, beforeNode } = buildPortalMoveCommand(tree, event)!;
  const moved = moveNodeInTree(tree, event.dragNode.key, targetParent.key, beforeNode?.key);
  const find = (nodes: readonly ResourceNode[]): ResourceNode | undefined =>
    nodes.map((node) => (node.key === targetParent.key ? node : find(node.children ?? []))).find(Boolean);
  return find(moved)!
    .children!.map(({ key }) => key)
    .join(' ');
};

test.each<[string, string, Parameters<typeof drop>[2], string]>([
  ['A', 'C', 'after', 'sub_upper B C A D sub_7 12 sub_lower'],
  ['D', 'A', 'before', 'sub_upper D A B C sub_7 12 sub_lower'],
  // What would change nothing goes one step past its neighbour.
  ['C', 'B', 'after', 'sub_upper A C B D sub_7 12 sub_lower'],
  ['B', 'C', 'before', 'sub_upper A C B D sub_7 12 sub_lower'],
  // Into a folder above it goes first, into one below it last.
  ['A', 'sub_upper', 'inside', 'A u'],
  ['A', 'sub_lower', 'inside', 'l A'],
  ['12', 'sub_7', 'inside', '12 7'],
  ['7', 'sub_7', 'after', 'sub_upper A B C D sub_7 7 12 sub_lower'],
])('%s dropped at %s, %s: %s', (dragged, target, place, expected) =>
  expect(order(drop(dragged, target, place))).toBe(expected),
);

test.each<[string, string, number, boolean]>([
  ['A', 'sub_7', 0, true],
  ['A', '12', 1, true],
  ['A', '12', 0, false],
  ['A', 'A', 1, false],
  ['A', ROOT_KEY, 0, true],
  ['A', ROOT_KEY, 1, false],
  ['sub_7', '7', 1, false],
  ['7', 'sub_7', 0, true],
  ['home', 'A', 1, false],
  ['A', 'home', 1, false],
  ['A', HOME_PAGES, 0, false],
  [ROOT_KEY, 'sub_7', 0, false],
])('%s at %s (%i) is allowed: %s', (dragged, target, dropPosition, allowed) =>
  expect(isAllowedDrop(tree, { dragged, target, dropPosition })).toBe(allowed),
);
