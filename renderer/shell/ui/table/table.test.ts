/*
 * Tables of cases pin down the pure functions behind the grid, without drawing anything: which
 * columns show, what field a column sorts by, which actions go into the menu, where drawn rows may
 * be cut and how wide columns become. Each case feeds plain objects to one function and compares
 * the result, so no state passes between tests.
 */
import { expect, test } from 'vitest';
import { filterColumnsByKeys, getColumnsScrollX, getLeafColumns, normalizeVisibleColumnKeys } from './columns';
import { drawnWidths, type GridColumn, sortFieldOf } from './gridColumns';
import { uncutPlace } from './mergedCells';
import { partitionActions } from './TableAction';

/**
 * One leaf has a text key, one a number and one none, so that the filter below must find the last
 * by its place: `1.1` is the second child of the second column.
 */
const columns = [{ key: 'name', width: 200 }, { key: 'group', children: [{ key: 'a' }, { width: '20%' }] }, { key: 7 }];

// `allKeys` is a, b, c in each case. A locked key outside it, like x, is dropped, and locked c
// comes on top of the two that `minVisibleCount` asks for.
test.each([
  ['the choice, in column order', { requestedKeys: ['c', 'a'] }, ['a', 'c']],
  ['keys that are gone drop out', { requestedKeys: ['x', 'b'] }, ['b']],
  ['locked columns always show', { requestedKeys: ['b'], lockedKeys: ['a', 'x'] }, ['a', 'b']],
  ['nothing left: the defaults', { requestedKeys: ['x'], defaultVisibleKeys: ['c', 'b'] }, ['b', 'c']],
  ['no defaults either: the first column', { defaultVisibleKeys: ['x'] }, ['a']],
  ['the first ones and the locked', { lockedKeys: ['c'], minVisibleCount: 2 }, ['a', 'b', 'c']],
  ['a locked column is enough', { lockedKeys: ['c'] }, ['c']],
  ['too few, and no way back', { requestedKeys: ['x'], defaultVisibleKeys: ['a'], fallbackToDefault: false }, []],
])('visible columns: %s', (_name, choice, expected) => {
  expect(normalizeVisibleColumnKeys({ allKeys: ['a', 'b', 'c'], ...choice })).toEqual(expected);
});

test('columns are filtered by their leaves, numbers and places included', () => {
  expect(getLeafColumns(columns).map(({ key }) => key)).toEqual(['name', 'a', undefined, 7]);
  expect(filterColumnsByKeys(columns, new Set(['1.1', '7']))).toEqual([
    { key: 'group', children: [{ width: '20%' }] },
    { key: 7 },
  ]);
  expect(filterColumnsByKeys(columns, new Set(['name']))).toEqual([columns[0]]);
  expect(getColumnsScrollX({ columns: [{ width: 200 }, {}] })).toBe(424);
});

// A forced action doesn't use up one of the two direct places: four actions with one forced give 3
// and 1, not 2 and 2.
test.each<[string, Parameters<typeof partitionActions>[0], number[]]>([
  ['four plain ones', [{}, {}, {}, {}], [2, 2]],
  ['one that always shows', [{}, {}, {}, { forceDirect: true }], [3, 1]],
  ['those that draw or open something count too', [{ render: () => null }, { detailPopover: {} }, {}], [2, 1]],
])('actions in the row and in the menu: %s', (_name, actions, [direct, overflow]) => {
  const parts = partitionActions(actions);
  expect([parts.directActions.length, parts.overflowActions.length]).toEqual([direct, overflow]);
});

test.each<[GridColumn<{ name: string; user: object }>, string]>([
  [{ key: 'owner', dataIndex: 'name' }, 'name'],
  [{ key: 'owner', dataIndex: ['user', 'name'] }, 'user__name'],
  [{ key: 'owner' }, 'owner'],
  [{ key: 'owner', dataIndex: 'name', sortField: 'owner_id' }, 'owner_id'],
])('column %o is sorted by %s', (column, field) => {
  expect(sortFieldOf(column)).toBe(field);
});

test.each([
  ['between two merged cells', 3, 1, 3],
  ['up to where the merged cell begins', 5, -1, 3],
  ['down to where the next one begins', 5, 1, 6],
  ['not through a long one', 12, -1, 12],
  ['at the end of the rows', 20, 1, 20],
] as const)('drawn rows begin and end %s', (_name, index, step, place) => {
  // Merged cells begin at rows 0, 3 and 6 and cover 3, 3 and 14 rows. From 5 the nearest edges are
  // 3 and 6; from 12 the beginning is six rows back, and the place stays.
  const rows = Array.from({ length: 20 }, (_, row) => ({ rowSpan: row === 6 ? 14 : row < 6 && row % 3 === 0 ? 3 : 0 }));
  expect(uncutPlace([{ onCell: ({ rowSpan }) => ({ rowSpan }) }], rows, index, step, 4)).toBe(place);
});

test.each([
  ['grow into spare room', 920, {}, [256, 384, undefined, 100]],
  ['lose what no text needs', 650, {}, [152, 265, 131, 100]],
  ['cut the longest text, and no time', 520, {}, [90, 210, 120, 100]],
  ['cut no text where they scroll anyway', 480, {}, [90, 220, 120, 100]],
  ['stay as they were sized', 640, { isSized: true }, [200, 220, 120, 100]],
])('columns %s', (_name, room, first, expected) => {
  // The widths add up to 740. At 650, 90 px must go, shared by what each has beyond its text (110,
  // 80, 20): 200 - 47.1 gives 152. The fixed column keeps its 100.
  const leaves = [{ width: 200, ...first }, { width: 300 }, { width: 140 }, { width: 100, fixed: 'right' as const }];
  expect(drawnWidths(leaves, room, [90, 220, 120, 80])).toEqual(expected);
});
