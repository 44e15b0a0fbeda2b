/*
 * Checks how two value axes get their zeros at one height, and how the settings of a series are
 * found and applied. All of it runs on plain objects, without drawing a chart.
 */
import { expect, test } from 'vitest';
import type { AxisOption } from '../../../platform/drawing';
import { applyComboSeriesType, findComboSeriesConfig } from './kinds';
import { alignZeros, calcLineBarYaxisMinMax } from './valueAxes';

// From -5 to 10 reaches half as far down as up, so 0 to 100 becomes -50 to 100. A range of nothing
// but 0 has no scale to widen by.
test.each([
  [
    { min: 0, max: 100 },
    { min: -5, max: 10 },
    { min: -50, max: 100 },
    { min: -5, max: 10 },
  ],
  [
    { min: 0, max: 0 },
    { min: -5, max: 10 },
    { min: 0, max: 0 },
    { min: -5, max: 10 },
  ],
])('zeros at one height: %j and %j', (one, other, y1, y2) => {
  expect(calcLineBarYaxisMinMax(one, other)).toEqual({ y1, y2 });
});

test('aligned axes end at round numbers, and count stacks', () => {
  const axes: AxisOption[] = [{}, {}];
  const series = [
    { stack: 'a', data: [60, 10] },
    { stack: 'a', data: [30, 10] },
    { yAxisIndex: 1, data: [-3, 7] },
  ];
  alignZeros(axes, series, 'yAxisIndex');
  // The stack reaches 90, which gives steps of 20; the second axis reaches 7, which gives steps of
  // 2. Both take five steps up and two down.
  expect(axes.map(({ min, max }) => [min, max])).toEqual([
    [-40, 100],
    [-4, 10],
  ]);
  const fixed: AxisOption[] = [{ max: 5 }, {}];
  alignZeros(fixed, series, 'yAxisIndex');
  expect(fixed).toEqual([{ max: 5 }, {}]);
});

/**
 * The position comes before the name: at 0, the last entry wins over the one called "a".
 */
const entries = [{ name: 'a' }, { name: '度量二', type: 'line' }, { name: 'c', seriesIndex: '0' }];
test.each([
  ['a', 0, 2],
  ['a', 3, 0],
  ['x', 1, 1],
  ['x', 2, undefined],
])('the settings of series %s at %i', (name, index, place) => {
  expect(findComboSeriesConfig(entries, name, index)).toBe(place === undefined ? null : entries[place]);
});

test('kinds of series', () => {
  const bars = { stack: 's', areaStyle: {} };
  expect(applyComboSeriesType(bars, 'pie')).toEqual({ type: 'bar' });
  expect(applyComboSeriesType(bars, 'line', { lineWidth: '3' })).toEqual({
    type: 'line',
    showSymbol: true,
    symbolSize: 6,
    smooth: false,
    lineStyle: { width: 3 },
  });
  expect(applyComboSeriesType(bars, 'area').areaStyle).toBeDefined();
});
