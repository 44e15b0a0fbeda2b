/*
 * Checks how joinRows merges a new workbook into stored rows, from plain replacement to keys with
 * several lines and workbooks that lack a column. Most cases pass small tables and compare whole
 * results, so the order of rows counts as well.
 */
import { expect, test } from 'vitest';
import type { Cell } from '../store';
import { joinRows } from './joinRows';

const COLUMNS = ['单号', '门店', '金额'];
const stored = {
  columns: COLUMNS,
  data: [
    [1, '徐汇', 10],
    [2, '南屏', 20],
  ] as Cell[][],
};
/** Without the stores, and with a number written as a text. */
const added = {
  columns: ['金额', '单号'],
  data: [
    [25, '2'],
    [30, 3],
  ] as Cell[][],
};

// Each case gives update_type, pk_update_type and the expected rows. The workbook has no stores,
// so null stands there unless a stored row with the same key lends its own.
test.each([
  [
    'replace',
    0,
    0,
    [
      [2, null, 25],
      [3, null, 30],
    ],
  ],
  [
    'add and update',
    2,
    0,
    [
      [1, '徐汇', 10],
      [2, '南屏', 25],
      [3, null, 30],
    ],
  ],
  [
    'add what is new',
    2,
    1,
    [
      [1, '徐汇', 10],
      [2, '南屏', 20],
      [3, null, 30],
    ],
  ],
  [
    'update what is there',
    2,
    2,
    [
      [1, '徐汇', 10],
      [2, '南屏', 25],
    ],
  ],
  [
    'add',
    3,
    0,
    [
      [1, '徐汇', 10],
      [2, '南屏', 20],
      [2, null, 25],
      [3, null, 30],
    ],
  ],
])('the rows of a new workbook %s', (_name, update_type, pk_update_type, expected) => {
  const rows = joinRows(COLUMNS, stored, added, { update_type, pk_update_type, primary_key: '单号' });
  // An updated row takes its key from the workbook, where it is the text "2", so ids are compared
  // as numbers.
  expect(rows.map(([id, ...rest]) => [Number(id), ...rest])).toEqual(expected);
});

test('lines of one order stay apart, and codes that look like one number', () => {
  const columns = ['单号', '科目', '金额'];
  const lines = (...data: Cell[][]) => ({ columns, data });
  const join = (primary_key: string, before: Cell[][], after: Cell[][]) =>
    joinRows(columns, lines(...before), lines(...after), { update_type: 2, primary_key });
  const next: Cell[][] = [
    ['A', 'x', 3],
    ['A', 'y', 4],
    ['B', 'z', 5],
    ['B', 'z', 6],
  ];
  // Both new lines of A stand where its first old line was, C stays, and the two equal keys of B
  // are added at the end without being merged.
  expect(
    join(
      '单号',
      [
        ['A', 'x', 1],
        ['A', 'y', 2],
        ['C', 'x', 9],
      ],
      next,
    ),
  ).toEqual([...next.slice(0, 2), ['C', 'x', 9], ...next.slice(2)]);
  // The stored code is a text, so the column isn't compared as numbers and the two codes remain
  // different keys.
  expect(join('科目', [['A', '6602.1', 1]], [['A', '6602.10', 2]])).toHaveLength(2);
});

test('one row for an order changes what it names in all its lines, which stay where they are', () => {
  const columns = ['单号', '商品', '状态'];
  const line = (id: number | null, product: string, state: string | null): Cell[] => [id, product, state];
  const before = [line(1, 'x', null), line(2, 'y', null), line(1, 'z', null), line(null, '合计', null)];
  const data: Cell[][] = [['1', '已发货']];
  // The second round sends the same line twice: as many lines as order 1 has, and all alike, so it
  // is still clear what each gets.
  for (const shipped of [data, [...data, ...data]]) {
    const added = { columns: ['单号', '状态'], data: shipped };
    const rows = joinRows(columns, { columns, data: before }, added, { update_type: 2, primary_key: '单号' });
    // The order number is left out, because changed lines now hold it as the text "1".
    expect(rows.map(([, ...rest]) => rest)).toEqual([
      ['x', '已发货'],
      ['y', null],
      ['z', '已发货'],
      ['合计', null],
    ]);
  }
});

test('a workbook that lacks a column is refused only where nobody can tell which line of an order changes', () => {
  const columns = ['单号', '商品', '备注'];
  const before: Cell[][] = [
    [1, 'x', 'a'],
    [1, 'y', 'b'],
    [2, 'z', 'c'],
  ];
  const join = (...data: Cell[][]) =>
    joinRows(
      columns,
      { columns, data: before },
      { columns: columns.slice(0, 2), data },
      { update_type: 2, primary_key: '单号' },
    );
  // Key 2 has one line before and after, so "Z" replaces "z" and the remark "c" survives.
  expect(join([2, 'Z'])).toEqual([...before.slice(0, 2), [2, 'Z', 'c']]);
  // The join reads this array at each call, so the change holds for all the checks below.
  before[2]![1] = '6602.10';
  expect(join([2, '6602.1'])).toEqual([...before.slice(0, 2), [2, '6602.1', 'c']]);
  const refusal = '主键“1”有多行，而文件缺少“备注”，无法确定更新哪一行';
  // Order 1 has the different lines x and y, so a single new line can't tell which remark belongs
  // to it.
  expect(() => join([1, 'y'])).toThrow(refusal);
  expect(() => join([1, 'y'], [1, 'X'])).toThrow(refusal);
  // Here one stored line meets two new ones, which is refused even though those are alike.
  expect(() => join([2, 'z'], [2, 'z'])).toThrow('主键“2”有多行');
  // As a file of the year so far, which has the orders of last month once more.
  expect(join(['1', 'y'], [1, 'x'], [3, 'w'], [3, 'v'])).toEqual([...before, [3, 'w', null], [3, 'v', null]]);
});
