/*
 * Runs a sample server and checks the rows that live pages give, partly over HTTP as the user demo
 * and partly by asking for rows directly as a chosen account. The tests share one server and alter
 * the stored queries of report 9041 in place, so a changed component stays changed for the tests
 * after it. Requests from rowsOf carry no content hash, so these changes lead to no conflict.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { DataBlock } from '../../renderer/contracts/widget';
import { createSampleServer } from '../server';

const server = createSampleServer();
beforeAll(() => server.listen());
afterAll(() => server.close());

async function rowsOf(component_id: string, ...filters: object[]): Promise<unknown[][]> {
  const answer = await fetch(`${server.url}/api/yqt/html-bi-runtime/query/`, {
    method: 'POST',
    headers: { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' },
    body: JSON.stringify({ resource: { type: 'report', id: 9041 }, component_id, filters, page_size: 1000 }),
  });
  return ((await answer.json()) as DataBlock).data;
}

test('a filter that names its field alone offers the values of that', async () => {
  const { components } = server.areas.reports.find(9041, 1)!.setting as {
    components: Record<string, { query: object }>;
  };
  // Has to be read before the stored query loses its dimensions, as it is what the second answer
  // must equal.
  const offered = await rowsOf('region');
  components.region!.query = { ...components.region!.query, dimensions: [] };
  expect([offered.length, await rowsOf('region')]).toEqual([5, offered]);
});

const sum = (rows: unknown[][]) => rows.reduce((total, [, amount]) => total + Number(amount), 0);

test('a chart by month has all orders of each month', async () => {
  const months = await rowsOf('months');
  expect(months.length).toBeLessThan(14);
  expect(sum(months)).toBe(5_527_454);
});

const margins = async (username: string, ...dimensions: object[]): Promise<unknown[][]> => {
  const account = server.areas.accounts.everybody.find((one) => one.username === username)!;
  const measures = [{ field: '毛利率', aggregate: 'weightMean' }, '销售额', '成本'];
  const reader = { account, organisationId: 1 };
  return (await server.areas.htmlBi.rows(reader, { source: '501', dimensions, measures })).data;
};
const BY_YEAR = { field: '月份', format: { dateFormat: 'yyyy' } };

// A margin and its revenue together give the cost away: 200 sold at a margin of 0.4 means a cost
// of 120. So both are null while the revenue stays a number.
test.each([BY_YEAR, { field: '大区' }])(
  'who may not see costs reads no margins without them: %j',
  async (dimension) => {
    for (const [, margin, revenue, cost] of await margins('visitor', dimension))
      expect([margin, revenue, cost]).toEqual([null, expect.any(Number), null]);
  },
);

// Sales of 100 at 0.5 and 300 at 0.1 have a plain mean of 0.3 but a weighted one of 0.2, which is
// (400 - 320) / 400.
test('a weighted mean by year follows from all rows of the year', async () => {
  const data = await margins('demo', BY_YEAR);
  expect(data.length).toBeGreaterThan(0);
  for (const [, margin, revenue, cost] of data as number[][])
    expect(margin).toBeCloseTo((revenue! - cost!) / revenue!, 5);
});

test.each([
  ...['yyyy-MM-dd', 'yyyy-MM', 'yyyy', 'yyyy/MM/dd', 'yyyy年MM月dd日', 'yyyy年MM月', 'MM-dd'],
  ...['yyyy-MM-dd HH:mm', 'yyyy-MM-dd HH:mm:ss', 'HH:mm', 'yyyy年第q季度', 'yyyy-MM-dd HH时'],
])('whoever filters by one of the dates that are shown as %s gets all of its rows', async (dateFormat) => {
  const { components } = server.areas.reports.find(9041, 1)!.setting as {
    components: { months: { query: { dimensions: object[] } } };
  };
  components.months.query.dimensions = [{ field: '下单日期', format: { dateFormat } }];
  // The value goes back just as the row shows it, so one shown as MM-dd has to match that day in
  // all years.
  const [value, amount] = (await rowsOf('months')).at(-1)!;
  const filter = { field: '下单日期', operator: 'eq', value };
  expect(sum(await rowsOf('categories', filter))).toBe(amount);
});
