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
  expect(rows.map(([id, ...rest]) => [Number(id), ...rest])).toEqual(expected);
});
