/*
 * Checks where a dragged node lands and which drops are refused, on a fixed tree with the home
 * pages beside the root folder. Landing places are tested by building the command and applying it
 * to the tree, so both steps must agree on what "before" means. The results are compared as the
 * order of keys in the receiving folder.
 */
import { expect, test } from 'vitest';
import { findResource, type ResourceNode, ROOT_KEY } from '../../shell/ui/resource/resourceNode';
import type { TreeDrop } from '../../shell/ui/resource/useRowDrag';
import { buildPortalMoveCommand, HOME_PAGES, isAllowedDrop, moveNodeInTree } from './move';

const entry = (key: string): ResourceNode => ({ key, id: key, title: key, type: 'entry' });
/**
 * The two top folders pass their own key, since the code under test recognises the home pages by
 * it.
 */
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

type Place = TreeDrop['place'];

/** The children of the folder into which something was moved. */
const order = (drop: TreeDrop): string => {
  // Refused drops have no place in this table: without a command the destructuring throws and the
  // case fails.
  const { targetParent, beforeNode } = buildPortalMoveCommand(tree, drop)!;
  const moved = moveNodeInTree(tree, drop.dragged, targetParent.key, beforeNode?.key);
  return findResource(moved, targetParent.key)!
    .children!.map(({ key }) => key)
    .join(' ');
};

// In the third case C already stands between B and D, so "after B" would change nothing and C goes
// before B instead. In the last, entry 7 comes from within folder 7, so it has no old place among
// the new siblings and simply lands before 12.
test.each<[string, string, Place, string]>([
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
  expect(order({ dragged, target, place })).toBe(expected),
);

// A drop beside the root fails because the root has no parent; folder 7 beside entry 7 fails
// because the folder lies on the path to its own target.
test.each<[string, string, Place, boolean]>([
  ['A', 'sub_7', 'inside', true],
  ['A', '12', 'after', true],
  ['A', '12', 'inside', false],
  ['A', 'A', 'after', false],
  ['A', ROOT_KEY, 'inside', true],
  ['A', ROOT_KEY, 'after', false],
  ['sub_7', '7', 'after', false],
  ['7', 'sub_7', 'inside', true],
  ['home', 'A', 'after', false],
  ['A', 'home', 'after', false],
  ['A', HOME_PAGES, 'inside', false],
  [ROOT_KEY, 'sub_7', 'inside', false],
])('%s at %s, %s, is allowed: %s', (dragged, target, place, allowed) =>
  expect(isAllowedDrop(tree, { dragged, target, place })).toBe(allowed),
);
