import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../../widgets/base/leakCheck';
import type { TableBinding, TableDefinition, TableRows } from './contracts';
import { lmtable } from './index';
import type { OlderTable } from './OlderTable';

const field = (name: string, type: 2 | 3 = 3) =>
  ({ uuid: name, name, field: name, type }) as TableBinding['indexs'][number];
const binding: TableBinding = {
  indexs: [field('大区'), field('城市')],
  columns: [{ ...field('金额', 2), aggregate: 1 }],
};
const rows: TableRows = {
  columns: ['大区', '城市', '金额'],
  data: [
    ['华东', '上海', 30],
    ['华东', '杭州', 20],
    ['华南', '广州', 50],
    ['华南', '深圳', 5],
  ],
};

let place: HTMLElement;
const made: OlderTable[] = [];
beforeEach(() => {
  place = document.body.appendChild(document.createElement('div'));
  place.style.cssText = 'width: 600px; height: 300px';
});
afterEach(() => {
  for (const table of made.splice(0)) table.destroy();
  place.remove();
});

function open(type: 1 | 2 | 3, definition: TableDefinition = {}, given = rows): OlderTable {
  const table = lmtable(place, { type }, definition, given, binding);
  made.push(table);
  return table;
}
const textsOf = ({ sheet: { data } }: OlderTable) =>
  Array.from({ length: data.rows.len }, (_, row) =>
    Array.from({ length: data.cols.len }, (_, column) => data.getCell(row, column)?.text ?? '').join(' '),
  );

test('the three kinds of tables show their rows, groups and totals', () => {
  const total = { row: [{ column: '大区' }, { column: '总合计行' }] };
  expect(textsOf(open(1, { basic: { numberColumns: true, numberColumnsName: '序号' } })).slice(0, 3)).toEqual([
    '序号 大区 城市 金额',
    '1 华东 上海 30',
    '2 华东 杭州 20',
  ]);
  expect(textsOf(open(2, { total }))).toEqual([
    '大区 城市 金额',
    '华东 上海 30',
    ' 杭州 20',
    ' 小计 50',
    '华南 广州 50',
    ' 深圳 5',
    ' 小计 55',
    '总计  105',
  ]);
  const cross = textsOf(open(3));
  expect(cross[0]).toBe('城市 上海 杭州 广州 深圳');
  expect(cross.at(-1)).toMatch(/华南.*50/);
});

test('text of the data is never computed, and rows that can’t be read leave no old ones standing', () => {
  const table = open(1, {}, { ...rows, data: [['=1+1', '上海', 1]] });
  expect(table.sheet.data.getCell(1, 0)?.text).toBe('="=1+1"');
  vi.spyOn(console, 'error').mockImplementation(() => {});
  table.update(undefined, { columns: ['大区'], data: null as never });
  expect(textsOf(table)).toHaveLength(1);
});

test('pages have the rows that they should, and lead to the first one from numbers that there are none of', () => {
  const table = open(1, { basic: { pagination: { show: true, type: 1, size: 3 } } });
  expect(textsOf(table)).toHaveLength(4);
  table.turnTo(2);
  expect(textsOf(table)).toEqual(['大区 城市 金额', expect.stringContaining('深圳')]);
  table.turnTo(9);
  expect(textsOf(table)[1]).toContain('上海');
  const groups = open(2, { basic: { pagination: { show: true, type: 3 } } });
  groups.turnTo(2);
  expect(textsOf(groups)[1]).toContain('广州');
});

test('a header sorts and filters, unless a script does that itself', async () => {
  const table = open(1, { basic: { filter: true, sort: true } });
  const header = table.sheet.data.getCell(0, 2)!;
  table.sheet.trigger('icon-click', header, 0, 2, 'desc');
  expect(textsOf(table)[1]).toContain('广州');
  table.sheet.trigger('icon-click', table.sheet.data.getCell(0, 0)!, 0, 0, 'filter');
  await userEvent.click(page.getByText('华南 (2)'));
  await userEvent.click(page.getByRole('button', { name: /确\s?定|OK/ }));
  await expect.poll(() => textsOf(table)).toEqual(['大区 城市 金额', '华东 上海 30', '华东 杭州 20']);
  expect(table.isHeaderInUse(0, 0)).toBe(true);
  const heard = vi.fn();
  table.sheet.on('icon-click', heard);
  table.sheet.trigger('icon-click', header, 0, 2, 'asc');
  expect([heard.mock.calls.length, textsOf(table)[1]]).toEqual([1, '华东 上海 30']);
});

test('marked rows are those of a value, and a table that fits its place tells its end again and again', async () => {
  const table = open(1, { carousel: { open: true, scrollType: 2, interval: 300 } });
  expect(table.highLightRange({ name: '大区', value: '华南' }).map(({ sri }) => sri)).toEqual([3, 4]);
  const many = { ...rows, data: Array.from({ length: 60 }, (_, row) => ['华东', `城市${row}`, row]) };
  const finished = vi.fn();
  const long = open(1, { carousel: { open: true, scrollType: 1, speed: 400 } }, many);
  long.sheet.on('carouselFinished', finished);
  await expect.poll(() => finished.mock.calls.length).toBeGreaterThan(0);
});

test('tables that come and go leave nothing behind', async () => {
  await expectNoLeaks(() => {
    const table = lmtable(place, { type: 2 }, { basic: { pagination: { show: true, size: 2 } } }, rows, binding);
    table.update({ body: { height: 30 } });
    table.destroy();
  });
});

test('a saved table opens and closes its blocks, whose headings stay', () => {
  const table = open(1);
  const fold = { isOpen: false, row: 2, showRow: 1 };
  const cells = (text: string) => ({ cells: { 0: { text } } });
  const saved = {
    0: { cells: { 0: { text: '华东', fold } } },
    1: cells('上海'),
    2: cells('杭州'),
    3: cells('华南'),
    len: 4,
  };
  table.loadData({ name: 'sheet', rows: saved } as never);
  const { data } = table.sheet;
  const shown = () => [0, 1, 2, 3].filter((row) => !data.rows.isHide(row));
  expect(shown()).toEqual([0, 3]);
  data.setUnfolded(0, 0, true);
  expect(shown()).toEqual([0, 1, 2, 3]);
});
