/*
 * Checks filtering, sorting and watermarks of the sheet tree on small trees built by hand. Results
 * are flattened to text or pairs, so that one expected value covers a whole tree.
 */
import { expect, test } from 'vitest';
import type { DataAssetFolder } from '../../../services/dataAsset';
import { filterResources, type ResourceNode } from '../../../shell/ui/resource/resourceNode';
import { sortTree } from '../../../shell/ui/resource/sortTree';
import { isWantedNode, NO_FILTER, type TreeFilter } from './filter';
import { toSheetTree } from './sheetTree';

const sheet = (title: string, datasetType: number, more = {}): ResourceNode => ({
  key: title,
  title,
  type: 'datasheet',
  datasetType,
  ...more,
});
/**
 * Without children the field is undefined rather than an empty array, so an empty folder prints as
 * its bare name.
 */
const folder = (title: string, ...children: ResourceNode[]): ResourceNode => ({
  key: `sub_${title}`,
  title,
  type: 'folder',
  children: children.length ? children : undefined,
});
const tree = [
  folder(
    '全部',
    sheet('订单', 1, { note: 'SALES' }),
    folder('销售', sheet('Sales', 2), sheet('目标', 1)),
    folder('空'),
  ),
];

/**
 * Writes a node as its title with its children in brackets, for example 销售(Sales,目标).
 */
const text = ({ title, children }: ResourceNode): string => title + (children ? `(${children.map(text).join()})` : '');

// Case is ignored, so 'sales' finds the note SALES and the title Sales. The kind filter drops
// sheets only, which is why the empty folder stays under 'sql'.
test.each<[string, Partial<TreeFilter>, string]>([
  ['', {}, '全部(订单,销售(Sales,目标),空)'],
  ['', { kind: 'sql' }, '全部(订单,销售(目标),空)'],
  ['sales', {}, '全部(订单,销售(Sales))'],
  ['sales', { field: 'name' }, '全部(销售(Sales))'],
  ['sales', { field: 'note' }, '全部(订单)'],
  ['销售', { field: 'name' }, '全部(销售)'],
  ['nothing', {}, ''],
])('"%s" with %j leaves %s', (search, change, left) => {
  const filter = { ...NO_FILTER, ...change };
  expect(
    filterResources(tree, (node) => isWantedNode(node, search, filter))
      .map(text)
      .join(),
  ).toBe(left);
});

test('names sort by the Chinese collation, folders first', () => {
  const nodes = [folder('全部', sheet('中', 1), sheet('安', 1), folder('周'), folder('安'))];
  expect(sortTree(nodes, 'name').map(text)).toEqual(['全部(安,周,安,中)']);
  // With no order the very same array comes back, not an equal copy.
  expect(sortTree(nodes, 'none')).toBe(nodes);
});

test('a sheet has the watermark of the nearest folder that has one', () => {
  const folderOf = (id: number, watermark: number | { id?: number } | null, ...subs: DataAssetFolder[]) => ({
    id,
    name: '',
    watermark,
    subs,
    datasheets: [{ id: id * 10, name: String(id) }],
  });
  // Folder 2 has none and takes 7 from folder 1; folder 3 brings its own 8; folder 4 has an object
  // without an id, so it takes 8.
  const root = folderOf(1, 7, folderOf(2, null, folderOf(3, { id: 8 }, folderOf(4, {}))));
  const watermarksOf = ({ title, type, watermark, children }: ResourceNode): unknown[] => [
    ...(type === 'datasheet' ? [[title, watermark]] : []),
    ...(children ?? []).flatMap(watermarksOf),
  ];
  expect(Object.fromEntries(watermarksOf(toSheetTree(root)) as [])).toEqual({ 1: 7, 2: 7, 3: 8, 4: 8 });
});
