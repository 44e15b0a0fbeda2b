import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  boundTo,
  control,
  dimension,
  emptyDashboard,
  measure,
  orders,
  widget,
} from '../../../../sample-server/data/reports/records';
import { tables } from '../../../../sample-server/data/tables';
import { chartshow } from '../../../charts/core/base/chartshow';
import { inNextTask } from '../../../charts/core/base/nextTask';
import { FILTER_EVENT, publishEvent, SEARCH_EVENT, subscribeEvent, topicOf } from '../../../charts/core/base/topics';
import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import { LMChart } from '../../../charts/core/LMChart';
import { ChartFactory } from '../../../charts/types/ChartFactory';
import type { DashboardConfig, DataRequest, FilterEvent, FilterScopeEntry } from '../../../contracts/dashboard';
import type { ChartOptionV2, DataBlock, FieldType } from '../../../contracts/widget';
import { expectNoLeaks } from '../../../widgets/base/leakCheck';
import { sortOutData } from '../../records/schema/collect';
import { LMDashboard } from '../LMDashboard';
import { controlTypes } from '.';
import type { BaseFilterControl } from './base/BaseFilterControl';

/** Says how many rows it draws. */
class Counter extends LMChart {
  count = 0;

  definition(): void {
    this.definitions.noDataRender = true;
  }
  _transOption(): void {}
  _transData(): void {}
  render(): void {
    this.count = this.dataHandler.drawnRows.data.length;
  }
}

/** A fixed day in a leap year. */
const TODAY = new Date(2028, 1, 15, 10);
const table = tables.find(({ id }) => id === orders.id)!;
const columns = table.columns.map(({ name }) => name);
const block: DataBlock = { columns, data: [...table.rows(TODAY)] };

/** How many orders a test of one field leaves. */
function countOf(field: string, isMeant: (value: never) => boolean): number {
  const place = columns.indexOf(field);
  return block.data.filter((row) => isMeant(row[place] as never)).length;
}

let host: HTMLElement;
let dashboard: LMDashboard | undefined;
const request = vi.fn<DataRequest>(async () => block);

beforeEach(() => {
  vi.stubGlobal('fetch', async () => Response.json({ columns: [] }));
  LMDashboard.install({ customModules: [{ type: 'Counter', module: Counter }] });
  host = document.createElement('div');
  host.style.cssText = 'width: 800px; height: 600px';
  document.body.append(host);
});
afterEach(() => {
  dashboard?.destroy();
  dashboard = undefined;
  host.remove();
  LMDashboard.install({});
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const counter = (id = 'count') => widget(id, 'Counter', boundTo(orders), { measures: [measure('金额', 'count')] });

async function open(charts: ChartOptionV2[], more: Partial<DashboardConfig> & { allQuery?: object } = {}) {
  dashboard = LMDashboard.create(host, { charts, ...more }, { options: { biDataConfigWithData: request } });
  await dashboard.updateData([orders]);
  return dashboard;
}

const countIn = (board: LMDashboard, id = 'count') => (board.charts[id] as unknown as Counter).count;
const controlIn = (board: LMDashboard, id = 'c') => board.charts[id] as unknown as BaseFilterControl<unknown>;
const shows = (board: LMDashboard, count: number) => vi.waitUntil(() => countIn(board) === count);
/** Settles when the charts show what a choice has changed, if anything: the dashboard hears of it in the next task. */
const followed = async (board: LMDashboard) => {
  await inNextTask(() => {}).done;
  await board.answered();
};

const day = (text: string) => (value: string) => value.startsWith(text);
const options = (field: string): Partial<ChartOptionV2> => ({
  ...boundTo(orders),
  dimensions: [dimension(field)],
  measures: [measure(field, 'head')],
});
/** Of the fields that are no texts. */
const TYPES: Readonly<Record<string, FieldType>> = { 数量: 2, 状态: 2, 下单日期: 1 };
const places = { ...boundTo(orders), dimensions: [dimension('大区'), dimension('城市')] };

test.each<
  [
    type: string,
    field: string,
    value: unknown,
    isMeant: (value: never) => boolean,
    record?: object,
    effect?: Record<string, unknown>,
  ]
>([
  ['InputFilter', '客户', ' 客户12 ', (value: string) => value.includes('客户12')],
  ['InputFilter', '客户', '客户12', (value: string) => value === '客户12', {}, { filterType: 'accurate' }],
  ['NumberRange', '数量', { min: 3, max: 5, minSelect: 6, maxSelect: 6 }, (value: number) => value >= 3 && value <= 5],
  ['NumberRange', '数量', { min: 3, max: 5, minSelect: 5, maxSelect: 5 }, (value: number) => value === 4],
  ['NumberRange', '数量', { min: 3, max: null, minSelect: 6, maxSelect: 6 }, (value: number) => value >= 3],
  [
    'numberSilder',
    '数量',
    [5, 3],
    (value: number) => value >= 3 && value <= 5,
    { ...boundTo(orders), measures: [measure('数量')] },
  ],
  [
    'TextDropDown',
    '状态',
    [0],
    (value: number) => value === 0,
    {},
    { setOption: true, customOption: [{ name: '未完成', value: 0 }] },
  ],
  ['textMultiple', '大区', ['华东', '华南'], (value: string) => ['华东', '华南'].includes(value), options('大区')],
  ['CascaderFilter', '城市', ['华东', '上海'], (value: string) => value === '上海', places],
  ['YearList', '下单日期', '2027-01-01', day('2027')],
  ['YearMonthPanel', '下单日期', '2028-02-01', day('2028-02')],
  ['YearMonthDayList', '下单日期', '2028-02-10', day('2028-02-10'), {}, { dateFormat: 'YYYY年MM月DD日' }],
  ['YearMonthRange', '下单日期', ['2027-12', '2028-01'], (value: string) => value >= '2027-12' && value < '2028-02'],
  ['YearMonthDayRange', '下单日期', ['2028-02-10', ''], (value: string) => value >= '2028-02-10'],
])('%s on %s: %j', async (type, field, value, isMeant, record = {}, effect = {}) => {
  const data_type = TYPES[field] ?? 3;
  const scope = { title: field, field, data_type, targets: ['count'] };
  const board = await open([control('c', type, scope, effect, record), counter()]);
  expect(countIn(board)).toBe(block.data.length);
  const left = countOf(field, isMeant);
  expect(left).toBeGreaterThan(0);
  expect(left).toBeLessThan(block.data.length);
  const seen = () => [host.textContent, ...[...host.querySelectorAll('input')].map((input) => input.value)];
  const before = seen();
  controlIn(board).choose(value);
  await shows(board, left);
  expect(seen()).not.toEqual(before);

  // A query of the panel stands alone: no choice is shown that doesn't count.
  await board.panelParamsSubmit([]);
  expect(countIn(board)).toBe(block.data.length);
  // An open calendar stays at the year to which it was turned.
  if (type !== 'YearMonthPanel') expect(seen()).toEqual(before);
  await board.updateData([orders], null, [], undefined, 'filter', 'filter');
  expect(countIn(board)).toBe(block.data.length);
});

test.each<
  [
    type: string,
    value: unknown,
    filter_type: number,
    conditions: [value: unknown, search_type: number][],
    effect?: Record<string, unknown>,
  ]
>([
  ['InputFilter', '客户1', 1, [['客户1', 2]]],
  ['InputFilter', '', 1, [['', 2]]],
  ['CheckBox', ['a', 'b'], 1, [[['a', 'b'], 1]]],
  [
    'numberSilder',
    [80, 20],
    2,
    [
      [20, 4],
      [80, 6],
    ],
  ],
  [
    'NumberRange',
    { min: 3, max: 9, minSelect: 5, maxSelect: 6 },
    2,
    [
      [3, 3],
      [9, 6],
    ],
  ],
  [
    'YearPanel',
    '2024-01-01',
    3,
    [
      ['2024-01-01', 4],
      ['2024-12-31', 6],
    ],
  ],
  [
    'YearMonthPanel',
    '2024-02-01',
    3,
    [
      ['2024/02/01', 4],
      ['2024/02/29', 6],
    ],
    { dateFormat: 'YYYY/MM/DD' },
  ],
  [
    'YearMonthDayPanel',
    '2024-03-05',
    3,
    [
      ['2024-03-05 00:00:00', 4],
      ['2024-03-05 23:59:59', 6],
    ],
  ],
  [
    'YearMonthRange',
    ['2024-01', '2024-03'],
    3,
    [
      ['2024-01', 4],
      ['2024-03', 6],
    ],
  ],
  ['YearMonthDayRange', ['', ''], 0, []],
  ['TimeFilter', '08:30', 1, [['08:30', 1]]],
])('%s says of %j what the dashboard is to filter', async (type, value, filter_type, conditions, effect) => {
  const scope = { title: '', field: '客户', targets: ['count', 'other', 'third'] };
  const record = control('c', type, scope, effect);
  const scopes = (record.interactions.filterControl!.filterScope ?? []) as FilterScopeEntry[];
  scopes[1]!.isuse = false;
  scopes[2]!.type = '2';
  const board = await open([record, counter()]);
  const heard: FilterEvent[] = [];
  const release = subscribeEvent<FilterEvent>(topicOf(FILTER_EVENT, board), (event) => heard.push(event));
  controlIn(board).choose(value);
  await vi.waitUntil(() => heard.length > 0);
  release();
  const target = { filed: '客户', data_type: 3 };
  expect(heard).toEqual([
    {
      id: 'c',
      filter_type,
      conditions: conditions.map(([value, search_type]) => ({ value, search_type })),
      params: [
        { id: 'count', type: 1, ...target },
        { id: 'third', type: 2, ...target },
      ],
    },
  ]);
});

const customer = (effect = {}) =>
  control('c', 'InputFilter', { title: '客户', field: '客户', targets: ['count'] }, effect);
const customers = (text: string) => countOf('客户', (value: string) => value.includes(text));

test('what was typed stays through resize, theme and refresh, and a reset takes it back', async () => {
  const board = await open([customer(), counter()], {
    appearanceVersion: 2,
    visualTheme: emptyDashboard.visualTheme!,
  });
  const field = () => host.querySelector('input')!;
  await userEvent.click(field());
  await userEvent.keyboard('客户12{Enter}');
  await shows(board, customers('客户12'));

  host.style.width = '600px';
  board.update({
    canvas: {},
    appearanceVersion: 2,
    visualTheme: { ...emptyDashboard.visualTheme!, presetId: 'deep-sea' },
  });
  await vi.waitUntil(() => board.rootEl.attr('data-theme') === 'dark');
  await board.updateData([orders], null, [], board.charts, 'refresh', 'refresh');
  expect(field().value).toBe('客户12');
  expect(countIn(board)).toBe(customers('客户12'));

  // What is still being typed survives a refresh too.
  await userEvent.click(field());
  await userEvent.keyboard('0');
  await controlIn(board).update(null, block);
  expect(field().value).toBe('客户120');

  publishEvent(SEARCH_EVENT, 'reset', controlIn(board));
  await shows(board, block.data.length);
  expect(field().value).toBe('');
});

test('a script of the page sets a choice by its value', async () => {
  const board = await open([control('c', 'Radio', { title: '', field: '大区', targets: [] }, {}, options('大区'))]);
  controlIn(board).setCurrentValue('华南');
  expect(controlIn(board).getCurrentValue()).toEqual([{ value: '华南', search_type: 1 }]);
});

test('a required control shakes at an empty value, and shows again what the charts follow', async () => {
  const board = await open([customer({ required: true, setDefault: true, defaultValue: '客户7' }), counter()]);
  expect(countIn(board)).toBe(customers('客户7'));
  const field = host.querySelector('input')!;
  await userEvent.clear(field);
  const isShaking = () => host.querySelector('.lmdashboard-shake-animation') !== null;
  // It shakes for a moment only.
  const shaken = new Promise<void>((resolve) => {
    new MutationObserver(() => isShaking() && resolve()).observe(host, { attributes: true, subtree: true });
  });
  await userEvent.keyboard('{Enter}');
  await shaken;
  await vi.waitUntil(() => !isShaking());
  expect(field.value).toBe('客户7');
  expect(countIn(board)).toBe(customers('客户7'));
});

test('a required control never refuses what takes in everything', async () => {
  const scope = { title: '数量', field: '数量', data_type: 2 as const, targets: ['count'] };
  const slider = control(
    'c',
    'numberSilder',
    scope,
    { required: true },
    { ...boundTo(orders), measures: [measure('数量')] },
  );
  const panel = control('d', 'SinglePanel', scope, { required: true, showAll: true }, options('数量'));
  const board = await open([slider, panel, counter()]);
  for (const [id, one] of [
    ['c', [3, 5]],
    ['d', [4]],
  ] as const) {
    controlIn(board, id).choose(one);
    await vi.waitUntil(() => countIn(board) < block.data.length);
    controlIn(board, id).choose(id === 'c' ? null : []);
    await shows(board, block.data.length);
  }
  expect(host.querySelectorAll<HTMLElement>('.lmdashboard-required')[0]!.style.opacity).toBe('0');
});

test('a default that is named by its distance from today moves on at midnight, until somebody chooses', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: TODAY });
  const scope = { title: '下单日期', field: '下单日期', data_type: 1 as const, targets: ['count'] };
  const effect = { setDefault: 2, dynamicDefault: 23, quickOptions: true, presetValue: [24] };
  const board = await open([control('c', 'YearMonthDayRange', scope, effect), counter()]);
  const refresh = () => board.updateData([orders], null, [], board.charts, 'refresh', 'refresh');
  const shown = () => host.querySelector('input')!.value;
  expect([countIn(board), shown()]).toEqual([countOf('下单日期', day('2028-02-15')), '2028-02-15']);
  vi.setSystemTime(new Date(2028, 1, 10, 1));
  await refresh();
  expect([countIn(board), shown()]).toEqual([countOf('下单日期', day('2028-02-10')), '2028-02-10']);
  await userEvent.click(host.querySelector('input')!);
  await userEvent.click(page.getByRole('button', { name: chartshow.t('zuori') }));
  await shows(board, countOf('下单日期', day('2028-02-09')));
  vi.setSystemTime(TODAY);
  await refresh();
  expect(shown()).toBe('2028-02-09');
  publishEvent(SEARCH_EVENT, 'reset', controlIn(board));
  await shows(board, countOf('下单日期', day('2028-02-15')));
});

test('the labels of a list have the font of their author, also under a theme', async () => {
  const look = { filterStyle: { TextStyle: { color: '#ff0000', fontSize: 17 } } };
  const list = control('c', 'Radio', { title: '大区', field: '大区', targets: ['count'] }, {}, options('大区'));
  await open([{ ...list, chartConfig: { ...list.chartConfig, ...look } }, counter()], {
    appearanceVersion: 2,
    visualTheme: emptyDashboard.visualTheme!,
  });
  const { color, fontSize } = getComputedStyle(host.querySelector('.lm-radio-wrapper')!.lastElementChild!);
  expect([color, fontSize]).toEqual(['rgb(255, 0, 0)', '17px']);
});

test.each<[type: string, part: string, look: object, colour: string]>([
  ['TextDropDown', '.lm-field', {}, 'rgb(250, 250, 250)'],
  ['TextDropDown', '.lm-field', { filterTextStyle: { color: '#ff0000' } }, 'rgb(255, 0, 0)'],
  ['SinglePanel', '.lmdashboard-choice_button', {}, 'rgb(250, 250, 250)'],
  // These stand beside the fields, on the ground of the title.
  ['Radio', '.lm-radio-wrapper', {}, 'rgb(1, 2, 3)'],
  ['numberSilder', '.lmdashboard-slider_end', {}, 'rgb(1, 2, 3)'],
])('texts of %s (%s) with %j can be read on the fields of a theme', async (type, part, filterStyle, colour) => {
  const record = control('c', type, { title: '大区', field: '大区', targets: ['count'] }, {}, options('大区'));
  const filter = { inputBackground: '#000000', inputTextColor: '#FAFAFA', titleFont: { color: '#010203' } };
  await open([{ ...record, chartConfig: { ...record.chartConfig, filterStyle } }, counter()], {
    appearanceVersion: 2,
    visualTheme: { ...emptyDashboard.visualTheme!, overrides: { filter } },
  });
  expect(getComputedStyle(host.querySelector(part)!).color).toBe(colour);
});

test.each([
  ['2028-02-10', ['2028-02-10', '2028-02-10']],
  ['2028-02', ['2028-02-01', '2028-02-29']],
  ['2028-01,2028-02,2028-03', ['2028-01-01', '2028-03-31']],
])('%s in the address of the page presets the control with that title, until a reset', async (given, range) => {
  const dates = (type: string, record = {}) =>
    control('c', type, { title: '下单日期', field: '下单日期', data_type: 1 as const, targets: ['count'] }, {}, record);
  const board = await open([dates('YearMonthDayRange'), counter()], { allQuery: { 下单日期: given } });
  const isMeant = (value: string) => value.slice(0, 10) >= range[0]! && value.slice(0, 10) <= range[1]!;
  expect(countIn(board)).toBe(countOf('下单日期', isMeant));
  // The control has taken the value over: datasets are not asked with it.
  expect(request.mock.lastCall![0].params).toMatchObject({ params: [] });
  expect(Array.from(host.querySelectorAll('input'), ({ value }) => value)).toEqual(range);
  publishEvent(SEARCH_EVENT, 'reset', controlIn(board));
  await shows(board, block.data.length);
  expect(host.querySelector('input')!.value).toBe('');
});

test.each([
  ['YearList', '2028-01,2028-02,2028-03', '2028'],
  ['YearMonthDayList', '2028-02-10 09:00,2028-02-10 09:59', '2028-02-10'],
])('%s takes what holds the quarter or the hour in the address: %s', async (type, given, expected) => {
  const dates = control('c', type, { title: '下单日期', field: '下单日期', data_type: 1, targets: ['count'] });
  const board = await open([dates, counter()], { allQuery: { 下单日期: given } });
  expect(host.querySelector('input')!.value).toBe(expected);
  expect(countIn(board)).toBe(countOf('下单日期', (value: string) => value.startsWith(expected)));
});

test('several values count when their list closes, and stay as long as they are offered', async () => {
  const scope = { title: '大区', field: '大区', targets: ['count'] };
  const board = await open([control('c', 'textMultiple', scope, {}, options('大区')), counter()]);
  const inRegions = (...names: string[]) => countOf('大区', (value: string) => names.includes(value));
  await userEvent.click(host.querySelector('.lm-select')!);
  for (const name of ['华东', '华南']) await userEvent.click(page.getByRole('option', { name }));
  await followed(board);
  expect(countIn(board)).toBe(block.data.length);
  // A finger closes it and presses the button of an export in one go: that waits for the answer to the choice.
  document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  await board.answered();
  expect(countIn(board)).toBe(inRegions('华东', '华南'));

  const place = columns.indexOf('大区');
  await controlIn(board).update(null, { columns, data: block.data.filter((row) => row[place] !== '华南') });
  await shows(board, inRegions('华东'));
  expect(controlIn(board).value).toEqual(['华东']);
});

test('the choice in a tree waits for the query button where there is one', async () => {
  const scope = { title: '城市', field: '城市', targets: ['count'] };
  const cascader = control('c', 'CascaderFilter', scope, {}, places);
  const board = await open([
    cascader,
    widget('s', 'SearchButton', { chartConfig: { fliterStyle: { buttonText: '查询' } } }),
    counter(),
  ]);
  controlIn(board).choose(['华东']);
  await followed(board);
  expect(countIn(board)).toBe(block.data.length);
  await userEvent.click(page.getByRole('button', { name: '查询' }));
  // A branch stands for all cities below it.
  await shows(
    board,
    countOf('城市', (value: string) => ['上海', '杭州', '南京'].includes(value)),
  );
});

test('the groups of a selector follow each other, and the charts follow all of them', async () => {
  const all = { format: { selectorFormat: { allShow: 1, allName: '全部产品' } } };
  const selector = widget('c', 'DropdownSelector', boundTo(orders), {
    dimensions: [
      dimension('产品类别'),
      dimension('产品', 3, all),
      dimension('下单日期', 1, { format: { dateFormat: 'yyyy' } }),
    ],
  });
  const relations = [{ type: 'crossFilter' as const, source: 'c', targets: ['count'] }];
  const board = await open([selector, counter()], { relations });
  const [category, product, date] = ['产品类别', '产品', '下单日期'].map((name) => columns.indexOf(name));
  const rows = (...wanted: (string | undefined)[]) =>
    block.data.filter((row) =>
      [category, product, date].every((at, place) => !wanted[place] || String(row[at!]).startsWith(wanted[place])),
    ).length;
  const texts = () => Array.from(host.querySelectorAll('.lm-select-selection-item'), ({ textContent }) => textContent);
  await shows(board, rows('办公用品', undefined, texts()[2]!));
  expect(texts().slice(0, 2)).toEqual(['办公用品', '全部产品']);

  const choose = async (place: number, name: string) => {
    await userEvent.click(host.querySelectorAll('.lm-select')[place]!);
    await userEvent.click(page.getByRole('option', { name, exact: true }));
  };
  await choose(1, '纸张');
  await shows(board, rows('办公用品', '纸张', texts()[2]!));
  await choose(0, '办公家具');
  await expect.poll(() => texts()[1]).toBe('全部产品');
  await shows(board, rows('办公家具', undefined, texts()[2]!));
  publishEvent(SEARCH_EVENT, 'reset', controlIn(board));
  await expect.poll(() => texts()[0]).toBe('办公用品');
  await shows(board, rows('办公用品', undefined, texts()[2]!));
});

test('a control offers what the one before it leaves, from the start and after a reset', async () => {
  const first = { setDefault: true, dynamicDefault: true };
  const scope = (title: string, ...targets: string[]) => ({ title, field: title, targets });
  const board = await open([
    control('c', 'TextDropDown', scope('大区', 'city', 'count'), first, options('大区')),
    control('city', 'TextDropDown', scope('城市', 'count'), {}, options('城市')),
    counter(),
  ]);
  const offered = () =>
    (board.charts.city as unknown as { options: { name: string }[] }).options.map(({ name }) => name);
  expect(offered()).toEqual(['上海', '杭州', '南京']);
  const choose = (id: string, value: string) =>
    (board.charts[id] as unknown as { choose(value: unknown[]): void }).choose([value]);
  choose('c', '华南');
  await vi.waitUntil(() => offered().includes('广州'));
  choose('city', '广州');
  await shows(
    board,
    countOf('城市', (value) => value === '广州'),
  );
  publishEvent(SEARCH_EVENT, 'reset', controlIn(board));
  await shows(
    board,
    countOf('大区', (value) => value === '华东'),
  );
  expect(offered()).toEqual(['上海', '杭州', '南京']);
});

test.each<[type: string, field: string, effect: Record<string, unknown>, value: unknown[]]>([
  ['TextDropDown', '数量', { dynamicDefault: true, sort: 2 }, [9]],
  ['textMultiple', '数量', { dynamicDefault: true, sort: 1 }, [1]],
  ['TextDropDown', '状态', { dynamicDefault: true, sort: 1 }, [0]],
  ['TextDropDown', '数量', {}, []],
  // A list begins with the first option of its data, also when it shows them in another order.
  ['Radio', '数量', { dynamicDefault: true, sort: 2 }, [1]],
  ['SinglePanel', '数量', { dynamicDefault: true, showAll: true }, []],
])('%s on %s with %j begins with %j', async (type, field, effect, value) => {
  const scope = { title: field, field, data_type: TYPES[field], targets: ['count'] };
  const board = await open([control('c', type, scope, { setDefault: true, ...effect }, options(field)), counter()]);
  expect(controlIn(board).value).toEqual(value);
  expect(countIn(board)).toBe(value.length > 0 ? countOf(field, (one) => one === value[0]) : block.data.length);
});

test('each type key leads to its control, and leaves nothing behind', async () => {
  const keys: [type: string, fields: Record<string, string>, made: string][] = [
    ['DateFilter', {}, 'YearMonthDayRange'],
    ['DateFilter', { _granularity: 'year', _dateMode: 'range' }, 'YearMonthDayRange'],
    ['DateFilter', { _granularity: 'month', _dateMode: 'panel' }, 'YearMonthPanel'],
    ['PanelFilter', {}, 'SinglePanel'],
    ['PanelFilter', { _selectMode: 'multiple' }, 'MultiplePanel'],
    ['PanelFilter', { _selectMode: 'multiple', _dataSource: 'selector' }, 'PanelSelector'],
    ['Radio', {}, 'Radio'],
    ['Radio', { _dataSource: 'selector' }, 'RadioSelector'],
  ];
  const own = controlTypes.map(({ type }, place) => widget(`own${place}`, type, options('大区')));
  const dispatched = keys.map(([type, fields], place) => widget(`key${place}`, type, fields as Partial<ChartOptionV2>));
  await expectNoLeaks(async () => {
    const board = await open([...own, ...dispatched]);
    const made = keys.map((_, place) => board.charts[`key${place}`]!.definitions.type);
    expect(made).toEqual(keys.map(([, , type]) => type));
    const controls = Object.values(board.charts).filter(({ definitions }) => definitions.isFilterChart);
    expect(controls.filter(({ isInited }) => !isInited)).toEqual([]);
    // The same record again keeps its widget.
    const before = { ...board.charts };
    board.update({ charts: board.v2Charts });
    expect(board.charts).toEqual(before);
    board.destroy();
  });
});

/** All names and titles of a schema. */
const textsIn = (blocks: readonly SchemaBlock[] = []): string[] =>
  blocks.flatMap(({ title, option = [], children }) => [
    ...(title ? [title] : []),
    ...option.map(({ name }) => name),
    ...textsIn(children),
  ]);

test('a control with the first settings of its author works as one without any, in both languages', async () => {
  const made = (language: string) => {
    chartshow.setLang(language);
    const factory = new ChartFactory(controlTypes);
    return controlTypes.map(({ type }) => factory.createChart(type, document.createElement('div'), options('大区'))!);
  };
  const texts = made('en').flatMap((one) => [
    ...textsIn(one.getJsonConfig()),
    ...[one.getJsonContainerConfig(), one.getJsonDynamicConfig(), one.getJsonEventConfig()].flatMap(textsIn),
  ]);
  // What has no text is shown as its key, the pinyin of the Chinese one. Date formats are no words.
  expect(
    texts.filter((text) => /^[a-z0-9]{5,}$/.test(text) || /[\u4e00-\u9fff]/.test(text.replace('年MM月DD日', ''))),
  ).toEqual([]);

  for (const one of made('zh')) {
    const { type } = one.definitions;
    const chartConfig = sortOutData(one.getJsonConfig());
    const scope = { title: '大区', field: '大区', targets: ['count'] };
    const record = { ...control('c', type, scope), ...options('大区') };
    const board = await open([record, { ...record, id: 'd', chartConfig }, counter()]);
    const [plain, fresh] = ['c', 'd'].map((id) => board.charts[id]!.getValue?.(false));
    expect(fresh, type).toEqual(plain);
    expect(countIn(board), type).toBe(block.data.length);
    board.destroy();
  }
});
