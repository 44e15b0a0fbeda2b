/*
 * Pins down the numbers behind calculated measures, starting with helpers that take plain arrays,
 * keys and strings. The later tests run `applyCalculations` over small frames, where the choice of
 * rows that belong together matters as well. Expected values are written out by hand, so changing
 * a numeric mode code or a blank result breaks a test here.
 */
import { expect, test } from 'vitest';
import { DataFrame } from '../../../../kernel/frame/DataFrame';
import type { BoundField, CalculationDetails } from '../../../contracts';
import { calculateAccumulation, calculatePercentage, calculateRank, getAllValues } from './calculations';
import { expressionNumeric } from './formula';
import { applyCalculations } from './index';
import { compare, getContrastKey, getGroupByStatisticalCycle, parseDataByType, replaceHandle } from './periods';

// Without a `sortOrder`, equal values still get places of their own, in row order: 5, 3, 5 gives
// 1, 3, 2. An unknown method yields an empty list, not one blank per row.
test.each<[string, unknown[], CalculationDetails, unknown[]]>([
  ['ascending, a missing value with the smallest', [10, null, 30], { sortMode: 1 }, [1, 2, 3]],
  ['descending', [5, 3, 5], {}, [1, 3, 2]],
  ['equal values share a place and leave a gap', [5, 3, 5, 4], { sortOrder: 2 }, [1, 4, 1, 3]],
  ['equal values share a place without a gap', [5, 3, 5, 4], { sortOrder: 3 }, [1, 3, 1, 2]],
  ['an unknown method', [1, 2], { sortOrder: 9 }, []],
])('rank: %s', (_, values, details, ranks) => {
  expect(calculateRank(values, details)).toEqual(ranks);
});

// 29 of 100 guards the rounding, as 0.29 * 100 falls just below 29 in floating point. A total of
// zero leaves every share blank. In running values a gap or a text repeats the last result and
// does not count towards the mean: 11.1 / 3 is 3.7.
test('shares, running and whole values', () => {
  expect(calculatePercentage([1, 1, 1], {})).toEqual(['33%', '33%', '33%']);
  expect(calculatePercentage([29, 71, null], {})).toEqual(['29%', '71%', '']);
  expect(calculatePercentage([1, -1], {})).toEqual(['', '']);
  const values = [null, 4, 0.1, 'x', 7];
  const running = (accumulationType: number) => calculateAccumulation(values, { accumulationType });
  expect([1, 2, 3, 4].map(running)).toEqual([
    [null, 4, 4.1, 4.1, 11.1],
    [null, 4, 2.05, 2.05, 3.7],
    [null, 4, 4, 4, 7],
    [null, 4, 0.1, 0.1, 0.1],
  ]);
  // Read at the missing value, which still shows the result of the whole column: sum 4, mean 4 /
  // 2, largest 3, smallest 1.
  expect([1, 2, 3, 4].map((allValue) => getAllValues([1, null, 3], { allValue })[1])).toEqual([4, 2, 3, 1]);
});

// Keys are counted back as text, so a month before 2024-03-31 is 2024-02-31, a key that no real
// day has. Weeks have no counterpart a month or a quarter earlier, hence undefined.
test.each([
  [1, 1, '2024-03-01', '2024-02-29'],
  [1, 2, '2024-03-05', '2024-02-27'],
  [1, 3, '2024-01-31', '2023-12-31'],
  [1, 3, '2024-03-31', '2024-02-31'],
  [1, 4, '2024-02-10', '2023-11-10'],
  [1, 5, '2024-03-05', '2023-03-05'],
  [2, 2, '2024-10', '2024-09'],
  [2, 2, '2024-01', '2023-53'],
  [2, 3, '2024-10', undefined],
  [2, 4, '2024-10', undefined],
  [2, 5, '2024-10', '2023-10'],
  [3, 3, '2024-01', '2023-12'],
  [3, 3, '2024-10', '2024-09'],
  [3, 4, '2024-03', '2023-12'],
  [3, 4, '2024-01', '2023-10'],
  [3, 4, '2024-04', '2024-01'],
  [3, 5, '2024-04', '2023-04'],
  [4, 4, '2024-1', '2023-4'],
  [4, 4, '2024-3', '2024-2'],
  [4, 5, '2024-3', '2023-3'],
  [5, 5, '2024', '2023'],
])('cycle %s against %s: %s is compared with %s', (cycle, loopCycle, key, contrast) => {
  expect(getContrastKey(key, cycle, loopCycle)).toBe(contrast);
});

// Weeks start on Monday, and the one with January 1 is the first, even if it is a single Sunday as
// in 2023. The last days of December stay in their own year, as week 53.
test.each([
  ['2024-12-30', '2024-12-30', '2024-53', '2024-12', '2024-4', '2024'],
  ['2023-01-01', '2023-01-01', '2023-01', '2023-01', '2023-1', '2023'],
  ['2023-01-02', '2023-01-02', '2023-02', '2023-01', '2023-1', '2023'],
])('the periods of %s', (day, ...keys) => {
  expect([1, 2, 3, 4, 5].map((cycle) => getGroupByStatisticalCycle(day, cycle))).toEqual(keys);
});

// A small number such as 2024 is read as a year, a large one as milliseconds in UTC.
test.each([
  ['2024年3月5日', '2024-03-05'],
  ['2024-03-05 14:00', '2024-03-05'],
  [Date.UTC(2024, 2, 5), '2024-03-05'],
  ['soon', ''],
  [2024, '2024-01-01'],
  [null, ''],
])('%s is the day %s', (value, day) => {
  expect(parseDataByType(value)).toBe(day);
});

// The growth is divided by the signed earlier value: 15 / -5 is -300%. An earlier value of zero or
// none blanks all three results, even the earlier value itself.
test.each([
  [10, 12.5, [10, 2.5, '25%']],
  [-5, 10, [-5, 15, '-300%']],
  [0, 10, ['', '', '']],
  [undefined, 10, ['', '', '']],
])('from %s to %s', (berforeCount, count, results) => {
  expect([1, 2, 3].map((type) => replaceHandle({ berforeCount, count, type }))).toEqual(results);
});

// Floating-point residue must vanish: 10 * 0.01 * 3 - 0.3 has to be exactly 0. A comparison counts
// as 1 inside arithmetic but is blank as the final result, and so is whatever the formula language
// does not know.
test.each<[string, number | '']>([
  ['(本期-同期)/同期', -3],
  ['(本期 * 1)', 10],
  ['sqrt(本期 + 6) * -1', -4],
  ['本期 * 0.01 * 3 - 0.3', 0],
  ['round(-2.5)', -2],
  ['(本期 > 同期) * 100', 100],
  ['本期 > 同期', ''],
  ['本期 / 0', Number.POSITIVE_INFINITY],
  ['sqrt(同期)', ''],
  ['本期.constructor("x")()', ''],
  ['window', ''],
  ['abs(本期, 2)', ''],
  ['', ''],
])('the formula %s gives %s', (formula, value) => {
  expect(expressionNumeric(formula, { 本期: 10, 同期: -5 })).toBe(value);
});

// Rows of one month are summed before they are compared: February has 5 + 20 = 25, against 10 in
// January, and both of its rows show 15. April stays blank because March has no rows.
test('each row shows the comparison of its period', () => {
  const days = ['2024-01-05', '2024-02-01', '2024-02-20', '2024-04-01', ''];
  const months = { statisticalCycle: 3, loopCycle: 3, calcOrder: 2 };
  expect(compare({ days, values: [10, 5, 20, 7, 1] }, months)).toEqual(['', 15, 15, '', '']);
  expect(compare({ days, values: [10, 5, 20, 7, 1] }, { ...months, loopCycle: 1 })).toEqual(['', '', '', '', '']);
  expect(compare({ days, values: [10, 5, 20, 7, 1] }, { ...months, calcOrder: 4, customFormula: '本期/同期' })).toEqual(
    ['', 2.5, 2.5, '', ''],
  );
});

/**
 * The name doubles as the id, so that fields find the frame's columns by either.
 */
const field = (name: string, extra: Partial<BoundField> = {}): BoundField => ({ name, uuid: name, ...extra });
const calculated = (calculateType: number, detailConfig: CalculationDetails) => [
  field('sales', { advancedCalculation: { calculateType, detailConfig } }),
];

// A `sortType` that names a dimension runs along it and restarts for each value of the other:
// region a has 1, then 1 + 3 = 4. With `quantity` 3 the fourth row is dropped and left out of the
// sum, 1 + 2 + 3 = 6.
test.each<[string, number, CalculationDetails, unknown[]]>([
  ['down the whole column', 5, { sortType: 1 }, [1, 3, 6, 10]],
  ['along the months of each region', 5, { sortType: 'month' }, [1, 2, 4, 6]],
  ['along the regions of each month', 5, { sortType: 'region' }, [1, 3, 3, 7]],
  [
    'the month before in the same region',
    2,
    { field: 'month', statisticalCycle: 3, loopCycle: 3, calcOrder: 3 },
    ['', '', 200, 100],
  ],
  [
    'the very month, until its author has written a formula',
    2,
    { dimension: 'month', statisticalCycle: 3, loopCycle: 3, calcOrder: 4 },
    ['', '', 3, 4],
  ],
  ['only the first rows', 6, { showAllData: 2, quantity: 3 }, [6, 6, 6]],
])('a calculation runs %s', (_, type, details, expected) => {
  const rows = [
    ['2024-01-01', 'a', 1],
    ['2024-01-01', 'b', 2],
    ['2024-02-01', 'a', 3],
    ['2024-02-01', 'b', 4],
  ];
  const df = new DataFrame(rows, { columns: ['month', 'region', 'sales'] });
  const result = applyCalculations(df, [field('month'), field('region')], calculated(type, details));
  expect(result.df.column('sales')?.$data).toEqual(expected);
});

test('a comparison may go by the days of a measure, which are those of the rows that a filter leaves', () => {
  const rows = [
    ['Ann', '2024-01-09', 10],
    ['Bo', '2024-02-03', 15],
  ];
  const df = new DataFrame(rows, { columns: ['customer', 'last order', 'sales'] });
  const measures = [
    field('last order'),
    ...calculated(2, { field: 'last order', statisticalCycle: 3, loopCycle: 3, calcOrder: 2 }),
  ];
  // Were these rows used, Bo would show 15 - 90 = -75. The expected 5 is 15 - 10, from the rows of
  // the frame itself.
  const allTimes = () => new DataFrame([['Ann', '2024-01-09', 90]], { columns: df.$columns });
  expect(applyCalculations(df, [field('customer')], measures, allTimes).df.column('sales')?.$data).toEqual(['', 5]);
});

// Down the column of 2024, region a has 3 of 4, or 75; along its own row, 2023 has 1 of 4, or 25.
test('a table calculates down each column and along each row', () => {
  const df = new DataFrame(
    [
      ['a', 2023, 1],
      ['a', 2024, 3],
      ['b', 2023, 1],
      ['b', 2024, 1],
    ],
    { columns: ['region', 'year', 'sales'] },
  );
  const dimensions = [field('region', { axis: 1 }), field('year', { axis: 2 })];
  const shares = (sortType: number) =>
    applyCalculations(df, dimensions, calculated(4, { sortType })).df.column('sales')?.$data;
  expect([shares(1), shares(2)]).toEqual([
    [50, 75, 50, 25],
    [25, 75, 50, 50],
  ]);
});
