/*
 * Draws statistical and other special charts from small tables and checks the options that they
 * hand to the drawing library: data of series, axes, labels and tooltips. Each test makes its
 * chart with draw, then reads it through seriesOf and told. Both read the options at the time of
 * the call, so they are called again after an update. One test goes further and reads the texts
 * that were really drawn.
 */
import { expect, onTestFinished, test } from 'vitest';
import { isRecord, listOf, type PlainRecord } from '../../kernel/records';
import type { AxisOption, PointEvent, SeriesOption } from '../../platform/drawing';
import type { WidgetRecord } from '../contracts';
import { chartshow } from '../core/base/chartshow';
import type { LibraryChart } from '../core/LibraryChart';
import { widgetsOfSize } from './testWidgets';

/** Charts of single values, and the grid of colours. */

const make = widgetsOfSize(400, 300);
const draw = (type: string, record: object, data: unknown) => make<LibraryChart>(type, record as WidgetRecord, data);
const amount = (more: object = {}) => ({ name: 'amount', type: 2, aggregate: 'sum', ...more });
const seriesOf = ({ chartOptions }: LibraryChart) => listOf<SeriesOption>(chartOptions.series);
/**
 * Calls the tooltip's formatter as the drawing library would. The marker is empty, so the texts
 * hold no coloured dot.
 */
const told = ({ chartOptions }: LibraryChart, point: Partial<PointEvent>) =>
  (chartOptions.tooltip!.formatter as (point: unknown) => string)({ marker: '', ...point });

/**
 * The 100 lies far outside the other values of A, and "x" is no number, so it must not count.
 */
const orders = {
  columns: ['shop', 'amount'],
  data: [...[1, 2, 3, 4, 100].map((value) => ['A', value]), ...[10, 11, 12].map((value) => ['B', value]), ['A', 'x']],
};
const onlyB = [{ name: 'shop', value: 'B', data_type: 3 as const, search_type: 1 }];

test('boxes lie as their author wants, and what is outside them has their colour', async () => {
  const chartBase = { shapeDirection: 'horizontal' };
  const value = { FormatObj: { dataFormat: { scale: 'percent', decimal: 1 } } };
  const chart = await draw(
    'BoxPlot',
    { dimensions: ['shop'], measures: [amount()], extensions: { chartBase, value } },
    orders,
  );
  const [boxes, outliers] = seriesOf(chart) as [SeriesOption, SeriesOption];
  // The quartiles of A are 2 and 4, so the whisker may go 1.5 times 2 beyond 4 and ends at 7.
  // Below, the limit would be -1, and the smallest value, 1, holds instead. The whiskers of B end
  // at its own values, 10 and 12.
  expect(boxes.data).toEqual([
    [1, 2, 3, 4, 7],
    [10, 10.5, 11, 11.5, 12],
  ]);
  // The boxes lie, so the value comes first and the position of the category second.
  expect(outliers.data).toMatchObject([{ name: 'A', value: [100, 0] }]);
  expect(listOf<AxisOption>(chart.chartOptions.yAxis)[0]!.data).toEqual(['A', 'B']);
  const label = listOf<AxisOption>(chart.chartOptions.xAxis)[0]!.axisLabel!.formatter as (value: unknown) => string;
  expect(label(0.256)).toBe('25.6%');
  // The drawing library puts the position of the category before the five numbers, and the tooltip
  // has to leave it out.
  expect(told(chart, { seriesType: 'boxplot', dataIndex: 1, value: [1, 10, 10.5, 11, 11.5, 12] })).toBe(
    'B<br/>min: 10<br/>Q1: 10.5<br/>median: 11<br/>Q3: 11.5<br/>max: 12<br/>',
  );
  expect(told(chart, { seriesType: 'scatter', dataIndex: 0 })).toBe('A<br/>100');
});

// The same setting reads differently by language: 500,000 is 50万 in Chinese and 0.5M in English.
test.each([
  ['zh', { scale: 'tenThousand' }, ['0万', '50万', '100万', '150万']],
  ['en', { scale: 'tenThousand' }, ['0', '0.5M', '1M', '1.5M']],
  ['zh', { scale: 'million', decimal: 5 }, ['0.00000百万', '0.50000百万', '1.00000百万', '1.50000百万']],
  ['zh', { decimal: 0 }, ['0', '500000', '1000000', '1500000']],
])('boxes stand by an axis whose numbers have their unit (%s, %j)', async (language, dataFormat, texts) => {
  // The language belongs to chartshow and not to one chart, so it has to go back for the tests
  // that follow. It is set before drawing, as the texts are read from the finished picture.
  onTestFinished(() => chartshow.setLang('zh'));
  chartshow.setLang(language);
  const data = [0, 400_000, 700_000, 1_500_000].map((value) => ['A', value]);
  // Fixed ends and steps give exactly four labels, from 0 to 1,500,000.
  const value = { min: 0, max: 1_500_000, interval: 500_000, FormatObj: { dataFormat } };
  const chart = await draw(
    'BoxPlot',
    { dimensions: ['shop'], measures: [amount()], extensions: { value } },
    { ...orders, data },
  );
  const drawn = chart.drawing!.getZr().storage.getDisplayList(true) as unknown as { style?: { text?: string } }[];
  // Only texts that begin with a digit are labels of the value axis; the category "A" falls out
  // here.
  expect(drawn.flatMap(({ style }) => style?.text ?? []).filter((text) => /^\d/.test(text))).toEqual(texts);
});

test.each(['BoxPlot', 'ViolinPlot', 'Histogram'])('the filters of the page change a %s', async (type) => {
  const dimensions = type === 'Histogram' ? [] : ['shop'];
  const chart = await draw(type, { dimensions, measures: [amount()] }, orders);
  const before = seriesOf(chart)[0]!.data!.length;
  // The same table is handed over again with the update, so a change in the result can come only
  // from the filter.
  chart.setFilterParams(onlyB);
  await chart.update(null, orders);
  const after = seriesOf(chart)[0]!.data!;
  // A histogram counts its bars, the others their categories: of A and B, only B is left.
  expect([before, after.length]).toEqual(type === 'Histogram' ? [4, 3] : [2, 1]);
  // With A gone, B moves to position 0; 10 and 12 are its ends.
  if (type === 'ViolinPlot') expect(after).toMatchObject([{ name: 'B', value: [0, 10, 12], median: 11, count: 3 }]);
});

test.each(['BoxPlot', 'Histogram'])("limits that were left empty don't hold the axis of a %s at 0", async (type) => {
  const empty = { min: '', max: '' };
  const dimensions = type === 'Histogram' ? [] : ['shop'];
  // The limits stand in both places where a record may hold them, so neither may set an end of the
  // axis.
  const settings = { yAxis: empty, extensions: { value: empty } };
  const chart = await draw(type, { dimensions, measures: [amount()], chartConfig: settings }, orders);
  const [axis] = listOf<AxisOption>(chart.chartOptions.yAxis);
  expect([axis!.min, axis!.max]).toEqual([undefined, undefined]);
});

test('candles have averages of as many days as there are', async () => {
  const prices = ['open', 'close', 'low', 'high'];
  // On day 0 the price opens at 0, closes at 2 and lies between -1 and 3; each day adds 1 to all
  // four.
  const data = Array.from({ length: 8 }, (_, day) => [`${day + 1}`, day, day + 2, day - 1, day + 3]);
  const measures = prices.map((name) => ({ name, type: 2, aggregate: 'sum' }));
  const chart = await draw('Candlestick', { dimensions: ['day'], measures }, { columns: ['day', ...prices], data });
  const [candles, ...averages] = seriesOf(chart);
  expect([candles!.data![0], averages.map(({ name }) => name)]).toEqual([[0, 2, -1, 3], ['MA5']]);
  // The closing prices begin with 2, 3, 4, 5 and 6, whose average is 4. The four days before have
  // too few prices behind them, and a dash leaves them empty.
  expect(averages[0]!.data).toEqual(['-', '-', '-', '-', 4, 5, 6, 7]);
});

test('a river flows by local days, over gaps and past what is no date', async () => {
  // Nothing is given for February, B has an empty value in January, and "soon" is no date.
  const data = [
    ['2026-01-01', 'A', 3],
    ['2026-03-01', 'A', 4],
    ['2026-01-01', 'B', null],
    ['soon', 'B', 9],
  ];
  // Fields that an analysis binds to colours belong to no moment of a stream.
  const visualEncodings = { version: 1, color: { fields: [amount({ encodingRole: 'measure' })] } };
  const record = { dimensions: [{ name: 'day', type: 1 }, 'kind'], measures: [amount()], visualEncodings };
  const chart = await draw('ThemeRiver', record, { columns: ['day', 'kind', 'amount'], data });
  // The expected times are midnight where the test runs. Read as UTC, the same days would be off
  // by the time zone.
  const [january, march] = [0, 2].map((month) => new Date(2026, month).getTime());
  const points = seriesOf(chart)[0]!.data as unknown[][];
  // B keeps its place in January with 0, while the row without a date is gone. Both sides are
  // sorted, as the order of the points doesn't matter here.
  expect(points.toSorted()).toEqual(
    [
      [january, 3, 'A'],
      [january, 0, 'B'],
      [march, 4, 'A'],
    ].toSorted(),
  );
});

test('the scale of a heat map fits its data, and its labels say what their author wrote', async () => {
  const data = [
    ['x', 'u', 1500],
    ['y', 'u', 4500],
    ['y', 'v', 2000],
  ];
  // The label text comes out as a placeholder for the summed amount inside markup, with a space
  // that doesn't break.
  const record = {
    dimensions: ['across', 'up'],
    measures: [amount({ format: { addSuffix: '元' } })],
    extensions: {
      chartStyle: { colorCard: true },
      seriesLabels: { labelFormatter: `自定义**/*<p>\${${'amount(求和)'}}&nbsp;左右</p>` },
    },
  };
  const chart = await draw('Thermal', record, { columns: ['across', 'up', 'amount'], data });
  const [cells] = seriesOf(chart) as [SeriesOption];
  // Each cell holds its column, its row and its value. No cell is made for x and v, which the data
  // never pairs.
  expect(cells.data).toEqual([
    [0, 0, 1500],
    [1, 0, 4500],
    [1, 1, 2000],
  ]);
  expect(chart.chartOptions.visualMap).toMatchObject({ show: true, min: 1500, max: 4500 });
  const label = cells.label!.formatter as (point: PlainRecord) => string;
  // The placeholder becomes the value with its suffix, and neither the tags nor the space are
  // left.
  expect(label({ dataIndex: 1, data: cells.data![1] })).toBe('4500元左右');
  expect(told(chart, { name: 'y', seriesName: 'amount', data: cells.data![1], value: cells.data![1] })).toBe(
    ' y u<br/> amount:4500元',
  );
  // Going back to the default label drops the author's words but keeps the suffix, which belongs
  // to the format of the measure.
  await chart.update({ extensions: { seriesLabels: { labelFormatter: '默认**/*' } } } as never);
  expect((seriesOf(chart)[0]!.label!.formatter as (point: PlainRecord) => string)({ value: [0, 0, 7] })).toBe('7元');
  // Of so many cells, the values would cover each other.
  const many = Array.from({ length: 100 }, (_, place) => [`${place}`, 'u', 1500 + place]);
  await chart.update(null, { columns: ['across', 'up', 'amount'], data: many });
  expect(seriesOf(chart)[0]!.label!.show).toBe(false);
});

test('lines around a middle', async () => {
  // The two shops become the angles of the circle, in the order in which the data names them.
  const chart = await draw('PolarLine', { dimensions: ['shop'], measures: [amount()] }, orders);
  expect(seriesOf(chart)).toMatchObject([{ type: 'line', coordinateSystem: 'polar' }]);
  expect(isRecord(chart.chartOptions.angleAxis) && chart.chartOptions.angleAxis.data).toEqual(['A', 'B']);
});
