/*
 * These tests check how ranges are nested into a group, stored by name, found again and drawn.
 * Small helpers turn names such as "C3:E6" into ranges and reduce a result to its labels, so a
 * case can state a whole nesting in one line. The adding cases go through organization, which
 * first compares the selection with the other groups and only then places it in the current one.
 * Several cases share the same constant ranges, so the code under test must return new lists and
 * leave its input alone.
 */
import { beforeEach, expect, test } from 'vitest';
import type { CellArea, DataGroup, GroupRange } from '../../../contracts/sheet';
import { parseRange } from '../../../kernel/cells/addresses';
import { setConfig } from '../../../widgets/base/config';
import { LmMessage } from '../../../widgets/message/LmMessage';
import { sheetOf } from '../fixtures';
import { DataProxy } from '../model/DataProxy';
import { renderGroupBorders } from './borders';
import { createDefaultDataGroup } from './dataGroup';
import { organization } from './organize';
import { autoGroup, checkCellIsGroup, checkIsGroup, eachGroupConfig, formatGroup, TransformatGroup } from './ranges';

// The message is looked up in the whole document, so one left by an earlier case would be read as
// the answer to the next.
beforeEach(() => {
  LmMessage.destroy();
  setConfig({ language: 'zh' });
});

/**
 * Indexes count from zero and both ends are included: "C3:E6" becomes sri 2, sci 2, eri 5, eci 4.
 */
const area = (name: string): CellArea => {
  const { sr, sc, er, ec } = parseRange(name)!;
  return { sri: sr, sci: sc, eri: er, eci: ec };
};
const range = (name: string, children?: GroupRange[]): GroupRange => ({
  ...area(name),
  label: name.replace(':', '-'),
  ...(children && { children }),
});
/**
 * A range without children is its bare label, one with children a list headed by its label.
 */
const shape = (ranges: readonly GroupRange[]): unknown[] =>
  ranges.map(({ label, children = [] }) => (children.length > 0 ? [label, ...shape(children)] : label));
const group = (name: string, ...manger: GroupRange[]): DataGroup => ({
  ...createDefaultDataGroup(name),
  group: { type: 2, manger },
});
const message = () => document.querySelector('.lm-message-text')?.textContent;

const nested = [range('B2:F9', [range('C3:E6')])];
const other = group('区域', range('H1:K9'));

// Against B2:F9 with C3:E6 in it, C4:D5 goes down two levels, while B2:F8 goes down one and then
// wraps C3:E6. An equal range counts as containing, so the new B2:F9 becomes the outer one. The
// last two cases have no ranges of their own: the refusal comes from the other group at H1:K9.
test.each<[string, GroupRange[], unknown, string]>([
  ['A1:C4', [], ['A1-C4'], '添加分组成功'],
  ['A1:G10', nested, [['A1-G10', ['B2-F9', 'C3-E6']]], '添加分组成功'],
  ['B2:F9', [range('B2:F9')], [['B2-F9', 'B2-F9']], '添加分组成功'],
  ['C4:D5', nested, [['B2-F9', ['C3-E6', 'C4-D5']]], '添加分组成功'],
  ['B2:F8', nested, [['B2-F9', ['B2-F8', 'C3-E6']]], '添加分组成功'],
  ['B11:F12', nested, [['B2-F9', 'C3-E6']], '与当前分组内的分组区域同级，请添加新的分组'],
  ['A1:C4', nested, [['B2-F9', 'C3-E6']], '与现有分组单元格冲突，请重新选择区域后再添加分组'],
  ['G1:H3', [], [], '选中分组区域与区域内分组出现交叉，请重新选择分组区域'],
  ['I2:J3', [], [], '该区域已存在于区域，可直接编辑区域，无需重复添加。'],
])('adding %s', (name, ranges, after, told) => {
  const before = structuredClone(ranges);
  const current = group('新', ...ranges);
  // The current group is in the list too and is skipped by its id; otherwise C4:D5 would be
  // refused as already belonging to a group.
  const added = organization({ ...area(name), w: 5 } as CellArea, ranges, {
    dataGroupList: [other, current],
    currentGroup: current,
  });
  expect(shape(added)).toEqual(after);
  expect(message()).toBe(told);
  expect(ranges).toEqual(before);
});

test('ranges are stored by name and read back unchanged', () => {
  const ranges = [{ ...range('B2:F9', [range('C3:E6')]), noagg: true, bgColor: '#fff' }];
  const stored = formatGroup(ranges);
  expect(stored).toMatchObject([{ position: 'B2:F9', noagg: true, children: [{ position: 'C3:E6' }] }]);
  // TransformatGroup reads the position only where sri is undefined, so stored ranges must not
  // keep their indexes.
  expect(stored[0]).not.toHaveProperty('sri');
  expect(TransformatGroup(stored)).toMatchObject(ranges);
});

test('groups are found by a cell, by the selection and by an equal range', () => {
  const data = new DataProxy().setData(sheetOf('Sales', [[], [], []]));
  // Row 2, column 2 is C3, which lies in B2:F9 but not in H1:K9.
  data.selector.set(2, 2);
  const groups = [other, group('新', ...nested)];
  expect(checkIsGroup(groups, data)).toBe(groups[1]);
  expect(checkIsGroup([other], data)).toBe(false);
  expect([checkCellIsGroup(groups, 0, 7)?.name, checkCellIsGroup(groups, 20, 0)]).toEqual(['区域', undefined]);
  expect([eachGroupConfig(area('C3:E6'), nested), eachGroupConfig(area('C3:E7'), nested)]).toEqual([true, false]);
  expect(createDefaultDataGroup('a').id).not.toBe(createDefaultDataGroup('b').id);
});

test('a sheet is grouped by what it uses and by the rows that show data', () => {
  const bound = { text: '', binding: { source: 'orders', field: 'city', role: 'detail' } };
  // The "x" stretches the used area to column C, and the two empty rows at the end don't count.
  // Only A2 is bound, so the inner range is that one row over the full width.
  const data = new DataProxy().setData(sheetOf('Sales', [['Title', '', 'x'], [bound], ['Total'], [], []]));
  expect(autoGroup({ sheet: { data, trigger: () => undefined } })).toMatchObject([
    { position: 'A1:C3', noagg: true, children: [{ position: 'A2:C2', noagg: true }] },
  ]);
});

test('the corners of groups are marked in the pane that they lie in', () => {
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width: 600, height: 300 });
  const context = canvas.getContext('2d')!;
  const view = { width: () => 600, height: () => 300 };
  const data = new DataProxy('', 0, { view, showBottombar: false, showPreviewToolbar: false });
  data.freeze = [2, 0];
  data.scrolly(100);
  const red = { borderColor: '#ff0000' };
  const groups = [
    group('a', { ...range('B1:B1'), ...red }, { ...range('B4:B4'), ...red }, { ...range('D9:D9'), ...red }),
  ];
  // The overlay hands out the test's own context, so the marks can be read back from its pixels.
  renderGroupBorders(groups, { sheet: { data, trigger: () => undefined, overlay: () => context } });
  // Looks at a square of 3 by 3 pixels, as a stroke one pixel wide may fall on either side of the
  // corner.
  const isMarked = (x: number, y: number) => {
    const { data: pixels } = context.getImageData(x - 1, y - 1, 3, 3);
    return pixels.some((value) => value > 0);
  };
  // Row 1 is frozen, row 4 is scrolled away under the frozen ones, row 9 has moved up.
  expect([isMarked(140, 25), isMarked(140, 25 + 75), isMarked(340, 25 + 200 - 100), isMarked(340, 25 + 200)]).toEqual([
    true,
    false,
    true,
    false,
  ]);
});
