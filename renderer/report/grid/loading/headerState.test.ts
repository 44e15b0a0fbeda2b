/*
 * Checks how a reader's sorting and filtering by headers reaches a report. The first test looks at
 * the template that `withHeaderStates` returns. The other two expand a small table twice, by the
 * engine with the merged template and by `expandOlder` with the untouched template and the headers
 * beside it, and expect the same order of lines from both.
 */
import { expect, test } from 'vitest';
import type { ReportV2Config } from '../../../contracts/reportTemplate';
import { by, report, shown, sketch, sum, table } from '../../engine/fixtures/sketch';
import { processReportToSpreadData } from '../../engine/index';
import { expandOlder } from '../../olderExpansion/report';
import { type HeaderState, withHeaderStates } from './headerState';

const condition = (column: string) => [{ logic: 1, params: [{ column, type: 1, value: 'x', data_type: 3 as const }] }];
/**
 * Places count from zero, so `o_r: 2` is row 3 of the template. The place of this data cell, not
 * that of the header, decides which group takes the setting.
 */
const header = (field: string, o_c: number) => ({
  bindObj: { value: `orders.${field}`, data_type: '3' as const },
  o_r: 2,
  o_c,
});
/**
 * The region's `none` is no order that `withHeaderStates` knows, so it must leave no rule behind.
 * Its filter counts all the same.
 */
const state: HeaderState = {
  sortCell: [
    { row: 1, col: 1, datacell: header('city', 1), sort: 'desc' },
    { row: 1, col: 0, datacell: header('region', 0), sort: 'none' },
  ],
  filterCell: Object.fromEntries(
    ['region', 'city'].map((field, o_c) => [
      field,
      { name: `orders.${field}`, data_type: '3', _filter: condition(field), o_r: 2, o_c, header_r: 1, header_c: o_c },
    ]),
  ),
};
const filters = [condition('region'), condition('city')];

test('a template takes the headers into the first group that holds the column, beside what its author set', () => {
  const sortOfAuthor = [{ field: 'amount', direction: 'asc' as const }];
  // The data cells are A3 and B3. The first range misses them, while the second and third both
  // hold them, so only the second may change.
  const groups = [
    { range: 'F1:G9' },
    {
      range: 'A3:C5',
      sort: [...sortOfAuthor, { field: 'orders.city_B3', direction: 'asc' as const }],
      filter: { logic: 1, params: [] },
    },
    { range: 'A1:Z9' },
  ];
  const config: ReportV2Config = {
    version: '2.0',
    sheets: [
      { name: 'One', groups },
      { name: 'Two', groups },
    ],
  };
  const { sheets } = withHeaderStates(config, new Map([['Two', state]]));
  // Identity, not mere equality: a sheet without a state of its own is passed on uncopied.
  expect(sheets[0]).toBe(config.sheets[0]);
  // The reader's rule for the city comes first and replaces the author's `orders.city_B3`, which
  // means the same field. The rule on the amount stays behind it.
  const sort = [{ field: 'city', direction: 'desc' }, ...sortOfAuthor];
  expect(sheets[1]!.groups).toEqual([groups[0], { ...groups[1], sort, headerFilter: filters }, groups[2]]);
});

test('the last column that a reader sorts by counts, also when he has sorted by a dimension before', () => {
  const orders = table('region city amount\nEast Aden 1\nEast Bari 3\nEast Cork 2\nWest Dell 4');
  const sheet = sketch({ A3: by('region'), B3: by('city'), C3: sum('amount') }, { groups: [{ range: 'A3:C3' }] });
  const config = report({ dataSources: [{ name: 'orders' }], ...sheet });
  const sorts = ['region', 'city', 'amount'].map((field, col) => ({
    row: 1,
    col,
    datacell: header(field, col),
    sort: 'desc',
  }));
  const cities = (sortCell: HeaderState['sortCell']) => {
    const headers = new Map([['Sheet', { filterCell: {}, sortCell }]]);
    const [newer] = processReportToSpreadData(withHeaderStates(config, headers), { orders }, {});
    const [older] = expandOlder(config, [{ name: 'orders', response_data: orders as never }], headers);
    return [newer!, older!].map((record) =>
      shown(record)
        .slice(2)
        .map((line) => line.split(' ')[1])
        .join(' '),
    );
  };
  // The newest sort stands first, here the amount. Region and city then order their own cells:
  // West comes before East, and within East the amounts 3, 2, 1 give Bari, Cork, Aden.
  expect(cities([sorts[2]!, sorts[1]!, sorts[0]!])).toEqual(['Dell Bari Cork Aden', 'Dell Bari Cork Aden']);
  // Now the city is the newest, so the amount doesn't count and East runs backwards by name.
  // Nobody sorts the regions, so East stays before West.
  expect(cities([sorts[1]!, sorts[2]!])).toEqual(['Cork Bari Aden Dell', 'Cork Bari Aden Dell']);
});

test('a column of a group within another one sorts its lines', () => {
  const orders = table('region city amount\nEast Aden 1\nEast Bari 3\nWest Dell 4\nWest Ely 5');
  const groups = [{ range: 'A3:B4', children: [{ range: 'A4:B4' }] }];
  const sheet = sketch({ A3: by('region', 'none'), A4: by('city'), B4: sum('amount') }, { groups });
  const config = report({ dataSources: [{ name: 'orders' }], ...sheet });
  // The amount stands in B4, one row lower than `header` assumes. Only with `o_r: 3` does the sort
  // reach the inner group, ordering cities within each region while the regions keep their places.
  const datacell = { ...header('amount', 1), o_r: 3 };
  const headers = new Map([['Sheet', { filterCell: {}, sortCell: [{ row: 1, col: 1, datacell, sort: 'desc' }] }]]);
  const [newer] = processReportToSpreadData(withHeaderStates(config, headers), { orders }, {});
  const [older] = expandOlder(config, [{ name: 'orders', response_data: orders as never }], headers);
  const lines = ['East -', 'Bari 3', 'Aden 1', 'West -', 'Ely 5', 'Dell 4'];
  expect([newer!, older!].map((record) => shown(record).slice(2))).toEqual([lines, lines]);
});
