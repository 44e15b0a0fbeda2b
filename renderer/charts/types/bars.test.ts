/*
 * Checks the numbers that the option helpers of the bar types compute, calling them on small
 * literals without a widget. Some helpers return their result, while createSeriesData and
 * transformSeriesDataForRender write into the option they are given, so the tests read that option
 * afterwards.
 */
import { expect, test } from 'vitest';
import type { ChartOption, SeriesOption } from '../../platform/drawing';
import { transformSeriesDataForRender } from './bar3D/option';
import { resolveBidirectionalLayout } from './bidirectional/option';
import { resolveComparisonLayout } from './comparisonBar/option';
import { createSeriesData, drawnSeries } from './fallBar/option';
import { linePoints, runningShares } from './pareto/option';
import { normalizePolarSeries } from './polarBar/option';
import { sharesOf } from './shared/shares';

/** What the types of the family compute. */

test.each([
  [[10, -4, 6], [0, 6, 6], [10, '-', 6], ['-', 4, '-'], 0],
  [[-5, 10, 0], [0, -5, 5], ['-', 10, 0], [5, '-', '-'], -5],
])('the waterfall of %j', (data, base, rises, falls, firstBase) => {
  // The three empty series receive base, rises and falls. With 10, -4, 6 the total runs 10, 6, 12,
  // so the fall of 4 and the last rise both stand on 6.
  const chartOptions: ChartOption = { series: [{}, {}, {}] };
  createSeriesData({ data, chartOptions });
  const series = chartOptions.series as SeriesOption[];
  expect(series.map((one) => one.data)).toEqual([base, rises, falls]);
  expect(drawnSeries(series)[0]!.data![0]).toMatchObject({ value: firstBase });
});

test.each([
  [
    [30, 20, 50],
    [30, 50, 100],
  ],
  [
    [1, 1, 1],
    [33, 67, 100],
  ],
  [[0, 0], []],
])('the running shares of %j', (values, percentages) => {
  // Three equal values give 33, 67, 100 because the running sum is rounded; adding up rounded
  // shares would end at 99.
  expect(runningShares(values).percentages).toEqual(percentages);
  expect(linePoints(percentages, false)).toEqual(percentages.length > 0 ? ['-', ...percentages] : []);
});

test('shares leave texts alone, and a total of 0 has none', () => {
  const shares = sharesOf([{ data: [2, 0] }, { data: ['text', null] }, { data: [6, 0] }]);
  expect(shares.map(({ data }) => data)).toEqual([
    [25, 0],
    ['text', null],
    [75, 0],
  ]);
});

test('shares of rises and falls stay within 100', () => {
  // 60 and -40 are measured against 100, the sum of their sizes, as the signed sum of 20 would
  // make 60 into 300 percent.
  const shares = sharesOf([{ data: [60, -1] }, { data: [-40, -3] }]);
  expect(shares.map(({ data }) => data)).toEqual([
    [60, 25],
    [-40, 75],
  ]);
});

test('solid bars on each other', () => {
  const option = { series: [{ data: [1, ['a', 5]] }, { data: [3, undefined] }, {}] };
  // The third number is where a bar starts: 3 stands on 1, and the undefined value counts as 0 but
  // still starts at 5.
  transformSeriesDataForRender(option, true);
  expect(option.series.map(({ data }) => data)).toEqual([
    [
      [0, 1, 0],
      [1, 5, 0],
    ],
    [
      [0, 3, 1],
      [1, 0, 5],
    ],
    [],
  ]);
});

test('polar bars lose their level axes alone', () => {
  expect(normalizePolarSeries([null, 'a', { xAxisIndex: 1, stack: 's' }])).toEqual([
    null,
    'a',
    { stack: 's', type: 'bar', coordinateSystem: 'polar' },
  ]);
});

test('panels back to back stay inside the drawing', () => {
  expect(resolveBidirectionalLayout({ leftMargin: '80%', centerPosition: 120 })).toMatchObject({
    left: { left: '80%', width: '20%' },
    center: { left: '120%' },
    right: { right: '5%', width: '30%' },
  });
  // Half the gap of 8 goes to each side of 40, so the left panel ends at 36 and the right one
  // begins at 44.
  expect(resolveComparisonLayout({ centerPosition: 40, centerGap: 8 })).toMatchObject({
    left: { right: '64%' },
    right: { left: '44%' },
  });
  expect(resolveComparisonLayout({ leftMargin: 30, centerPosition: 20 }).left.right).toBe('70%');
});
