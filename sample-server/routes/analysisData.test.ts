/*
 * Tests the analysis route end to end: one sample server with a fixed clock listens for the whole
 * run, and each test posts a request over HTTP and checks the JSON that comes back. The tests only
 * read the sheets, so they share the server and need no order among themselves. The expected
 * totals belong to the sample data of sheets 101 and 501 and change with it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { AdHocAnalysisRequest } from '../../renderer/contracts/workspace';
import { createSampleServer } from '../server';

const server = createSampleServer({ now: new Date('2026-06-15T08:00:00Z') });
beforeAll(() => server.listen());
afterAll(() => server.close());

/**
 * A refusal comes back the same way: the cast checks nothing, so it has `status` and `detail` but
 * neither `columns` nor `data`.
 */
async function ask(sheet: number, request: Partial<AdHocAnalysisRequest>) {
  const headers = { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' };
  const address = `${server.url}/api/yqt/datasheet/${sheet}/analysis_data/`;
  const answer = await fetch(address, { method: 'POST', headers, body: JSON.stringify(request) });
  return { status: answer.status, ...((await answer.json()) as { columns: string[]; data: unknown[][] }) };
}
const field = (column_id: string, aggregate: number | null = null) => ({ column_id, aggregate });
/**
 * The conditions travel as a JSON string inside one entry. Its column_id need not be a column of
 * the sheet, because only d_fields and m_fields are looked up.
 */
const where = (...params: object[]) => [
  { ...field('complex_filters'), complex_filters: JSON.stringify({ logic: 1, params }) },
];
const east = { column: '大区', data_type: 3, type: 1, value: '华东' };

test('rows are grouped by what was asked, and a name that is there gets another one', async () => {
  const m_fields = [field('金额', 1), field('金额', 5), field('客户', 2), field('客户', 6), field('大区', 2)];
  const { columns, data } = await ask(101, { d_fields: [field('大区')], m_fields });
  expect(columns).toEqual(['大区', '金额', '金额__measure', '客户', '客户__measure', '大区__measure']);
  expect(data).toHaveLength(5);
  // The skipped first cell is the region. Mean, sum and count agree: 1,580,711 / 2400 is 658.63.
  const [, sum, mean, ...counts] = data.find(([region]) => region === '华东')!;
  expect([sum, Number(mean).toFixed(2), ...counts]).toEqual([1_580_711, '658.63', 2400, 240, 2400]);
});

test('filters choose rows before they are grouped, also by a date that moves', async () => {
  const sum = async (...conditions: object[]) =>
    (await ask(101, { m_fields: [field('金额', 1)], f_fields: where(...conditions) })).data[0]?.[0];
  expect(await sum(east, { ...east, column: '产品类别', value: '办公家具' })).toBe(524_311);
  const since = (value: string) => sum({ column: '下单日期', data_type: 1, type: 4, value });
  // The server's clock stands at 15 June 2026, so the moving value can be compared with a written
  // date.
  expect(await since('$(2)')).toBe(await since('2026-06-01'));
});

test('counts leave out 0, and the rows that have it can be asked for', async () => {
  const { data } = await ask(101, { d_fields: [field('状态')], m_fields: [field('状态', 2)] });
  expect(data.find(([state]) => state === 0)).toEqual([0, 0]);
  const f_fields = where({ column: '状态', data_type: 2, type: 1, value: 0 });
  // No aggregate is asked for, so the 1715 matching rows come back one by one; `row: 0` sets no
  // limit.
  expect((await ask(101, { m_fields: [field('状态')], f_fields, row: 0 })).data).toHaveLength(1715);
});

test('without an aggregation each row stands for itself', async () => {
  const m_fields = [field('大区'), field('金额')];
  expect((await ask(101, { m_fields, row: 0 })).data).toHaveLength(12_000);
  expect((await ask(101, { m_fields, row: 7 })).data).toHaveLength(7);
});

test('a calculated column is computed for single rows, or from the sums of its columns', async () => {
  const m_fields = [field('毛利率', 11), field('销售额', 1), field('成本', 1)];
  // Without dimensions the totals of the whole sheet stand in a single row.
  const [margin, sales, cost] = (await ask(501, { m_fields })).data[0] as number[];
  expect(margin).toBeCloseTo((sales! - cost!) / sales!, 5);
  expect((await ask(501, { m_fields: [field('毛利率')], row: 1 })).data[0]![0]).toBeGreaterThan(0);
});

test('a column that does not exist is named', async () => {
  expect(await ask(101, { m_fields: [field('利润', 1)] })).toEqual({ status: 400, detail: '数据表没有字段“利润”' });
});
