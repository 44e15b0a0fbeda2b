import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { BoundField, WarningRule } from '../../../contracts/widget';
import { expectNoLeaks } from '../../../widgets/base/leakCheck';
import { field, tableOf } from '../../table/testTable';
import type { PanelContext } from '../contracts';
import '../index';
import { setLang } from '../toolkit';
import { conditionText, effectText } from './summary';
import { editWarnings } from './WarnDialog';

const columns: BoundField[] = [
  { uuid: 'amount', name: '金额', type: 2, aggregate: 'sum' },
  { uuid: 'most', name: '金额', type: 2, aggregate: 'max' },
];
const indexs: BoundField[] = [
  { uuid: 'region', name: '大区', type: 3 },
  { uuid: 'day', name: '日期', type: 1 },
];
const contextOf = (type: string) =>
  ({
    chart: { type },
    fields: () => ({ indexs, columns, selectors: [], filters: [], tooltips: [] }),
  }) as unknown as PanelContext;

beforeEach(() => setLang('zh'));
afterEach(() => setLang('zh'));

const rule = (color: string): WarningRule => ({
  conditions: [{ logic: 1, params: [{ column: '金额(sum)', data_type: 2, type: 5, value: 9, logic: 1 }] }],
  styleEffect: { type: 2, color },
});
const colours = (rules: readonly WarningRule[] | null) => rules?.map(({ styleEffect }) => styleEffect?.color).join();

/** The dialog on top. */
const dialog = () => [...document.querySelectorAll<HTMLElement>('.lm-modal-open')].at(-1)!;
const press = (name: string) =>
  userEvent.click([...dialog().querySelectorAll('button')].find(({ textContent }) => textContent === name)!);
const closed = () => expect.poll(() => document.querySelector('.lm-modal-root')).toBeNull();

async function choose(holder: Element, label: string) {
  await userEvent.click(holder.querySelector('.lm-select')!);
  const list = [...document.querySelectorAll('.lm-select-dropdown:not([hidden]) .lm-select-item')];
  await userEvent.click(list.find(({ textContent }) => textContent === label)!);
}

test.each([
  ['the active first one', 0, 0, 'b,c', 'b'],
  ['one before the active one', 2, 0, 'b,c', 'c'],
  ['the active last one', 2, 2, 'a,b', 'b'],
  ['one behind the active one', 0, 1, 'a,c', 'a'],
])('a deleted rule leaves the others as they were: %s', async (_case, active, deleted, left, shown) => {
  const answer = editWarnings({
    rules: ['a', null, 'b', 'c'].map((color) => (color === null ? null : rule(color))),
    context: contextOf('Bar'),
    changed: () => {},
  });
  const tabs = () => [...dialog().querySelectorAll<HTMLElement>('[role=tab]')];
  await userEvent.click(tabs()[active]!);
  await userEvent.click(tabs()[deleted]!.parentElement!.querySelector('.lm-icon-button')!);
  expect(tabs().map(({ textContent }) => textContent)).toEqual(['条件1', '条件2']);
  expect(dialog().querySelector('[role=tabpanel]')!.textContent).toContain(`颜色：${shown}`);
  await press('确定');
  expect(colours(await answer)).toBe(left);
  await closed();
});

test('a new rule gets conditions on any field and a look, which the preview follows; cancelling takes all back', async () => {
  await expectNoLeaks(async () => {
    const changed = vi.fn<(rules: WarningRule[]) => void>();
    const answer = editWarnings({ rules: [], context: contextOf('BaseTable'), changed });
    await press('添加条件');
    expect(changed).toHaveBeenLastCalledWith([
      { name: '条件1', scope: 'cell', conditions: [], styleEffect: { type: 2, color: '#4e89fb' } },
    ]);
    await press('编辑条件');
    await choose(dialog().querySelector('[data-cell=column]')!, '金额(最大值)');
    await userEvent.fill(dialog().querySelector('[data-cell=value] input')!, '5');
    const [tried] = changed.mock.lastCall![0];
    const condition = { column: '金额(max)', showName: '金额(最大值)', data_type: 2, type: 1, value: 5, logic: 1 };
    expect(tried!.conditions).toEqual([{ logic: 1, params: [condition] }]);
    await press('取消');
    await expect.poll(() => changed.mock.lastCall![0][0]!.conditions).toEqual([]);
    await press('编辑效果');
    const setting = (name: string) =>
      [...dialog().querySelectorAll('.lmchart-row')].find((row) => row.textContent!.startsWith(name))!;
    await userEvent.click(setting('小数位').querySelector('[role=switch]')!);
    await choose(setting('小数位'), '5位');
    await press('确定');
    await press('确定');
    const [stored] = (await answer)!;
    const { tableWarn } = stored!.styleEffect!;
    expect(Object.keys(tableWarn!)).toHaveLength(12);
    expect(tableWarn).toMatchObject({
      decimal: { isOpen: true, value: 15 },
      textStyle: { isOpen: true, value: { color: '#4e89fb' } },
      prefix: { isOpen: false, value: null },
    });
    await closed();
    const cancelled = editWarnings({ rules: [stored!], context: contextOf('BaseTable'), changed });
    await press('清空所有条件');
    await press('取消');
    expect(await cancelled).toBeNull();
    await closed();
  });
});

const above = { column: 'a', data_type: 2, type: 3, value: 4 };
const bold = { font: { name: 'serif', size: 20, bold: true }, underline: true, color: '#ff0000', align: 'right' };
test.each<[string, object]>([
  [
    'in a filter',
    { filter: { logic: 2, params: [{ params: [above] }, { params: [{ ...above, type: 1, value: 1 }] }] } },
  ],
  ['as plain conditions', { params: [above, { ...above, type: 5, value: 9 }] }],
  ['by older codes', { conditions: [{ field: 'a', compareType: 103, value: 4 }] }],
])('a table marks the same cells after its rule was opened, where its conditions stand %s', async (_, conditions) => {
  const before = { ...conditions, stylesConfig: { ...bold, bgcolor: '#00ff00' }, scope: 'cell' } as WarningRule;
  const fields = { indexs: [], columns: [{ uuid: 'a', name: 'a', type: 2 }], selectors: [], filters: [], tooltips: [] };
  const context = { ...contextOf('BaseTable'), fields: () => fields } as unknown as PanelContext;
  const answer = editWarnings({ rules: [before], context, changed: () => {} });
  expect(dialog().querySelector('[role=tabpanel]')!.textContent).toMatch(/a \(数字\) 大于 4.*背景色：#00ff00/s);
  await press('确定');
  const looks = (warn: readonly WarningRule[]) =>
    tableOf('BaseTable', {
      rows: [1, 2, 5, 10].map((value) => [value]),
      measures: [field('a', { type: 2, warn } as never)],
    }).rows.map((row) => row.cell(0).style);
  const marked = looks([before]);
  expect(new Set(marked.map(({ backgroundColor }) => backgroundColor)).size).toBe(2);
  expect(looks((await answer)!)).toEqual(marked);
  await closed();
});

test('rules are told in words, in the language of whoever reads them', () => {
  const conditions = [
    {
      logic: 1,
      params: [
        { column: '大区', showName: '大区', data_type: 3 as const, type: 1, value: '华东', logic: 2 },
        { column: '金额(sum)', data_type: 2 as const, type: 8 },
      ],
    },
    {
      logic: 2,
      params: [{ column: '日期', data_type: 1 as const, type: 4, date_type: 2, date_dynamic_value: '$(2)' }],
    },
  ];
  const fields = [...indexs, ...columns];
  expect(conditionText(conditions, fields)).toBe(
    '大区 (文本) 等于 华东\n    或者 金额(求和) (数字) 不为空\n或者\n    日期 (日期) 大于等于 动态日期 (本月初)',
  );
  expect(conditionText([], fields)).toBe('');
  const on = (value: unknown) => ({ isOpen: true, value });
  const tableWarn = {
    prefix: on('¥'),
    suffix: { isOpen: false, value: 'x' },
    decimal: on(15),
    textStyle: on({ fontSize: 14, fontWeight: 'bold', color: { mode: 'auto' } }),
  };
  expect(effectText({ tableWarn })).toBe('字体大小：14；字体样式：加粗; 小数位：5位; 添加前缀：¥');
  setLang('en');
  expect(conditionText(conditions.slice(0, 1), fields)).toMatch(/^大区 \(\w+\) .+ 华东\n {4}or 金额\(Sum\)/i);
  expect(effectText({ type: 1, label: '<b>low</b>' })).toBe('Label: low');
});
