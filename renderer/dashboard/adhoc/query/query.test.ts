/*
 * Checks the way from a query on the shelves to drawn rows and exported tables. `draw` does it in
 * full: it binds the query, sends the request to a sample server, normalizes the answer and feeds
 * a `DataHandler`. `drawn` and `ofEast` narrow that result to rows and to one region. Later tests
 * call the binding, condition and answer functions directly, with literal input. The server is
 * shared by all tests and has to listen before the first `draw`.
 */
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { createSampleServer } from '../../../../sample-server/server';
import { chartshow } from '../../../charts/core/base/chartshow';
import { DataHandler } from '../../../charts/core/data/DataHandler';
import type { WidgetFilter } from '../../../contracts/dashboard';
import type { DataBlock, DrillRequest } from '../../../contracts/widget';
import type { ComponentQuery } from '../../../contracts/workspace';
import { fieldsOf, runtimeOf } from '../chart/fields';
import { createVisualEncodings, setVisualEncodingFields } from '../encodings/capabilities';
import { orderField, orders, queryOf } from '../testQuery';
import { normalizeChartDataset } from './answer';
import { resolveAdHocChartBinding } from './binding';
import { buildComplexFilter, buildRuntimeParams } from './conditions';
import { describeConditions } from './describeConditions';
import { buildAdHocExcelExportModel, componentTable } from './exportTable';
import { buildAdHocAnalysisRequest } from './request';

// The catalogue of charts belongs to a page.
vi.hoisted(() => vi.stubGlobal('location', { origin: '' }));

/**
 * The sums and row counts below are literals, so they go with this data and this fixed `now`.
 */
const server = createSampleServer({ now: new Date('2026-06-15T08:00:00Z') });
beforeAll(() => server.listen());
afterAll(() => server.close());

/** A widget with what it draws of a query, as its data layer makes it from the server's answer. */
async function draw(query: ComponentQuery, chartType = 'Bar', filters: WidgetFilter[] = [], drill?: DrillRequest) {
  // One binding object serves the request, the reading of the answer and the runtime. Column names
  // are planned once for each binding object, so all three agree on them.
  const binding = resolveAdHocChartBinding(query, [orders], chartType);
  // Stops a query that can't be bound here, before it shows up as a puzzling answer.
  expect(binding.error).toBe('');
  const headers = { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' };
  const body = JSON.stringify(buildAdHocAnalysisRequest(binding, { runtimeFilters: filters, dataSets: [orders] }));
  const answer = await fetch(`${server.url}/api/yqt/datasheet/101/analysis_data/`, { method: 'POST', headers, body });
  const rows = normalizeChartDataset((await answer.json()) as DataBlock, binding);
  const definitions = { type: chartType, noDefaultAgg: chartType === 'BaseTable' };
  const extensions = { adHocRuntime: runtimeOf(binding) };
  const dataHandler = new DataHandler({ definitions, extensions });
  dataHandler.updateData(fieldsOf(binding, chartType), rows);
  // Drilling comes after the rows are in and sends no further request: the levels of a drill path
  // are already among the groups that were asked for.
  if (drill) dataHandler.drillDown(drill);
  return { binding, widget: { dataHandler, definitions, extensions } as Parameters<typeof componentTable>[0] };
}
const drawn = async (...request: Parameters<typeof draw>) => (await draw(...request)).widget.dataHandler.getData().data;
/**
 * Finds the region by the first cell, so 大区 has to be the first column. Without such a row the
 * result is undefined, which no expected list equals. Rounding to two places keeps the mean
 * comparable with a literal.
 */
const ofEast = async (...request: Parameters<typeof drawn>) => {
  const row = (await drawn(...request)).find(([region]) => region === '华东');
  return row?.slice(1).map((value) => Math.round(Number(value) * 100) / 100);
};

/**
 * With `count` each order of a customer counts; without an aggregation 客户 gives the number of
 * different ones. Hence 2400 and 240 below, and the mean is 1,580,711 / 2400 = 658.63.
 */
const EVERYTHING = ['金额', '金额:mean', '客户:count', '客户'];

test('sum, mean, count and different ones stand in one chart, and agree with every other report', async () => {
  expect(await ofEast(queryOf({ rows: ['大区'], measures: EVERYTHING }))).toEqual([1_580_711, 658.63, 2400, 240]);
});

test.each(['color', 'detail'] as const)('a field on %s divides no number of the shelves', async (channel) => {
  // The status becomes a further group of the request, so the answer has several rows for one
  // region.
  const encodings = setVisualEncodingFields(createVisualEncodings(), channel, [
    orderField('状态', { encodingRole: 'dimension' }),
  ]);
  // The region's figures must survive that split. A plain mean of the partial means would be off,
  // and adding up different customers would count those with orders in several statuses more than
  // once.
  expect(await ofEast(queryOf({ rows: ['大区'], measures: EVERYTHING, encodings }))).toEqual([
    1_580_711, 658.63, 2400, 240,
  ]);
  // A count has to be added up over the partial rows; counting these rows instead would give the
  // number of statuses.
  expect(await ofEast(queryOf({ rows: ['大区'], measures: ['客户:count'], encodings }))).toEqual([2400]);
});

test('a drill path leads to its next level, and months have one mean each', async () => {
  // Three levels, of which one click on 大区 opens only the second: the rows below are cities, not
  // products.
  const path = ['大区', '城市', '产品'].map((name) => orderField(name));
  const query = queryOf({ rows: ['大区'], measures: ['金额'], drilldown: { 大区: path } });
  const cities = await drawn(query, 'Bar', [], { name: '大区', value: '华东' });
  // Other cities may be there too; only this one is compared.
  expect(Object.fromEntries(cities as [string, number][])).toMatchObject({ 上海: 526_745 });
  const byMonth = {
    ...queryOf({ measures: ['金额:mean'] }),
    rows: [orderField('下单日期', { format: { date: 'yyyy-MM' } })],
  };
  // Dates of one month have to fall into one row. If days stayed apart, there would be a row for
  // each of them.
  expect((await drawn(byMonth, 'Line')).length).toBeLessThan(14);
});

test('a workbook has what its chart shows: months as they are written, the level below a click, and what labels say', async () => {
  const tableOf = async (...request: Parameters<typeof draw>) => {
    const { binding, widget } = await draw(...request);
    return componentTable(widget, binding)!;
  };
  // Only the mean becomes a further column of the workbook. The status on the same channel is no
  // measure: it divides the answer's rows but must not show up in the table.
  const encodings = setVisualEncodingFields(createVisualEncodings(), 'label', [
    orderField('金额', { encodingRole: 'measure', aggregate: 'mean' }),
    orderField('状态', { encodingRole: 'dimension' }),
  ]);
  const byMonth = {
    ...queryOf({ measures: ['金额'], encodings }),
    rows: [orderField('下单日期', { format: { date: 'yyyy年MM月' } })],
  };
  const { columns, rows } = await tableOf(byMonth);
  // Two aggregations of one field need headers that tell them apart. The drilled table below has a
  // single one and keeps the bare name.
  expect(columns).toEqual(['下单日期', '金额(求和)', '金额(平均值)']);
  expect(rows).toHaveLength(12);
  // The month is text as the format writes it, not a date or a timestamp.
  expect(rows[0]![0]).toMatch(/^202\d年\d\d月$/);
  // The amounts are still numbers, and no order got lost when the partial rows of the statuses
  // were put together.
  expect(rows.reduce((sum, [, amount]) => sum + Number(amount), 0)).toBe(5_527_454);
  const path = ['大区', '城市'].map((name) => orderField(name));
  const query = queryOf({ rows: ['大区'], measures: ['金额'], drilldown: { 大区: path } });
  const cities = await tableOf(query, 'Bar', [], { name: '大区', value: '华东' });
  expect([cities.columns, cities.rows.find(([city]) => city === '上海')]).toEqual([
    ['城市', '金额'],
    ['上海', 526_745],
  ]);
  // A histogram needs each single value, so nothing is summed up: one row for each order.
  expect((await tableOf(queryOf({ measures: ['金额'] }), 'Histogram')).rows).toHaveLength(12_000);
});

test('filters of the author and of a dashboard choose rows together', async () => {
  // The author's condition is stored with the query, while the dashboard's filter is handed over
  // with each request. Both end up in `f_fields`.
  const furniture = orderField('产品类别', {
    conditions: [{ logic: 1, params: [{ column: '产品类别', data_type: 3, type: 1, value: '办公家具' }] }],
  });
  const query = queryOf({ rows: ['大区'], measures: ['金额'], filters: [furniture] });
  const east: WidgetFilter = {
    type: 1,
    filed: '大区',
    data_type: 3,
    conditions: [{ value: ['华东'], search_type: 1 }],
  };
  // Either filter alone would show: without the first, 华东 would have 1,580,711, and without the
  // second there would be other regions.
  expect(await drawn(query, 'Bar', [east])).toEqual([['华东', 524_311]]);
});

test('a detail table has a row for each order, or for each combination beside what is summed up', async () => {
  expect(await drawn(queryOf({ measures: ['大区', '金额'] }), 'BaseTable')).toHaveLength(12_000);
  const summed = queryOf({ measures: ['大区'] });
  // A sum that is set on purpose turns the table from single orders to groups, with 大区 as what
  // divides them.
  summed.measures.push(orderField('金额', { aggregate: 'sum', aggregateConfigured: true }));
  expect(await ofEast(summed, 'BaseTable')).toEqual([1_580_711]);
});

// The last value of a case is a word of the expected message: a Bar with dimensions alone lacks
// 指标, one with measures alone lacks 维度.
test.each([
  [{ rows: ['大区'], measures: ['金额'] }, 'Bar', ''],
  [{ rows: ['大区'] }, 'Bar', '指标'],
  [{ measures: ['金额'] }, 'Bar', '维度'],
  [{}, 'Bar', '拖入字段'],
  [{}, 'Richtext', ''],
  [{ rows: ['大区'], measures: ['金额'] }, 'Crosstabs', '列'],
  [{ rows: ['利润'], measures: ['金额'] }, 'Bar', '利润'],
])('%o in a %s says: "%s"', (shelves, chartType, expected) => {
  const { error } = resolveAdHocChartBinding(queryOf(shelves), [orders], chartType);
  expect(error === '' ? '' : error.includes(expected) && expected).toBe(expected);
});

test('fields of two data sets, or of one that was taken out or not read, can not be asked for', () => {
  const query = queryOf({ rows: ['大区'], measures: ['金额'] });
  // The second data set is a copy with another id, so its columns fit by name and only the id can
  // cause the error. The measure stays in the first one.
  const errorOf = (other: string, dataSets = [orders, { ...orders, id: 7 }]) =>
    resolveAdHocChartBinding({ ...query, rows: [orderField('大区', { dataSetId: other })] }, dataSets, 'Bar').error;
  expect([errorOf('101'), errorOf('7')]).toEqual(['', '组件字段必须来自同一数据集']);
  expect(errorOf('101', [])).toContain('已移除');
  expect(errorOf('101', [{ ...orders, fields: [] }])).toContain('没有读到'); // not that a field is missing
});

/**
 * A condition as it is stored, without column or data type. `sent` is the same one completed from
 * its field, and `one` is a group around it.
 */
const condition = (value: unknown, logic = 1) => ({ type: 1, value, logic });
const sent = (value: unknown) => ({ column: '金额', data_type: 2, type: 1, value });
const one = (value: unknown, logic = 1) => ({ logic, params: [sent(value)] });

test.each([
  [[], undefined],
  [[{ params: [] }], undefined],
  [[{ logic: 1, params: [condition(0)] }], one(0)],
  [[{ logic: 1, params: [{ ...condition(0), data_type: 'number' as never }] }], one(0)],
  [
    [
      { logic: 1, params: [condition(1)] },
      { logic: 2, params: [condition(2)] },
    ],
    { logic: 2, params: [one(1), one(2, 2)] },
  ],
  [
    [{ params: [condition(1)] }, { logic: 1, params: [condition(2)] }, { logic: 2, params: [condition(3)] }],
    { logic: 2, params: [{ logic: 1, params: [one(1), one(2)] }, one(3, 2)] },
  ],
  [
    [{ logic: 1, params: [condition(1, 2), condition(2, 1), condition(3)] }],
    { logic: 1, params: [{ logic: 2, params: [sent(1), sent(2)] }, sent(3)] },
  ],
])('the conditions %j are sent as one tree', (conditions, expected) => {
  // Groups are joined from the left, each by its own `logic` to what stands before it: 1, 1, 2
  // gives (first, second) by 1, then the third by 2. Inside a group it is the other way round: a
  // condition's `logic` joins it to the next one. A missing `logic` counts as 1, zero is kept as a
  // value, and groups without conditions give no tree.
  expect(buildComplexFilter(orderField('金额', { conditions }))).toEqual(expected);
});

test('a date that moves is sent as the day that it is for its reader, and a parameter with the last of its values', () => {
  const moving = { type: 4, value: '', date_type: 2, date_dynamic_value: '$(2)' };
  // Half past midnight in local time: east of Greenwich the UTC date is still the last of
  // December, so a day taken from UTC would fail there. Only `Date` is replaced; other timers run
  // on.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 0, 1, 0, 30) });
  const tree = buildComplexFilter(orderField('下单日期', { conditions: [{ logic: 1, params: [moving] }] }));
  vi.useRealTimers();
  expect(tree!.params).toMatchObject([{ value: '2026-01-01', data_type: 1, type: 4 }]);
  const feeding = (...values: unknown[]): WidgetFilter => ({
    type: 2,
    filed: '大区',
    conditions: values.map((value) => ({ value, search_type: 1 })),
  });
  // Both filters feed the same parameter. The later one replaces 华东 instead of adding to it, and
  // its list is joined with a comma.
  expect(buildRuntimeParams([feeding('华东'), feeding(['华南', '华北'])])).toEqual([
    { name: '大区', value: '华南,华北' },
  ]);
  const binding = resolveAdHocChartBinding(queryOf({ rows: ['大区'], measures: ['金额'] }), [orders], 'Bar');
  // Without parameters the key itself is missing, which a comparison with undefined wouldn't tell.
  expect('params' in buildAdHocAnalysisRequest(binding)).toBe(false);
});

test('an answer is read by its order, else by its names; a workbook has the bound columns first', () => {
  const query = queryOf({ rows: ['大区', '城市'], measures: ['金额', '金额:mean'] });
  const binding = resolveAdHocChartBinding(query, [orders], 'GroupBar');
  const names = ['大区', '城市', '金额', '金额__measure'];
  const data = [['华东', '上海', 1, 2]];
  // The server's `sum` and `mean` are none of the expected names, so the cells are taken by
  // position.
  expect(normalizeChartDataset({ columns: ['大区', '城市', 'sum', 'mean'], data }, binding)).toMatchObject({
    columns: names,
    data,
  });
  // Here all names are known but turned round, so they decide, and the cells go back to the order
  // of the binding.
  const turned = normalizeChartDataset({ columns: names.toReversed(), data: [data[0]!.toReversed()] }, binding);
  expect(turned).toMatchObject({ columns: names, data });

  const rows = [
    ['上海', '华东', 1, 'x'],
    ['杭州', '华东', 2, 'y'],
    ['杭州', '华南', 3, 'z'],
  ];
  const table = buildAdHocExcelExportModel({ columns: ['城市', '大区', '金额', '备注'], data: rows }, binding);
  // The unbound 备注 goes last, and the bound mean, which these rows lack, gets no column. 华东 fills
  // rows 0 and 1 and is merged. 杭州 fills rows 1 and 2 but under two regions, so it isn't.
  expect(table).toEqual({
    columns: ['大区', '城市', '金额', '备注'],
    rows: [
      ['华东', '上海', 1, 'x'],
      ['华东', '杭州', 2, 'y'],
      ['华南', '杭州', 3, 'z'],
    ],
    dimensionCount: 2,
    merges: [{ column: 0, startRow: 0, endRow: 1 }],
  });
});

test('relative dates are named in the language of the reader', () => {
  const language = chartshow.getLang();
  // The language is shared state; it is put back even if the test fails.
  onTestFinished(() => chartshow.setLang(language));
  const today = { column: 'day', type: 1, date_type: 2, date_dynamic_value: '$(1)' };
  const field = { name: 'day', type: 1, conditions: [{ logic: 1, params: [today] }] };
  // Names are looked up at each call, so the language has to be set before it.
  const texts = ['zh', 'en'].map((one) => {
    chartshow.setLang(one);
    return describeConditions(field as never);
  });
  expect(texts).toEqual(['等于 今日', 'equals Today']);
});
