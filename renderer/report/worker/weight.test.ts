/*
 * Checks for which templates `sortsManyValues` says yes. Each template meets the same 30,000
 * orders in two forms, then a short extract of them. The number of rows alone doesn't decide: the
 * distinct values that are sorted or grouped do.
 */
import { expect, test } from 'vitest';
import { by, list, report, sketch, sum } from '../engine/fixtures/sketch';
import { sortsManyValues } from './weight';

/**
 * Row 25 is ['R5', 'N25', 25]: 20 regions in all, but a number of its own for each order.
 */
const orders = Array.from({ length: 30_000 }, (_, row) => [`R${row % 20}`, `N${row}`, row]);
const columns = ['region', 'no', 'amount'];
const table = { columnarRows: true as const, columns, data: orders };
const records = orders.map(([region, no, amount]) => ({ region: region!, no: no!, amount: amount! }));
const sorted = (field: string) => ({ groups: [{ range: 'A1:B1', sort: [{ field, direction: 'desc' as const }] }] });
const rows = { A1: list('no'), B1: list('amount') };

test.each<[string, boolean, Parameters<typeof sketch>[0], object]>([
  ['a plain list', false, rows, {}],
  ['a list that is sorted by its numbers', true, rows, sorted('orders.no_A1')],
  ['a list that is sorted by regions', false, rows, sorted('region')],
  ['few groups', false, { A1: by('region'), B1: sum('amount') }, {}],
  ['many groups', true, { A1: by('no'), B1: sum('amount') }, {}],
  ['a region for each number', true, rows, { groups: [{ repeat: { isRepeat: true, repeatKey: 'no' } }] }],
])('%s goes to the worker: %s', (_, expected, cells, more) => {
  const config = report(sketch(cells, more));
  expect([table, records].map((data) => sortsManyValues(config, { orders: data }))).toEqual([expected, expected]);
  // A thousand orders are too few for any of these templates, even those that expect true above.
  expect(sortsManyValues(config, { orders: records.slice(0, 1000) })).toBe(false);
});
