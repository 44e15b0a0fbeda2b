/*
 * Checks the arithmetic of four chart types on small inputs whose results can be worked out by
 * hand. Each helper is called directly with plain arrays, without a chart or a data handler, and
 * the edge cases are in the tables: empty lists, equal values, texts and missing numbers.
 */
import { expect, test } from 'vitest';
import { prepareBoxplotData } from '../boxPlot/boxes';
import { calculateMA } from '../candlestick/movingAverage';
import { binData } from '../histogram/bins';
import { bandwidthOf, buildViolinShape, kernelDensityEstimation } from '../violinPlot/density';

/** The numbers behind histograms, candles, boxes and violins. */

test.each<[unknown, Parameters<typeof binData>[1], string]>([
  [[1, 2, 2, 3, 4, 7, 8, 9], {}, '1.0-3.0: 3, 3.0-5.0: 2, 5.0-7.0: 0, 7.0-9.0: 3'],
  [[5], {}, '5.0-6.0: 1'],
  [new Array(8).fill(3), { binMethod: 'scott' }, '3.0-4.0: 8, 4.0-5.0: 0, 5.0-6.0: 0, 6.0-7.0: 0'],
  [[null, '', '  ', 'abc', '12'], {}, '12.0-13.0: 1'],
  [[0, 0.1], { binMethod: 'custom', binCount: '2.4' }, '0.00-0.05: 1, 0.05-0.10: 1'],
  [[-1.5, 1.5], { binMethod: 'custom', binCount: 2 }, '-1.5-0.0: 1, 0.0-1.5: 1'],
  [[1, 2], { binMethod: 'custom', binCount: 0 }, '1.0-1.5: 1, 1.5-2.0: 1'],
  ['none', {}, ''],
])('%j in bins by %j', (values, settings, bins) => {
  const { labels, counts } = binData(values, settings);
  expect(labels.map((label, at) => `${label}: ${counts[at]}`).join(', ')).toBe(bins);
});

test('there are never more bins than can be seen', () => {
  // A billion bins would exhaust memory, so the count asked for is capped at 1000.
  expect(binData([0, 1], { binMethod: 'custom', binCount: 1e9 }).counts).toHaveLength(1000);
});

// A place has an average only when its whole window is there and numeric: with a period of 2, NaN
// spoils places 1 and 2, and place 3 gives (3 + 5) / 2 = 4.
test.each([
  [[10, 11, 12, 13, 14], 3, ['-', '-', 11, 12, 13]],
  [[1, 2, 2], 3, ['-', '-', 1.67]],
  [[1, Number.NaN, 3, 5], 2, ['-', '-', '-', 4]],
  [[1, 2], 5, ['-', '-']],
])('averages of %j over %i', (values, period, means) => {
  expect(calculateMA(values, period)).toEqual(means);
});

// A box runs from whisker to whisker. For 1, 2, 3, 4, 100 the quartiles are 2 and 4, so the upper
// limit is 4 + 1.5 * 2 = 7 and 100 falls outside. The lower limit of -1 gives way to the smallest
// value, 1.
test.each<[number[], unknown, number[], number[]]>([
  [[100, 3, 1, 2, 4], undefined, [1, 2, 3, 4, 7], [100]],
  [[100, 3, 1, 2, 4], 'none', [1, 2, 3, 4, 100], []],
  [[100, 3, 1, 2, 4], 0, [1, 2, 3, 4, 100], []],
  [[1, 2, 3, 4], '1.5', [1, 1.75, 2.5, 3.25, 4], []],
  [[8], undefined, [8, 8, 8, 8, 8], []],
  [[0.1, 0.2, 0.3, 0.4, 5], undefined, [0.1, 0.2, 0.3, 0.4, 0.7], [5]],
  [[], undefined, new Array(5).fill(Number.NaN), []],
])('the box of %j with whiskers of %j', (values, boundIQR, box, outliers) => {
  // The leading group [1] moves the tested one to index 1, which its outliers must carry as their
  // first number.
  const found = prepareBoxplotData([[1], values], { boundIQR });
  expect([found.boxData[1], found.outliers]).toEqual([box, outliers.map((value) => [1, value])]);
});

test('a violin is as wide as its values are dense', () => {
  const { x, density } = kernelDensityEstimation([3, 1, 2], 1, 3);
  expect([x, density[1]]).toEqual([[1, 2, 3], expect.closeTo(0.2943, 4)]);
  // Three heights give six points, two for each height; the densest reaches the full half width, 2
  // ± 0.4.
  const shape = buildViolinShape(2, x, density, 0.4);
  expect([shape.length, shape[1], shape[4]]).toEqual([6, [2.4, 2], [1.6, 2]]);
  // Without any density the outline collapses onto its centre instead of dividing by 0.
  expect(buildViolinShape(2, [1, 2], [0, 0], 0.4).every(([place]) => place === 2)).toBe(true);
  expect(kernelDensityEstimation([5, 5], bandwidthOf([5, 5]), 5).x).toEqual([5, 5.25, 5.5, 5.75, 6]);
});
