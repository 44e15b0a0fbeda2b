/*
 * Checks the order of mixed values, numbered names, positions, records and rows. Lists are sorted
 * in place, so a result can be read from the list itself.
 */
import { expect, test } from 'vitest';
import { strUtils } from './textOrder';

test('numbers come before texts, and Chinese texts last in the order of their pinyin', () => {
  const sorted = ['张三', 'b', 10, '阿姨', 'B', null, 9, '李四', '2', 2000, '1,250'];
  strUtils.sort(sorted, true);
  expect(sorted).toEqual([null, '2', 9, 10, '1,250', 2000, 'B', 'b', '阿姨', '李四', '张三']);
  // Descending turns the whole comparison round, so the empty value goes last too.
  strUtils.sort(sorted, false);
  expect(sorted).toEqual(['张三', '李四', '阿姨', 'b', 'B', 2000, '1,250', 10, 9, '2', null]);
});

test('numbered names come in the order of their numbers', () => {
  // Leading digits still count as Chinese text here; compared by characters, 10月 would come before
  // 9月.
  const names = ['10月', '第10周', '9月', '1月', '第2周', '12月'];
  expect(strUtils.sort(names, true)).toEqual(['1月', '9月', '10月', '12月', '第2周', '第10周']);
});

test('positions, records and rows are sorted by what they hold', () => {
  // The result holds positions: `a` stands at 1, `b` at 2, `c` at 0.
  expect(strUtils.sortIndex([0, 1, 2], ['c', 'a', 'b'], true)).toEqual([1, 2, 0]);
  expect(strUtils.sort([{ value: 2 }, { value: 1 }], true, true)).toEqual([{ value: 1 }, { value: 2 }]);
  expect(
    strUtils.sortArrIndex(
      [
        [1, 'x'],
        [3, 'y'],
        [2, 'z'],
      ],
      2,
    ),
  ).toEqual([
    [3, 'y'],
    [2, 'z'],
    [1, 'x'],
  ]);
});
