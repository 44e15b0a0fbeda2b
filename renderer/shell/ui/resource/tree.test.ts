/*
 * Runs one small server folder through `toResourceTree` and the result through `filterResources`.
 * `outline` cuts nodes down to nested keys and titles, so one comparison covers both order and
 * nesting.
 */
import { expect, test } from 'vitest';
import { filterResources, type ResourceNode } from './resourceNode';
import { toResourceTree } from './toResourceTree';

/**
 * Folder 1 and form 1 share an id, told apart in `subs_sort` as "sub_1" and "1"; form 3 has no
 * place there.
 */
const root = {
  id: 9,
  name: '根目录',
  subs: [
    { id: 1, name: '销售', subs: [], forms: [{ id: 5, name: '报价单' }], create_time: '2026-01-01' },
    { id: 2, name: '库存', subs: [], create_time: '2026-01-02' },
  ],
  forms: [
    { id: 1, name: '报销单', status: 3, create_time: '2026-02-01' },
    { id: 3, name: '请假单', status: 0, create_time: '2026-03-01' },
  ],
  subs_sort: ['1', 'sub_2', 'sub_1'],
};
const outline = ({ key, title, children }: ResourceNode): unknown => [key, title, ...(children ?? []).map(outline)];

test('a folder and a form with one id are two nodes, each in the place that the user gave it', () => {
  const fieldsOf = ({ status }: { status: number }) => ({ status });
  const tree = toResourceTree(root, { entities: 'forms', type: 'form', fieldsOf });
  expect(outline(tree)).toEqual([
    'all',
    '根目录',
    ['1', '报销单'],
    ['sub_2', '库存'],
    ['sub_1', '销售', ['5', '报价单']],
    ['3', '请假单'],
  ]);
  expect(tree.children?.[0]).toMatchObject({ id: 1, type: 'form', status: 3 });
  // Without a saved place, form 3 came last above; `newestFirst` puts it before the others.
  const newestFirst = toResourceTree(root, { entities: 'forms', type: 'form', newestFirst: true });
  expect(newestFirst.children?.[0]?.title).toBe('请假单');
});

test('a filter keeps what matches and the folders on the way there', () => {
  const tree = [toResourceTree(root, { entities: 'forms', type: 'form' })];
  // The space is trimmed; 销售 doesn't match but stays for its form 报价单.
  expect(filterResources(tree, ' 报').map(outline)).toEqual([
    ['all', '根目录', ['1', '报销单'], ['sub_1', '销售', ['5', '报价单']]],
  ]);
  expect(filterResources(tree, '没有')).toEqual([]);
  // The very same array, hence `toBe`.
  expect(filterResources(tree, '')).toBe(tree);
});
