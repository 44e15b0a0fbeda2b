/*
 * Pins down how the text of a range is read or refused, how a new group gets its name, and how
 * nested areas are flattened and taken out.
 */
import { expect, test } from 'vitest';
import type { DataGroup, GroupRange } from '../../../contracts/sheet';
import { areaNodes, nextGroupName, validateCellRange, withoutArea } from './ranges';

// Rows and columns count from zero: `AB12` is row 11 and column 27. Spaces and small letters are
// accepted.
test.each([
  ['A1-C3', { valid: true, sri: 0, sci: 0, eri: 2, eci: 2 }],
  [' aa10 - AB12 ', { valid: true, sri: 9, sci: 26, eri: 11, eci: 27 }],
  [undefined, { message: '请输入有效的单元格范围' }],
  ['A1:C3', { message: '单元格范围必须包含连字符(-)' }],
  ['A1-B2-C3', { message: '单元格范围格式不正确，应为起始单元格-结束单元格' }],
  ['A0-C3', { message: '起始单元格 "A0" 格式不正确' }],
  ['A1-', { message: '结束单元格 "" 格式不正确' }],
  ['A5-C3', { message: expect.stringMatching(/^起始行/) }],
  ['C1-A3', { message: expect.stringMatching(/^起始列/) }],
])('the range %s', (text, checked) => {
  // Compares just the keys given, so a refusal is checked by its message.
  expect(validateCellRange(text)).toMatchObject(checked);
});

test('names of groups go on after the highest number', () => {
  const named = (...names: string[]) => nextGroupName(names.map((name) => ({ name }) as DataGroup));
  // After 1 and 3 comes 4; the gap at 2 is not filled.
  expect([named(), named('分组1', '分组3'), named('汇总', '分组2')]).toEqual(['分组1', '分组4', '分组3']);
});

test('an area takes those within it along', () => {
  const inner = { label: 'B' } as GroupRange;
  const outer = { label: 'A', children: [inner] } as GroupRange;
  const last = { label: 'C', children: [] } as unknown as GroupRange;
  expect(areaNodes([outer, last]).map(({ area, depth }) => area.label + depth)).toEqual(['A0', 'B1', 'C0']);
  expect(withoutArea([outer, last], outer)).toEqual([last]);
  // The parent stays, with an empty `children`.
  expect(withoutArea([outer, last], inner)).toEqual([{ label: 'A', children: [] }, last]);
});
