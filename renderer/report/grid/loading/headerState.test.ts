import { expect, test } from 'vitest';
import type { ReportV2Config } from '../../../contracts/reportTemplate';
import { type HeaderState, withHeaderOptions, withHeaderStates } from './headerState';

const condition = (column: string) => [{ logic: 1, params: [{ column, type: 1, value: 'x', data_type: 3 as const }] }];
const header = (field: string, o_c: number) => ({
  bindObj: { value: `orders.${field}`, data_type: '3' as const },
  o_r: 2,
  o_c,
});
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

test('both pipelines take the headers into the first group that holds the column, beside what its author set', () => {
  const groups = [
    { range: 'F1:G9' },
    { range: 'A3:C5', sort: [{ field: 'amount', direction: 'asc' as const }], filter: { logic: 1, params: [] } },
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
  expect(sheets[0]).toBe(config.sheets[0]);
  const sort = [{ field: 'city', direction: 'desc' }, ...groups[1]!.sort!];
  expect(sheets[1]!.groups).toEqual([groups[0], { ...groups[1], sort, headerFilter: filters }, groups[2]]);

  const ranges = [
    { sri: 0, sci: 5, eri: 8, eci: 6, label: 'F1-G9' },
    { sri: 2, sci: 0, eri: 4, eci: 2, label: 'A3-C5', order: [{ column: 'orders.city_B3', order: 1 }] },
  ];
  const option = withHeaderOptions({ name: 'Two', GroupConfig: ranges as never }, state);
  const order = [{ column: 'orders.city_B3', order: 2 }];
  expect(option.GroupConfig).toEqual([ranges[0], { ...ranges[1], order, headerFilter: filters }]);
});
