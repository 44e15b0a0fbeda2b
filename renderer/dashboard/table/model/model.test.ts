/*
 * Checks the table model from the outside: most tests build a small table with tableOf and compare
 * the texts of its rows with sums that can be done by hand. They cover totals, folding, calculated
 * measures, cross tables and detail tables. The helpers grouped and crossed hold shared data and
 * let a test vary the totals or the folded keys. Folding tests first build an open table, because
 * the keys to fold come from its meta.expandableKeys.
 */
import { expect, test } from 'vitest';
import { chartshow } from '../../../charts/core/base/chartshow';
import { field, sumOf, tableOf, textsOf } from '../testTable';
import { pageOf } from '../view/page';
import type { TableType } from './contracts';
import { mergedCell } from './spans';
import { aggregateValues } from './totals';

// Runs while the module loads, before any test body, as the expected names such as 合计 and 序号 are
// Chinese.
chartshow.setLang('zh');

// The text "4" takes part in arithmetic and "x" does not: 3.5 is (3 + 4) / 2, and 7 is 3 + 4.
// Counting skips the empty text and null but keeps "x", hence 3. Names work in either case, and
// numeric codes also as text.
test.each([
  ['AVG', 3.5],
  ['count', 3],
  ['max', 'x'],
  ['head', 3],
  [8, 'x'],
  ['dcount', 3],
  [11, 7],
  ['9', 7],
])('%s of an empty text, nothing, 3, "4" and "x" is %s', (aggregation, expected) => {
  expect(aggregateValues(['', null, 3, '4', 'x'], aggregation)).toBe(expected);
});

test('nothing sums up to nothing, and counts as 0', () => {
  expect([aggregateValues([], 'sum'), aggregateValues([], 'count')]).toEqual([null, 0]);
});

/**
 * The two rows of 北 甲 stand apart on purpose, so a table has to bring them together. 北 sums up to
 * 1 + 2 + 8 = 11, 南 to 4, and all to 15.
 */
const shops = [
  ['北', '甲', 'a', 1],
  ['北', '乙', 'b', 2],
  ['南', '丙', 'c', 4],
  ['北', '甲', 'd', 8],
];
/**
 * Without the shop, 北 甲 occurs twice, so these four rows make three groups: 1 + 8, 2 and 4.
 */
const cities = {
  rows: shops.map(([region, city, , sales]) => [region, city, sales]),
  dimensions: [field('大区'), field('城市')],
};
const places = [field('大区'), field('城市'), field('门店')];
const total = (TotalSelection: string, more: object = {}) => ({ TotalSelection, ...more });
/**
 * What is in more replaces whole options: a chartConfig given there drops the totals of the first
 * argument.
 */
const grouped = (totalEvent: object[], more: object = {}) =>
  tableOf('GroupTable', {
    rows: shops,
    dimensions: places,
    measures: [sumOf('金额')],
    chartConfig: { total: { totalEvent } },
    ...more,
  });

test('groups stand together, inner totals come first behind them, and the grand total is the last row', () => {
  const table = grouped([
    total('总合计行', { TotalPosition: 'top', TotalName: '总计' }),
    total('大区'),
    total('城市'),
    total('门店'),
    // Its dimension has been taken out.
    total('产品'),
  ]);
  // Neither name is a dimension of this table, and yet one grand total follows the four data rows.
  expect(textsOf(grouped([total('产品'), total('客户')])).slice(4)).toEqual(['合计 · · 15']);
  // 门店 is the innermost dimension, and its total adds no row of its own.
  expect(textsOf(table)).toEqual([
    '北 甲 a 1',
    '北 甲 d 8',
    '北 甲 合计 9',
    '北 乙 b 2',
    '北 乙 合计 2',
    '北 合计 · 11',
    '南 丙 c 4',
    '南 丙 合计 4',
    '南 合计 · 4',
    '总计 · · 15',
  ]);
  const shown = pageOf(table, { page: 1 });
  // A total is part of the groups outside its own; its name covers the dimensions that it has no value for.
  const span = (row: number, column: number) => shown.spans.get(row, column);
  // 北 covers its five inner rows and its own total in row 5, six in all; 甲 covers two shops and
  // their total.
  expect(span(0, 0)).toMatchObject({ row: 0, rowSpan: 6 });
  expect(span(0, 1)).toMatchObject({ row: 0, rowSpan: 3 });
  expect(span(5, 2)).toEqual({ row: 5, column: 1, rowSpan: 1, colSpan: 2 });
  expect(span(9, 1)).toEqual({ row: 9, column: 0, rowSpan: 1, colSpan: 3 });
});

test('totals may come first, outer ones before inner ones', () => {
  const top = { TotalPosition: 'top' };
  // The events are listed with the inner dimension first, so the order of the rows comes from the
  // dimensions and not from the list.
  expect(textsOf(grouped([total('城市', top), total('大区', top)])).slice(0, 3)).toEqual([
    '北 合计 · 11',
    '北 甲 合计 9',
    '北 甲 a 1',
  ]);
});

test('a merged cell speaks for its group, also where a total comes first', () => {
  const table = grouped([total('大区', { TotalPosition: 'top', backgroundColor: '#fff3d6' })]);
  const { rows, spans } = pageOf(table, { page: 1 });
  // Row 0 is the total of 北, and the merged cell starts there. It must still carry the key that
  // folds the group, and must not take the colour of the total, which the next cell of that row
  // does show.
  const cell = mergedCell(rows, spans.get(0, 0)!);
  expect([cell.branchKey, cell.style.backgroundColor]).toEqual([table.meta.expandableKeys!.group![0], undefined]);
  expect(rows[0]!.cell(1).style.backgroundColor).toBe('#fff3d6');
});

test('a folded group shows its own aggregates and no total; the totals around it stay', () => {
  const options = { rows: shops, dimensions: places, measures: [sumOf('金额', { aggregate: 5 })] };
  const open = tableOf('GroupTable', options);
  const [north] = open.meta.expandableKeys!.group!;
  // The folded 北 shows (1 + 2 + 8) / 3 by the measure's own aggregate. The max set for totals
  // would give 8 there, and it does give the 8 of the grand total.
  const folded = tableOf('GroupTable', {
    ...options,
    folded: [north!],
    chartConfig: {
      total: { totalEvent: [total('大区'), total('总合计行')], aggregate: [{ name: '金额', aggregate: 'max' }] },
    },
  });
  expect(textsOf(folded)).toEqual(['北 · · 3.666667', '南 丙 c 4', '南 合计 · 4', '合计 · · 8']);
});

test('totals are warned of like every other row', () => {
  const warn = [{ conditions: [{ column: '金额', type: 3, value: 10 }], styleEffect: { color: 'red' } }];
  // The amounts are 1, 8, 2, 11, 4 and 4 from top to bottom, so only the subtotal of 北 passes the
  // limit of 10.
  const { rows } = grouped([total('大区')], { measures: [sumOf('金额', { warn } as never)] });
  // 北 has 1, 8 and 2.
  expect(rows.map(({ cells }) => cells[3]!.style.color === 'red')).toEqual([false, false, false, true, false, false]);
});

test('of a field that is bound twice each measure has its own way to be summed up', () => {
  // The settings are listed in the opposite order to the measures. Matching them by place instead
  // of by name would swap the 1 and the 4.
  const table = tableOf('GroupTable', {
    rows: [
      ['北', 1, 1],
      ['南', 4, 4],
    ],
    dimensions: [field('大区')],
    measures: [sumOf('金额'), sumOf('金额', { uuid: 'mean', aggregate: 5 })],
    chartConfig: {
      total: {
        totalEvent: [total('总合计行')],
        aggregate: [
          { name: '金额(Average)', aggregate: 4 },
          { name: '金额(求和)', aggregate: 3 },
        ],
      },
    },
  });
  expect(table.rows.at(-1)!.cells.map(({ value }) => value)).toEqual(['合计', 1, 4]);
});

test('a total of means or different values is that of all rows, unless its author has chosen another', () => {
  const rows = [
    ['北', 'a', 1],
    ['北', 'b', 2],
    ['南', 'a', 6],
  ];
  const measures = [sumOf('金额', { aggregate: 'mean' }), field('客户', { aggregate: 'dcount', type: 3 })];
  // The mean of all rows is (1 + 2 + 6) / 3 = 3, while the means of the groups, 1.5 and 6, would
  // average 3.75. Customers a and b are 2 different values, though the groups have 2 and 1. A
  // chosen aggregate works on the shown values instead: 1.5 + 6 = 7.5.
  const totalWith = (aggregate: object[]) => {
    const chartConfig = { total: { totalEvent: [total('总合计行')], aggregate } };
    const own = rows.map(([region, customer, amount]) => [region, amount, customer]);
    return textsOf(tableOf('GroupTable', { rows: own, dimensions: [field('大区')], measures, chartConfig })).at(-1);
  };
  expect(totalWith([])).toBe('合计 3 2');
  expect(totalWith([{ uuid: '金额', name: '金额', aggregate: '' }])).toBe('合计 3 2');
  expect(totalWith([{ uuid: '金额', name: '金额', aggregate: 1 }])).toBe('合计 7.5 2');
});

test('a folded group has its own share of the whole, and so has a total across', () => {
  const share = { advancedCalculation: { calculateType: 4, detailConfig: {} } };
  const options = { rows: shops, dimensions: places, measures: [sumOf('金额', share)] };
  const [north] = tableOf('GroupTable', options).meta.expandableKeys!.group!;
  const chartConfig = { total: { totalEvent: [total('大区'), total('总合计行')] } };
  // 北 has 11 of 15, which is 73%, and 南 has 4 of 15. A folded row must be measured against the
  // whole and not against the rows left in view.
  expect(textsOf(tableOf('GroupTable', { ...options, folded: [north!], chartConfig }))).toEqual([
    '北 · · 73%',
    '南 丙 c 27%',
    '南 合计 · 27%',
    '合计 · · 100%',
  ]);
  const running = { advancedCalculation: { calculateType: 5, detailConfig: {} } };
  const sums = tableOf('GroupTable', { ...options, measures: [sumOf('金额', running)], chartConfig });
  expect(textsOf(sums).slice(-2)).toEqual(['南 合计 · 15', '合计 · · 15']);
  // Each column is a whole of its own here. 小 holds 1 + 2 from 北 alone; 大 holds 8 and 4, so 67%
  // and 33%; the total column has 11 and 4 of 15.
  const crossed = tableOf('Crosstabs', {
    rows: shops.map(([place, , , amount]) => [place, Number(amount) > 2 ? '大' : '小', amount]),
    dimensions: [field('大区', { axis: 1 }), field('规模', { axis: 2 })],
    measures: [sumOf('金额', share)],
    chartConfig: { total: { totalEventCol: [total('总合计列')], totalEventRow: [total('总合计行')] } },
  });
  expect(textsOf(crossed)).toEqual(['北 100% 67% 73%', '南 · 33% 27%', '合计 100% 100% 100%']);
});

test('running totals go from row to row and from column to column, in whatever order the dataset has them', () => {
  const rows = [
    ['北', '一月', 1],
    ['南', '二月', 2],
    ['北', '二月', 4],
    ['南', '一月', 8],
  ];
  // The months come as 一月, 二月, 二月, 一月, so a sum that followed the dataset inside a cross table
  // would add them in the wrong order for 南.
  const tableWith = (type: TableType, axis: number, sortType: number) => {
    const running = { advancedCalculation: { calculateType: 5 as const, detailConfig: { sortType } } };
    const dimensions = [field('大区', { axis: 1 }), field('月份', { axis })];
    return textsOf(tableOf(type, { rows, dimensions, measures: [sumOf('金额', running)] }));
  };
  expect(tableWith('GroupTable', 1, 1)).toEqual(['北 一月 1', '北 二月 5', '南 二月 7', '南 一月 15']);
  // Across the columns each row starts anew: 南 has 8 in 一月 and 8 + 2 = 10 in 二月, although its 二月
  // comes first in the data.
  expect(tableWith('Crosstabs', 2, 2)).toEqual(['北 1 5', '南 8 10']);
  expect(tableWith('BaseTable', 1, 1)).toEqual(['北 一月 1', '南 二月 3', '北 二月 7', '南 一月 15']);
});

test('running totals follow the rows as they are sorted, and so do those of subtotals', () => {
  const calculated = (calculateType: 3 | 5) => ({ advancedCalculation: { calculateType, detailConfig: {} } });
  const table = tableOf('GroupTable', {
    rows: [
      ['北', 'a', 10, 10],
      ['南', 'b', 40, 40],
      ['北', 'c', 30, 30],
      ['南', 'd', 20, 20],
    ],
    dimensions: [field('大区'), field('城市')],
    measures: [sumOf('排名', { ...calculated(3), sort: 'asc' }), sumOf('累计', calculated(5))],
    chartConfig: { total: { totalEvent: [total('大区')] } },
  });
  // The sums grow in the order shown: 40, 40 + 20, 60 + 10, 70 + 30. A subtotal repeats the last
  // sum of its group and adds nothing to it. The rank in column 2 is left out of the comparison.
  const running = table.rows.map(({ cells }) => `${cells[0]!.text} ${cells[1]!.text} ${cells[3]!.text}`);
  expect(running).toEqual(['南 b 40', '南 d 60', '南 合计 60', '北 a 70', '北 c 100', '北 合计 100']);
});

test('along the inner dimension, a subtotal has the whole share, the last running total, and its rank among its like', () => {
  const along = (name: string, calculateType: 3 | 4 | 5) =>
    sumOf(name, { advancedCalculation: { calculateType, detailConfig: { sortType: '城市' } } });
  const table = tableOf('GroupTable', {
    rows: [
      ['北', 'a', 10, 10, 10],
      ['北', 'b', 30, 30, 30],
      ['南', 'c', 60, 60, 60],
    ],
    dimensions: [field('大区'), field('城市')],
    measures: [along('占比', 4), along('累计', 5), along('排名', 3)],
    chartConfig: { total: { totalEvent: [total('大区')] } },
  });
  // Shares, sums and ranks start anew in each 大区: a has 10 of 40, and b brings the sum to 40.
  // Subtotals are ranked against each other, so 北 with 40 comes second to 南 with 60.
  expect(textsOf(table)).toEqual([
    '北 a 25% 10 2',
    '北 b 75% 40 1',
    '北 合计 100% 40 2',
    '南 c 100% 60 1',
    '南 合计 100% 60 1',
  ]);
});

test('new rows above leave groups folded', () => {
  // The key is taken before 东 is put in front. It still has to find 北, so a key must not depend on
  // the place of a row.
  const key = grouped([]).meta.expandableKeys!.group!;
  const later = [['东', '丁', 'e', 1], ['东', '丁', 'f', 1], ...shops];
  expect(textsOf(grouped([], { rows: later, folded: [key[0]] }))).toEqual([
    '东 丁 e 1',
    '东 丁 f 1',
    '北 · · 11',
    '南 丙 c 4',
  ]);
});

const halves = [
  ['北', '甲', '上', 'Q1', 1],
  ['北', '乙', '上', 'Q2', 2],
  ['南', '丙', '下', 'Q3', 4],
  ['北', '甲', '下', 'Q3', 8],
];
// The mean is 15 / 4 = 3.75 over the rows; over the three city means 4.5, 2 and 4 it would be 3.5.
// Where the rows are groups already, their counts 1, 2, 4 and 8 add up to 15 instead of being
// counted as 4 rows.
test.each([
  ['mean', false, '3.75'],
  ['count', true, '15'],
  ['max', true, '8'],
])(
  'a total of an analysis is the %s of all rows behind it, which may be groups: %s',
  (aggregate, grouped, expected) => {
    const chartConfig = {
      extensions: { adHocRuntime: { grouped } },
      total: { totalEvent: [total('总合计行')], aggregate: [{ name: '金额', aggregate }] },
    };
    const table = tableOf('GroupTable', { ...cities, measures: [sumOf('金额', { aggregate })], chartConfig });
    expect(textsOf(table).at(-1)).toBe(`合计 · ${expected}`);
  },
);

/**
 * Here total is the whole total setting of the chart and hides the helper of that name inside this
 * function.
 */
const crossed = (folded: string[] = [], total: object = {}) =>
  tableOf('Crosstabs', {
    rows: halves,
    dimensions: [
      field('大区', { axis: 1 }),
      field('城市', { axis: 1 }),
      field('半年', { axis: 2 }),
      field('季度', { axis: 2 }),
    ],
    measures: [sumOf('金额')],
    chartConfig: { total },
    folded,
  });

test('a cross table meets its totals both ways', () => {
  // The left position puts 总计 before the halves, and its header cell spans both levels. 上 spans
  // Q1, Q2 and their total, 下 spans Q3 and its total.
  const table = crossed([], {
    totalEventRow: [total('大区'), total('总合计行')],
    totalEventCol: [total('半年'), total('总合计列', { TotalPosition: 'left', TotalName: '总计' })],
  });
  expect(
    table.headerRows.map((cells) => cells.map(({ text, colSpan, rowSpan }) => `${text} ${colSpan}x${rowSpan}`)),
  ).toEqual([
    ['半年 2x1', '总计 1x2', '上 3x1', '下 2x1'],
    ['季度 2x1', 'Q1 1x1', 'Q2 1x1', '合计 1x1', 'Q3 1x1', '合计 1x1'],
    ['大区 1x1', '城市 1x1', ...Array(6).fill('金额 1x1')],
  ]);
  expect(textsOf(table)).toEqual([
    '北 甲 9 1 · 1 8 8',
    '北 乙 2 · 2 2 · ·',
    '北 合计 11 1 2 3 8 8',
    '南 丙 4 · · · 4 4',
    '南 合计 4 · · · 4 4',
    '合计 · 15 1 2 3 12 12',
  ]);
});

test('both sides of a cross table fold in any order and come back as they were', () => {
  const open = crossed();
  const { row, column } = open.meta.expandableKeys!;
  expect(textsOf(crossed([row![0]!]))).toEqual(['北 · 1 2 8', '南 丙 · · 4']);
  // The column key is given before the row key, and both still fold: Q1 and Q2 of 北 become 1 + 2 =
  // 3.
  expect(textsOf(crossed([column![0]!, row![0]!]))).toEqual(['北 · 3 8', '南 丙 · 4']);
  // A folded half has no quarters below it, so its cell spans both header rows.
  expect(crossed([column![0]!]).headerRows[0]).toMatchObject([
    {},
    { text: '上', rowSpan: 2, colSpan: 1 },
    { text: '下' },
  ]);
  expect(textsOf(crossed([...row!, ...column!]))).toEqual(['北 · 3 8', '南 · · 4']);
  // Column keys hold whatever is folded beside them.
  expect(crossed([row![0]!]).columns.map(({ key }) => key)).toEqual(open.columns.map(({ key }) => key));
});

test('a cross table leaves out the measures that its author has hidden', () => {
  // The hidden 金额 still has its values in the rows; the 5 and 6 show that 成本 reads its own column
  // and not the one before.
  const table = tableOf('Crosstabs', {
    rows: [
      ['北', 'Q1', 1, 5],
      ['北', 'Q2', 2, 6],
    ],
    dimensions: [field('大区', { axis: 1 }), field('季度', { axis: 2 })],
    measures: [{ ...sumOf('金额'), show: false }, sumOf('成本')],
  });
  expect([table.columns.map(({ label }) => label), textsOf(table)]).toEqual([
    ['大区', 'Q1 / 成本', 'Q2 / 成本'],
    ['北 5 6'],
  ]);
});

test('rows of a detail table keep their numbers, and hidden or missing fields have no column', () => {
  const table = tableOf('BaseTable', {
    rows: [[5, 'x', 'y', 2]],
    measures: [
      field('a', { type: 2 }),
      field('b', { show: false }),
      field('c'),
      field('d', { type: 2, format: { decimal: 2 } }),
    ],
    chartConfig: { basic: { showNumberColumns: true, freezeCols: 9 } },
  });
  expect(table.columns.map(({ label }) => label)).toEqual(['序号', 'a', 'c', 'd']);
  // Asking for 9 frozen columns gives the 4 that exist, the number column included; 0.5 further
  // down gives 0.
  expect(table.frozenColumnCount).toBe(4);
  expect(textsOf(table)).toEqual(['1 5 y 2.00']);
  // The number column counts as column 0, so d is column 3. Its value stays the raw 2 while its
  // text is 2.00.
  expect(table.rows[0]!.cell(3).value).toBe(2);
  const half = { rows: [[5]], measures: [field('a')], chartConfig: { basic: { freezeCols: 0.5 } } };
  expect(tableOf('BaseTable', half).frozenColumnCount).toBe(0);
});
