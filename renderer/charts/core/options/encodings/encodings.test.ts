/*
 * Compiles encodings into sample options without drawing them and reads the results from the
 * options. Most tests go through encode, which returns the options it has changed, and pick out
 * series, points and scales with the small helpers below it. The later tests call the functions
 * for settings, colours, sums, texts and stacks directly, with numbers small enough to work out by
 * hand.
 */
import { expect, test } from 'vitest';
import { deepCopy } from '../../../../kernel/records';
import type { ChartOption, SeriesOption } from '../../../../platform/drawing';
import type { BoundField } from '../../../contracts';
import { rowOfPoint } from '../../base/mark';
import { compileVisualEncodings } from './compile';
import { buildContext, colorForValue, sizeForValue } from './context';
import type { Row } from './fields';
import type { EncodedPoint } from './points';
import { aggregate } from './rows';
import { byCity, byValue, dimension, everything, measure, options, rows, traitsOf } from './samples';
import { readEncodings } from './settings';
import { formatTemplate } from './templates';
import { applyVariableBarStackBounds, getVariableBarSlots } from './variableBars';

/**
 * By default each call works on a fresh copy, so the samples stay untouched between tests. Passing
 * options that were compiled before encodes them again, and passing no encodings takes back what
 * was there.
 */
function encode(
  chartType: string,
  encodings: object | undefined,
  chartOptions = deepCopy(options[chartType]!),
): ChartOption {
  const measures = [measure('sales'), measure('cost')];
  // Undefined must stay undefined: a record with only a version would be an encoding with default
  // settings, not the absence of one.
  const visualEncodings = encodings && { version: 1, ...encodings };
  compileVisualEncodings({
    traits: traitsOf(chartType),
    rowOf: rowOfPoint,
    chartOptions,
    visualEncodings,
    dimensions: [dimension('city')],
    measures,
    data: rows,
  });
  return chartOptions;
}

test.each(Object.keys(options))('%s: what was encoded is taken back exactly, and twice is as once', (chartType) => {
  const option = encode(chartType, everything);
  const once = JSON.stringify(option);
  // Makes sure that something was encoded at all, or the two checks after it would prove nothing.
  expect(once).not.toBe(JSON.stringify(options[chartType]));
  expect(JSON.stringify(encode(chartType, everything, option))).toBe(once);
  // The strict comparison also fails on a key that is left behind with the value undefined.
  expect(encode(chartType, undefined, option)).toStrictEqual(options[chartType]);
});

const seriesIn = ({ series }: ChartOption) => series as SeriesOption[];
const pointsIn = (option: ChartOption, series = 0) => seriesIn(option)[series]!.data as EncodedPoint[];
/**
 * Takes one scale or a list of them, and keeps only the settings that the tests compare.
 */
const scalesIn = ({ visualMap }: ChartOption) =>
  [visualMap].flat().map((scale) => {
    const { type, dimension, seriesIndex, min, max } = scale as Record<string, unknown>;
    return { type, dimension, seriesIndex, min, max };
  });

test('colours of values and of names stand at the points, and a scale explains them', () => {
  const numeric = encode('Bar', byValue);
  // The scale is fitted to the drawn marks, whose costs are 3 and 5, so these take the two end
  // colours. The rows behind them reach from 1 to 5.
  expect(pointsIn(numeric).map(({ itemStyle }) => itemStyle!.color)).toEqual(['#000000', '#ffffff']);
  // The scale applies to no series, because the points already carry their colours.
  expect(scalesIn(numeric)).toEqual([{ type: 'continuous', dimension: 3, seriesIndex: [], min: 3, max: 5 }]);
  const named = encode('Bar', byCity);
  expect(new Set(pointsIn(named).map(({ itemStyle }) => itemStyle!.color)).size).toBe(2);
  expect(named.visualMap).toMatchObject([{ categories: ['A', 'B'], seriesIndex: [] }]);
});

// Here the points have no colour of their own: the cost of 3 stands in the value, and the
// dimension of the scale is its index there. In [20, 'A', null, 3] that is 3.
test.each([
  ['bar3D', [0, 20, 0, 3], [{ type: 'continuous', dimension: 3, seriesIndex: [0] }]],
  ['Bidirectional', [20, 'A', 3], [{ type: 'continuous', dimension: 2, seriesIndex: [0, 1] }]],
  ['PolarBar', [20, 'A', null, 3], [{ type: 'continuous', dimension: 3, seriesIndex: [0] }]],
  ['HorizontalEvent', [0, 0, 3], [{ type: 'continuous', dimension: 2, seriesIndex: [0] }]],
  ['Thermal', [0, 0, 1, 3], [{ dimension: 3, min: 3, max: 5 }]],
  ['HeatMap', [0, 0, 3], [{ dimension: 2, min: 3, max: 5 }]],
])('%s: a scale reads the colours from the values', (chartType, value, scales) => {
  const option = encode(chartType, byValue);
  const [point] = pointsIn(option);
  expect(point!.value).toEqual(value);
  expect(point!.itemStyle).toBeUndefined();
  expect(scalesIn(option)).toMatchObject(scales);
});

test('kinds with marks of their own take the encodings where they draw them', () => {
  expect(pointsIn(encode('Bidirectional', byValue), 1)[0]!.value).toEqual([20, 'C', 3]);
  // The third series is not rewritten for the scale and keeps a plain number.
  expect(pointsIn(encode('Bidirectional', byValue), 2)[0]!.value).toBe(20);
  expect(scalesIn(encode('PictorialBar', byValue))).toMatchObject([{ min: 3, max: 5 }]);
  expect(pointsIn(encode('Pareto', byValue), 1)[0]!.itemStyle).toBeUndefined();
  expect(seriesIn(encode('Gauge', { label: { show: false } }))[0]!.detail).toMatchObject({ show: false, fontSize: 20 });
  // The costs add up to 8, which lies beyond the rows' scale from 1 to 5, so the hand takes the
  // colour of the upper end.
  expect(seriesIn(encode('Gauge', byValue))[0]!.pointer).toEqual({ itemStyle: { color: '#ffffff' } });
  const ring = pointsIn(encode('Ring', { ...byValue, label: { fields: [measure('cost')], template: '{cost}!' } }), 1);
  expect(ring[0]).toMatchObject({
    itemStyle: { normal: { x: 1 } },
    label: { normal: { show: true, formatter: '8!' } },
  });
  // Zero counts as not set at either end, which leaves the defaults of 8 and 40.
  expect(seriesIn(encode('Wordcloud', { size: { fields: [measure('sales')], min: 0, max: 0 } }))[0]!.sizeRange).toEqual(
    [8, 40],
  );
  expect(seriesIn(encode('Parallel', byValue))[0]!.data).toMatchObject([{ lineStyle: { color: '#000000' } }, {}]);
  const [root] = pointsIn(encode('RectTree', { size: { fields: [measure('sales')] } }));
  expect((root!.children as EncodedPoint[]).map(({ value }) => value)).toEqual([20, 30]);
  // With equal ends the size is the same whatever the row holds, so each call checks one width.
  const wide = (min: number) => encode('RouteMap', { size: { fields: [measure('sales')], min, max: min } });
  expect([2, 40].map((min) => pointsIn(wide(min), 1)[0]!.lineStyle)).toEqual([{ width: 1 }, { width: 10 }]);
  // A third of the whole is rounded to two places, as 33.33.
  expect(pointsIn(encode('PercentStackBar', byValue)).map(({ value }) => value)).toEqual([33.33, 50]);
});

test.each(['PolarBar', 'Thermal'])('the scale that colours a %s has as many steps as its author wants', (chartType) => {
  const { visualMap } = encode(chartType, { color: { ...byValue.color, mode: 'steps', steps: 3 } });
  const [scale] = [visualMap].flat() as { inRange: { color: string[] } }[];
  // The scale lists 101 colours to hide the seams between steps, so repeated ones are dropped
  // first. Three steps leave the ratios 0, 0.5 and 1.
  expect([...new Set(scale!.inRange.color)]).toEqual(['#000000', '#808080', '#ffffff']);
});

test('a measure without a number colours by name', () => {
  const option = encode('bar3D', { color: { fields: [measure('none')] } });
  // No row has a number for this field, so the scale lists names, although the field is a measure.
  expect(option.visualMap).toMatchObject([{ type: 'piecewise', seriesIndex: [] }]);
});

test('legends and plot make room for the scales', () => {
  const { legend, grid } = encode('Bar', everything);
  expect([legend, grid]).toEqual([{ bottom: 92 }, { bottom: '10%' }]);
  expect(encode('Line', byValue).grid).toEqual({ bottom: 62, containLabel: true });
});

test('channels and settings that were never made have their defaults', () => {
  // Null, or a list where a record belongs, counts as never set, both for a channel and for a
  // setting within it. Only the rotation is a real choice and must survive.
  const saved = { version: 1, color: null, size: [], label: { show: null, fields: null, rotation: 30 } };
  expect(readEncodings(saved)).toEqual({
    ...readEncodings({ version: 1 }),
    label: expect.objectContaining({ rotation: 30, show: true, fields: [] }),
  });
});

test('colours and sizes between the ends', () => {
  const { color, size } = readEncodings({ version: 1, ...byValue, size: { scale: 'log', min: 10, max: 110 } })!;
  const steps = { ...color, mode: 'steps' };
  // Five steps have four gaps: 0.6 * 4 = 2.4 rounds to 2, a ratio of 0.5, while 0.63 * 4 = 2.52
  // rounds to 3, a ratio of 0.75.
  expect([0.6, 0.63].map((value) => colorForValue(value, [0, 1], steps))).toEqual(['#808080', '#bfbfbf']);
  // Equal ends would divide by zero, so the middle colour is taken.
  expect(colorForValue(7, [7, 7], color)).toBe('#808080');
  expect(sizeForValue(0.5, [0, 1], size)).toBeCloseTo(10 + 100 * Math.log10(5.5));
  // The root of 0.25 is 0.5, and halfway between the defaults 8 and 40 lies 24.
  expect(sizeForValue(0.25, [0, 1], { ...size, scale: 'sqrt', min: 0, max: 0 })).toBe(24);
  // Before a compiler fits it to the marks, the extent is that of the single rows.
  expect(buildContext(rows, readEncodings({ version: 1, ...byValue })!).colorExtent).toEqual([1, 5]);
});

test.each([
  ['sum', 3],
  ['mean', 1],
  ['count', 2],
  ['dcount', 2],
  ['min', 0],
  ['head', 1],
  ['tail', 0],
  ['other', undefined],
])('%s of a few values, as a bar has it', (method, result) => {
  // The text 2.00 is read as a number, so the sum is 3. The mean divides it by three, for 1, 2 and
  // 0, which shows that null is passed over but zero is not.
  const values = [{ x: 1 }, { x: '2.00' }, { x: '' }, { x: null }, { x: 0 }];
  const field: BoundField = { uuid: 'x', type: 2, ...measure('x', method) } as BoundField;
  expect(aggregate(values, field)).toBe(result);
});

test('groups hold their counts: one shows its own, several add up', () => {
  const counts = measure('x', 'count');
  // Each row already holds a count, so 7 and 2 give 9 and not the number of rows.
  const shown = [[{ x: 7 }], [{ x: 7 }, { x: 2 }]].map((groups) => aggregate(groups, counts, { grouped: true }));
  expect(shown).toEqual([7, 9]);
});

test('a weighted mean follows from its formula, and a column that nobody may see has no total', () => {
  const rate = measure('rate', 'weightMean');
  const orders = [
    { rate: 0.5, profit: 10, sales: 20 },
    { rate: 0.04, profit: 40, sales: '1,080' },
  ];
  // The sums are divided, not the rates averaged: (10 + 40) / (20 + 1080) is 0.045455, where the
  // plain mean of the rates would be 0.27. The comma in 1,080 must be read as part of the number.
  expect(aggregate(orders, rate, { formulas: { rate: 'profit / sales' } })).toBe(0.045455);
  expect(aggregate(orders, measure('profit'), { masked: { profit: { mask_type: 'col_permission' } } })).toBeUndefined();
});

test('texts name fields in braces', () => {
  const row: Row = { city: '<A>', sales: 3 };
  const fields = [dimension('city'), measure('sales')];
  // Both forms of braces work, with or without a dollar sign and spaces. A name that no field has
  // stays as written, and the last argument has the values escaped for HTML.
  expect(formatTemplate(`{city} \${ sales } {gone}`, row, fields, true)).toBe('&lt;A&gt; 3 {gone}');
  expect(formatTemplate('', row, fields, false)).toBe('city: <A> sales: 3');
});

test('bars of a stack stand on each other, up and down on their own', () => {
  const stack = [3, -2, 4].map((value) => ({ stack: 's', data: [{ value }] }));
  // Each bar starts where the last one of the same sign ended: 4 stands on 3 and reaches 7, while
  // -2 starts again from 0.
  expect(applyVariableBarStackBounds(stack).flat()).toEqual([
    { start: 0, end: 3 },
    { start: 0, end: -2 },
    { start: 3, end: 7 },
  ]);
  // Series of one stack share a slot, and the one without a stack gets its own.
  expect(getVariableBarSlots([...stack, {}])).toEqual({ slotIndexes: [0, 0, 0, 1], slotCount: 2 });
});
