/*
 * Checks how a grouped list is laid out when subtotal rows stand below its data row. Each case
 * draws a small template, expands it against a few orders and compares the output with rows
 * written out by hand, where "-" marks a cell with nothing in it. The cases with merged dimensions
 * also check which output rows the merges cover.
 */
import { expect, test } from 'vitest';
import { by, expand, list, shown, sketch, sum, table } from '../fixtures/sketch';

/**
 * East, Bari, Pens occurs twice (20 and 60), so one output row stands for two orders and
 * aggregates over orders differ from aggregates over rows.
 */
const orders = table(`
  region city product order amount
  West   Cork Pens    1     10
  East   Bari Pens    2     20
  West   Cork Desks   3     30
  East   Aden Pens    4     40
  East   Bari Desks   5     50
  East   Bari Pens    6     60
`);
const merged = { merge: true };

test('each row below the data closes the groups that its label stands for', () => {
  // Layers are found from the bottom up: row 4 closes everything, row 3 the regions, and row 2 the
  // cities, because its label stands right of the city column.
  const sheet = sketch(
    {
      A1: by('region', 'down', merged),
      B1: by('city', 'down', merged),
      C1: by('product'),
      D1: sum('amount'),
      E1: sum('amount', 'down', { aggregate: 'avg' }),
      C2: 'city',
      D2: sum('amount', 'none', { aggregate: 'max' }),
      E2: { text: '' },
      A3: 'region',
      B3: 'r',
      D3: {},
      A4: 'all',
      D4: {},
      A5: 'after',
    },
    { groups: [{ range: 'A1:E4' }], merges: ['A4:C4'] },
  );
  // Subtotals go back to the orders: Bari's maximum is 60, not the 80 of its pens row, and its
  // average is 130 / 3, not the mean of 50 and 40.
  const record = expand(sheet, orders);
  expect(shown(record)).toEqual([
    'East Aden Pens 40 40',
    '- - city 40 40',
    'East Bari Desks 50 50',
    'East Bari Pens 80 40',
    '- - city 60 43.333333',
    'region r - 170 -',
    'West Cork Desks 30 30',
    'West Cork Pens 10 10',
    '- - city 30 20',
    'region r - 40 -',
    'all - - 210 -',
    'after - - - -',
  ]);
  // The label "region" stands in the column of the regions and "r" in that of the cities: both show.
  expect(record.merges).toEqual(['A1:A5', 'B1:B2', 'B3:B5', 'A7:A9', 'B7:B9', 'A11:C11']);
});

test('orders are listed under each region, however they are sorted', () => {
  const sheet = sketch(
    { A1: by('region', 'down', merged), B1: list('order'), C1: sum('amount'), B2: 'sum', C2: {}, A3: 'all', C3: {} },
    { groups: [{ range: 'A1:C3', sort: [{ field: 'amount', direction: 'desc' }] }] },
  );
  const record = expand(sheet, orders);
  expect(shown(record)).toEqual([
    'East 6 60',
    'East 5 50',
    'East 4 40',
    'East 2 20',
    '- sum 170',
    'West 3 30',
    'West 1 10',
    '- sum 40',
    'all - 210',
  ]);
  // The subtotal row has no label in column A, so each region's merge includes it. The paging
  // ranges count the same rows from zero and leave out the closing total.
  expect(record.merges).toEqual(['A1:A5', 'A6:A8']);
  expect(record.groupPagingRanges!.map(({ startRow, endRow }) => [startRow, endRow])).toEqual([
    [0, 4],
    [5, 7],
  ]);
});

test('what has no value is one group, and cells keep what they have without subtotals', () => {
  const code = { element: 'barcode', valueType: 12, links: [{ params: [{ key: 'k', type: 1, value: 'order' }] }] };
  const sheet = sketch(
    {
      A1: by('region'),
      B1: { ...by('city'), ...(code as object) },
      C1: sum('amount'),
      B2: 'sum',
      C2: {},
      A3: 'all',
      C3: { expansion: 'none', binding: { source: 'orders', field: 'order', role: 'measure', aggregate: 'counta' } },
    },
    { groups: [{ range: 'A1:C3' }] },
  );
  // Null and the empty string must fall into one city, giving a single data row of 1 + 2 = 3.
  const data = [
    { region: 'East', city: null, amount: 1, order: 7 },
    { region: 'East', city: '', amount: 2, order: 8 },
  ];
  const { rows } = expand(sheet, data);
  expect([0, 1, 2, 3].map((row) => rows[row]?.cells[2]?.text)).toEqual([3, 3, 2, undefined]);
  expect(rows[0]!.cells[1]).toMatchObject({ element: 'barcode', valueType: 12, PenetrateDict: { order: 7 } });
});

test('without data the rows that close everything are left, and none of an invoice', () => {
  const cells = { A1: 'head', A2: by('region'), B2: by('city'), C2: sum('amount'), B3: 'sum', A4: 'all', C4: {} };
  const linesOf = (paging?: { type: 3 }) =>
    shown(expand(sketch(cells, { groups: [{ range: 'A1:C4' }], paging }), table('region city amount')));
  // No group ever opens, so "sum" is not written, while the total of everything needs no group.
  // With paging type 3 "all" closes each region instead, and there is none.
  expect(linesOf()).toEqual(['head - -', 'all - ']);
  expect(linesOf({ type: 3 })).toEqual(['head']);
});
