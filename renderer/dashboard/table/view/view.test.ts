import { describe, expect, test } from 'vitest';
import type { Condition, ConditionGroup } from '../../../contracts/condition';
import type { SortEntry } from '../draw/header';
import type { TableModel } from '../model/contracts';
import { field, sumOf, tableOf, textsOf } from '../testTable';
import { askedOf, filterTest } from './filter';
import { arrange, pageOf } from './page';
import { updateSortState } from './sort';
import { resolveColumnWidths } from './widths';

const condition = (type: number, value: unknown, data_type = 2, logic = 1) =>
  ({ column: 'a', type, value, data_type, logic }) as Condition;
const group = (params: Condition[], logic = 1): ConditionGroup => ({ logic, params });

test.each([
  ['greater', condition(3, 4), [5], [4, null, 'x', '']],
  ['greater than no number', condition(3, 'abc'), [], [5, 'x', null]],
  ['zero, which an empty cell counts as', condition(1, 0), [0, null, ''], [1, 'x']],
  ['empty', condition(7, ''), ['', null, 'x'], [0]],
  ['a code of later versions', condition(9, 1), [1, 7, null], ['x']],
  ['a text that contains another', condition(2, 'b', 3), ['abc'], ['a', null]],
  ['a text code of later versions', condition(99, 'b', 3), ['a', null], []],
  ['a day with all its hours', condition(1, '2026-03-31', 1), ['2026-03-31 18:20'], ['2026-04-01', '']],
  ['a day by the name of its kind', condition(1, '2026-03-31', 'date' as never), ['2026-03-31 18:20'], ['2026-04-01']],
])('the header filter for %s', (_, one, passing, others) => {
  const passes = filterTest([group([one])]);
  expect([...passing, ...others].filter(passes)).toEqual(passing);
});

test('conditions and groups join from left to right', () => {
  const [one, two, odd] = [condition(1, 1, 2, 2), condition(1, 2), condition(3, 1)];
  const kept = (groups: ConditionGroup[]) => [1, 2, 3].filter(filterTest(groups));
  expect(kept([group([one, two])])).toEqual([1, 2]);
  expect(kept([group([one, two, odd])])).toEqual([2]);
  expect(kept([group([one]), group([two], 2)])).toEqual([1, 2]);
  expect(kept([])).toEqual([1, 2, 3]);
});

const table = tableOf('BaseTable', {
  rows: [
    [1234, '张三', '2026-01-10'],
    [9, null, '2026-01-9'],
    [null, '李四', null],
    [-5, 'B10', '2025-12-31 23:59'],
    [9, 'B9', '2026-01-09 08:00'],
  ],
  measures: [field('a', { type: 2, format: { quantile: 1 } }), field('b'), field('c', { type: 1 })],
  chartConfig: { basic: { showNumberColumns: true } },
});
const arranged = (
  sort: [columnKey: string, direction: SortEntry['direction']][],
  filters: [string, ConditionGroup[]][] = [],
) =>
  arrange(table, {
    sort: sort.map(([columnKey, direction]) => ({ columnKey, direction })),
    filters: new Map(filters),
  }).rows.map(({ position }) => position + 1);

test('numbers sort by value, dates by time, texts by language, and empty cells come last both ways', () => {
  expect(arranged([['a', 'asc']])).toEqual([4, 2, 5, 1, 3]);
  expect(arranged([['a', 'desc']])).toEqual([1, 2, 5, 4, 3]);
  expect(
    arranged([
      ['a', 'asc'],
      ['c', 'desc'],
    ]),
  ).toEqual([4, 5, 2, 1, 3]);
  expect(arranged([['c', 'asc']])).toEqual([4, 2, 5, 1, 3]);
  expect(arranged([['b', 'asc']])).toEqual([4, 5, 3, 1, 2]);
});

test('amounts and days show as they were written, and are sorted and filtered by what they stand for', () => {
  const rows = [
    ['1,399.48', '2025年1月22日'],
    ['12.50', '2025/1/9'],
    ['50%', null],
  ];
  const written = tableOf('BaseTable', { rows, measures: [field('a', { type: 2 }), field('b', { type: 1 })] });
  const sorted = (columnKey: string) => textsOf(arrange(written, { sort: [{ columnKey, direction: 'asc' }] }));
  expect(sorted('a')).toEqual(['50% ·', '12.50 2025/1/9', '1,399.48 2025年1月22日']);
  expect(sorted('b')).toEqual(['12.50 2025/1/9', '1,399.48 2025年1月22日', '50% ·']);
  const filters = new Map([['a', [group([condition(3, '1,000')])]]]);
  expect(textsOf(arrange(written, { sort: [], filters }))).toEqual(['1,399.48 2025年1月22日']);
});

test('a third click takes a column out of the order, and each new one counts less', () => {
  let sort: SortEntry[] = [];
  const clicks = ['a', 'b', 'a', 'a'].map((key) => {
    sort = updateSortState(sort, key);
    return sort;
  });
  expect(
    clicks.map((entries) => entries.map(({ columnKey, direction }) => `${columnKey} ${direction}`).join()),
  ).toEqual(['a asc', 'a asc,b asc', 'a desc,b asc', 'b asc']);
});

test('filters compare raw values, rows keep their numbers, and a condition without an operand waits', () => {
  expect(arranged([], [['a', [group([condition(3, 100)])]]])).toEqual([1]);
  expect(arranged([], [['a', [group([condition(3, '')])]]])).toEqual([1, 2, 3, 4, 5]);
  const { rows } = arrange(table, { sort: [], filters: new Map([['b', [group([condition(4, 'B', 3)])]]]) });
  expect(textsOf({ rows })).toEqual(['4 -5 B10 2025-12-31 23:59', '5 9 B9 2026-01-09 08:00']);
});

test.each<[type: 'GroupTable' | 'BaseTable', date: string, named: string, same: string[], from: string[]]>([
  ['GroupTable', 'yyyy-MM', '2026-04', ['2026-04 5'], ['2026-04 5', '2026-07 4']],
  ['GroupTable', 'yyyy-q', '2026-04,2026-05,2026-06', ['2026-2 5'], ['2026-2 5', '2026-3 4']],
  ['BaseTable', 'yyyy-MM', '2026-04-15', [], ['2026-04 3', '2026-07 4']],
])('a day means the period of a %s grouped by %s, and itself where nothing is', (type, date, named, same, from) => {
  const rows = ['2026-03-31', '2026-04-10', '2026-04-20', '2026-07-01'].map((day, place) => [day, place + 1]);
  const dimensions = [field('a', { type: 1, format: { date } })];
  const periods = tableOf(type, { rows, dimensions, measures: [field('b', { type: 2 })] });
  const asked = (code: number) => [group([condition(code, '2026-04-15', 1)])];
  const kept = (code: number) => textsOf(arrange(periods, { sort: [], filters: new Map([['a', asked(code)]]) }));
  expect([kept(1), kept(4)]).toEqual([same, from]);
  // So files say it, too.
  expect(askedOf(periods, periods.columns[0]!, asked(1))[0]!.params[0]!.value).toBe(named);
});

describe('totals below a header filter', () => {
  const [totals, over] = [
    [{ TotalSelection: 'a' }, { TotalSelection: '总合计行' }],
    (least: number) => [group([condition(3, least)])],
  ];
  const rows = [
    ['x', 'p', 10, 10, 10],
    ['x', 'q', 200, 200, 200],
    ['y', 'p', 300, 300, 300],
    ['y', 'q', 500, 500, 500],
  ];
  const calculated = (name: string, calculateType: 3 | 4) =>
    sumOf(name, { advancedCalculation: { calculateType, detailConfig: { sortType: 1 } } });
  const grouped = (measures = [sumOf('c')], folded: readonly string[] = []) =>
    tableOf('GroupTable', {
      folded,
      rows: rows.map((row) => row.slice(0, 2 + measures.length)),
      dimensions: [field('a'), field('b')],
      measures,
      chartConfig: { total: { totalEvent: totals } },
    });
  const left = (model: TableModel, filters: Record<string, ConditionGroup[]>) =>
    textsOf(arrange(model, { sort: [], filters: new Map(Object.entries(filters)) }));

  test('count the rows left, and are filtered by none of their conditions', () => {
    expect(left(grouped(), { c: over(250) })).toEqual(['y p 300', 'y q 500', 'y 合计 800', '合计 · 800']);
    const means = grouped([field('c', { type: 2, aggregate: 'mean' })]);
    expect(left(means, { b: [group([condition(1, 'p', 3)])] })).toEqual([
      'x p 10',
      'x 合计 10',
      'y p 300',
      'y 合计 300',
      '合计 · 155',
    ]);
  });

  test('are those of folded groups, too, with what the filter leaves of them', () => {
    const [x] = grouped().meta.expandableKeys!.group!;
    const table = grouped([sumOf('c')], [x!]);
    expect(left(table, { b: [group([condition(1, 'q', 3)])] })).toEqual([
      'x · 200',
      'y q 500',
      'y 合计 500',
      '合计 · 700',
    ]);
    expect(left(table, { c: over(205) }).slice(0, 1)).toEqual(['x · 210']);
  });

  test('leave shares to those who are left, but a filter on ranks ranks nobody anew', () => {
    const table = grouped([sumOf('c'), calculated('d', 4), calculated('e', 3)]);
    expect(left(table, { a: [group([condition(1, 'y', 3)])] })).toEqual([
      'y p 300 38% 2',
      'y q 500 63% 1',
      'y 合计 800 100% 1',
      '合计 · 800 100% 1',
    ]);
    // The largest but one.
    expect(left(table, { e: [group([condition(1, 2)])] })).toEqual([
      'y p 300 30% 2',
      'y 合计 300 · ·',
      '合计 · 300 · ·',
    ]);
  });
});

test.each([
  [3, 20, { currentPage: 3, totalPages: 3, totalRows: 45 }, 5],
  [7, 20, { currentPage: 3 }, 5],
  [2, Number.NaN, { currentPage: 1, totalPages: 1 }, 45],
])('page %s of 45 rows, %s on each', (page, pageSize, meta, count) => {
  const rows = Array.from({ length: 45 }, (_, row) => [row]);
  const model = tableOf('BaseTable', { rows, measures: [field('a')] });
  const shown = pageOf(model, { page, pageSize });
  expect(shown.meta).toMatchObject(meta);
  expect(shown.rows).toHaveLength(count);
});

test('groups are merged anew after a sort, and within each page', () => {
  const groups = tableOf('GroupTable', {
    rows: [
      ['x', 1, 1],
      ['x', 2, 9],
      ['y', 1, 5],
    ],
    dimensions: [field('a'), field('b')],
    measures: [field('c', { type: 2, aggregate: 1 })],
  });
  const sorted = arrange(groups, { sort: [{ columnKey: 'c', direction: 'asc' }] });
  const spanOf = (shown: TableModel, pageSize?: number) =>
    pageOf(shown, { page: 1, pageSize }).spans.get(0, 0)?.rowSpan;
  expect([spanOf(groups), spanOf(sorted), spanOf(groups, 1)]).toEqual([2, undefined, undefined]);
});

const three = tableOf('BaseTable', { rows: [], measures: ['k1', 'k2', 'k3'].map((name) => field(name)) }).columns;
test.each([
  [
    'chosen by the author',
    {
      widthType: 3,
      customWidth: [
        { columns: 'all', value: 1, width: 120 },
        { columns: 'k2', value: 2 },
      ],
    },
    600,
    [120, 360, 120],
  ],
  [
    'that would hardly be seen',
    {
      widthType: 3,
      customWidth: [
        { columns: 'all', value: 1, width: 295 },
        { columns: 'k2', value: 2 },
      ],
    },
    600,
    [295, 40, 295],
  ],
  ['of one size', { widthType: 1, fixedWidth: 90, widthCols: ['50%', '25%', '25%'] }, 600, [90, 90, 90]],
  ['in equal shares', { widthType: 2 }, 600, [200, 200, 200]],
  ['in the shares of the reader', { widthType: 2, widthCols: ['50%', '25%', '25%'] }, 800, [400, 200, 200]],
  ['saved for another table', { widthType: 2, widthCols: ['50%', '50%'] }, 600, [200, 200, 200]],
  ['that fit on a phone', { leastWidth: 72 }, 240, [80, 80, 80]],
  ['that would be too narrow on a phone', { leastWidth: 72 }, 180, [100, 100, 100]],
  ['of a reader there', { leastWidth: 72, widthCols: ['50%', '25%', '25%'] }, 180, [150, 75, 75]],
  ['of a table wider than its place', { widthType: 2, widthCols: ['50%', '25%', '25%'] }, 60, [60, 30, 30]],
])('columns %s', (_, basic, viewportWidth, expected) => {
  expect(resolveColumnWidths({ basic, columns: three, viewportWidth })).toEqual(expected);
});
