/*
 * Checks the rules of the analysis tree against one small fixture: which nodes a search keeps,
 * when a folder may be deleted, where a dragged node lands, and how a report's kind is told. The
 * fixture goes through toResourceTree first, so the tests see the same node shape and keys as the
 * helpers do.
 */
import { expect, test } from 'vitest';
import { filterResources, type ResourceNode } from '../../shell/ui/resource/resourceNode';
import { toResourceTree } from '../../shell/ui/resource/toResourceTree';
import type { TreeDrop } from '../../shell/ui/resource/useRowDrag';
import { folderAfterDrop, hidesItsKind, isWantedNode, kindOf, mayEmpty, NO_FILTER, TREE, withSeen } from './tree';

const report = (id: number, type: number, more: object = {}) => ({ id, name: `r${id}`, type, ...more });
/**
 * Folder 2 and report 2 share a number on purpose: their keys are "sub_2" and "2". The root mixes
 * both in subs_sort, which puts the report first and folder 3 before folder 2.
 */
const tree = [
  toResourceTree(
    {
      id: 1,
      name: 'root',
      subs: [
        { id: 2, name: 'Sales', subs: [], reports: [report(21, 3), report(22, 20, { note: '月报' })] },
        { id: 3, name: 'Web', subs: [{ id: 4, name: 'Inner', subs: [], reports: [] }], reports: [report(31, 30)] },
      ],
      reports: [report(2, 1)],
      subs_sort: [2, 'sub_3', 'sub_2'],
    },
    TREE,
  ),
];
const keys = (nodes: readonly ResourceNode[]): unknown[] =>
  nodes.flatMap(({ key, children }) => [key, ...keys(children ?? [])]);

// Report 31 has type 30, which neither "5" nor "6" lists, so it shows only under "4". "R2" matches
// r2 and r21 regardless of case; r22 matches too but falls out by its type, 20.
test.each([
  ['', '4', ['all', '2', 'sub_3', 'sub_4', '31', 'sub_2', '21', '22']],
  ['', '5', ['all', '2', 'sub_2', '21']],
  ['', '6', ['all', 'sub_2', '22']],
  ['月报', '4', ['all', 'sub_2', '22']],
  ['R2', '5', ['all', '2', 'sub_2', '21']],
] as const)('"%s" of the kind %s shows %j', (search, kind, shown) => {
  const isWanted = (node: ResourceNode) => isWantedNode(node, search, { ...NO_FILTER, kind });
  expect(keys(filterResources(tree, isWanted))).toEqual(shown);
});

test('a folder is deleted only by who may delete all that is in it, also what he does not see', () => {
  // Hides report 22, so Sales is marked, and the root through it. Sales then can't be emptied even
  // by somebody who may delete everything he sees.
  const seen = withSeen(tree[0]!, (one) => one.reportType !== 20);
  const [, web, sales] = seen.children!; // sorted as the server says
  expect([web, sales].map((one) => one?.hidesReports)).toEqual([undefined, true]);
  expect(seen.hidesReports).toBe(true);
  expect([web, sales].map((one) => mayEmpty(one!, () => true))).toEqual([true, false]);
  expect(mayEmpty(web!, (one) => one.reportType !== 30)).toBe(false);
});

// Dropping inside a folder puts the node first; "inside" report 22 means behind it in its folder.
// A folder can't go into itself, nor a node onto itself.
test.each<[TreeDrop, [unknown, unknown[]] | undefined]>([
  [{ dragged: '21', target: '2', place: 'after' }, ['all', ['2', '21', 'sub_3', 'sub_2']]],
  [{ dragged: 'sub_2', target: '2', place: 'before' }, ['all', ['sub_2', '2', 'sub_3']]],
  [{ dragged: '2', target: 'sub_2', place: 'inside' }, ['sub_2', ['2', '21', '22']]],
  [{ dragged: '2', target: '22', place: 'inside' }, ['sub_2', ['21', '22', '2']]],
  [{ dragged: 'sub_2', target: '21', place: 'after' }, undefined],
  [{ dragged: '21', target: '21', place: 'before' }, undefined],
])('after %j the order is %j', (drop, expected) => {
  const after = folderAfterDrop([tree[0]!], drop);
  expect(after && [after.folder.key, after.subs_sort]).toEqual(expected);
});

test('only a list that says so tells an ad-hoc analysis from a dashboard', () => {
  const [node] = toResourceTree({ id: 1, name: '', reports: [report(5, 3)] }, TREE).children!;
  expect([hidesItsKind(node!), kindOf(node!)]).toEqual([true, 'dashboard']);
  const said = toResourceTree({ id: 1, name: '', reports: [report(5, 3, { analysis_mode: 'ad_hoc' })] }, TREE);
  expect([hidesItsKind(said.children![0]!), kindOf(said.children![0]!)]).toEqual([false, 'adHoc']);
});
