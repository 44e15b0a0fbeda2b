/*
 * Tests the data sheet routes over real HTTP on one running server, and the workbook reader
 * directly on bytes. The server starts and the demo user logs in before the first test, since the
 * helpers need both the address and the headers. Its state carries over from test to test: sheets
 * that one test renames, copies or imports are still there for the next. Tests that make a sheet
 * therefore look it up by name, by its returned id or as the last of the list.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { utils, write } from 'xlsx';
import { writtenWorkbook } from '../../e2e/kit/datedWorkbook';
import type { DataAssetTable, DatasheetColumn } from '../../renderer/contracts/data';
import { createSampleServer } from '../server';
import { sheetNames, worksheetOf } from '../workbooks';

const server = createSampleServer({ now: new Date('2026-06-15T08:00:00Z') });
let headers: Record<string, string>;
beforeAll(async () => {
  await server.listen();
  headers = { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' };
});
afterAll(() => server.close());

/**
 * Doesn't look at the status: a refusal comes back as its JSON like any answer, which the test
 * with folder 999 uses to find the detail.
 */
async function call<Answer>(method: string, path: string, body?: object): Promise<Answer> {
  const address = path.startsWith('http') ? path : `${server.url}/api/yqt${path}`;
  const response = await fetch(address, { method, headers, body: body && JSON.stringify(body) });
  return (await response.json()) as Answer;
}

/**
 * Sends no parameters, so a sheet with a query answers with their defaults.
 */
const rowsOf = (id: unknown) => call<{ columns: string[]; data: unknown[][] }>('POST', `/datasheet/${id}/data/`, {});

test('a renamed column, a copy of its sheet, and that copy exported and read again all have the same rows', async () => {
  const { columns } = await call<DataAssetTable>('GET', '/datasheet/103/');
  // Only the shown name changes. The column's o_name stays, and under that one the store keeps it.
  columns[0]!.name = '团队';
  await call('PATCH', '/datasheet/103/', { type: 1, columns });
  const original = await rowsOf(103);
  expect(original.columns).toEqual(['团队', '上级', '人数']);

  await call('POST', '/datasheet/copy/', { ids: [103] });
  const list = () => call<{ id: number; name: string }[]>('GET', '/datasheet/simplelist/');
  const copy = (await list()).find(({ name }) => name === '部门 副本');
  expect(await rowsOf(copy?.id)).toEqual(original);

  const { download_url } = await call<{ download_url: string }>('POST', '/datasheet/export/', { ids: [copy?.id] });
  const form = new FormData();
  form.set('folder', '11');
  const file = await fetch(download_url, { headers });
  form.set('files', await file.blob(), '部门.xlsx');
  // Only the authorization is passed on. With the JSON content type of the shared headers, fetch
  // couldn't set the multipart boundary and the form would be unreadable.
  const { authorization = '' } = headers;
  await fetch(`${server.url}/api/yqt/datasheet/import/`, { method: 'POST', headers: { authorization }, body: form });
  expect(await rowsOf((await list()).at(-1)?.id)).toEqual(original);
});

test('an export is a workbook with the days, numbers and texts of its data sheets', async () => {
  const { download_url } = await call<{ download_url: string }>('POST', '/datasheet/export/', { ids: [103, 501] });
  const file = Buffer.from(await (await fetch(download_url, { headers })).arrayBuffer());
  expect(sheetNames(file)).toEqual(['部门', '销售明细']);
  const { columns, data, isDate } = worksheetOf(file, '销售明细', 1);
  // Months count from 0 in Date.UTC, so this is 1 July 2024. The day must come back as a timestamp
  // from a real date cell, not as a bare number.
  expect([columns[0], data[0]![0], isDate[0]]).toEqual(['月份', Date.UTC(2024, 6, 1), true]);
  expect(data[0]!.slice(1, 3)).toEqual(['华东大区', '上海']);
});

test('a sheet of a query takes its parameters', async () => {
  // biome-ignore lint/suspicious/noTemplateCurlyInString: a placeholder of the SQL text
  const sql = 'select 部门, 人数 from 部门 where 上级 = ${上级,总公司};';
  // The name must equal the one in the placeholder of the query.
  const params = [{ key: '0', name: '上级', value_type: 1, default: '总公司', note: '' }];
  const preview = await call<DataAssetTable>('POST', '/datasheet/preview/', {
    type: 'db',
    sql,
    params,
    preview_rows: 9,
  });
  expect(preview.columns.map(({ name, data_type }) => [name, data_type])).toEqual([
    ['部门', 3],
    ['人数', 2],
  ]);
  const source_config = { type: 'db', data_source: 1, sql, params };
  const { id } = await call<{ id: number }>('POST', '/datasheet/', {
    name: '中心',
    type: 1,
    folder: 13,
    columns: preview.columns,
    source_config,
  });
  // Without a value the default 总公司 applies and gives six departments; 产品中心 below gives three.
  expect((await rowsOf(id)).data).toHaveLength(6);
  const one = await call<DataAssetTable>('POST', `/datasheet/${id}/data/`, {
    params: [{ name: '上级', value: '产品中心' }],
  });
  expect(one).toMatchObject({
    data: [
      ['市场部', expect.any(Number)],
      ['设计部', expect.any(Number)],
      ['质量部', expect.any(Number)],
    ],
  });
});

test('a sheet that was made just now has rows since then', async () => {
  // Taken before the copy is made, so the start of its first update can't lie earlier.
  const before = server.now;
  await call('POST', '/datasheet/copy/', { ids: [102] });
  const { id } = (await call<{ id: number }[]>('GET', '/datasheet/simplelist/')).at(-1)!;
  const [update, ...earlier] = await call<{ start_time: string }[]>('GET', `/datasheet/${id}/update_records/`);
  expect(Date.parse(update!.start_time)).toBeGreaterThanOrEqual(before.getTime());
  // The daily updates an older sheet shows lie before this one was made and must be left out.
  expect(earlier).toEqual([]);
});

test('an update tells how many rows a sheet has', async () => {
  const { data } = await rowsOf(103);
  const [last] = await call<{ rows: number }[]>('GET', '/datasheet/103/update_records/');
  expect(last!.rows).toBe(data.length);
});

test('other programs read a sheet by its key, and nobody without one', async () => {
  const read = (authorization: string) =>
    fetch(`${server.url}/s/public/api/101?大区=华东`, { headers: { authorization } });
  expect((await read('ApiToken demo;wrong')).status).toBe(401);
  const { data } = await (await read('ApiToken demo;movara2026')).json();
  // Comparing sets checks that each row has 华东 and also that there are rows at all, since an empty
  // answer gives an empty set.
  expect(new Set(data.map((row: unknown[]) => row[1]))).toEqual(new Set(['华东']));
});

test('a workbook keeps its days, in whichever time zone the server runs', async () => {
  // Serial day 46112 is 31 March 2026, and the half is noon. The expected value is noon in UTC, so
  // a conversion through local time would fail in other zones.
  const sheet = utils.aoa_to_sheet([
    ['日期', '数量'],
    [{ t: 'n', v: 46112.5, z: 'yyyy-mm-dd hh:mm' }, 3],
  ]);
  const form = new FormData();
  form.set('file', new Blob([write({ SheetNames: ['a'], Sheets: { a: sheet } }, { type: 'array' })]), '订单.xlsx');
  const { authorization = '' } = headers;
  const address = `${server.url}/api/yqt/datasheet/upload/`;
  const { file } = await (await fetch(address, { method: 'POST', headers: { authorization }, body: form })).json();
  const source = { type: 'excel', file, sheet_name: 'a', header: 1, preview_rows: 9 };
  const { columns, data } = await call<{ columns: DatasheetColumn[]; data: unknown[][] }>(
    'POST',
    '/datasheet/preview/',
    source,
  );
  expect(columns.map(({ data_type }) => data_type)).toEqual([1, 2]);
  expect(data).toEqual([[Date.UTC(2026, 2, 31, 12), 3]]);
});

test('the records of a form are read by its own id', async () => {
  const { id, columns } = await call<DataAssetTable>('GET', '/datasheet/701/');
  const { data } = await rowsOf(701);
  // The answer carries the id that was asked for, whichever sheet stands behind it; 701 and 1701
  // must give equally many rows.
  expect([id, columns.length, data.length]).toEqual([701, data[0]!.length, (await rowsOf(1701)).data.length]);
});

test('a new report of any type stands in its folder, and nobody has asked for its publication', async () => {
  const body = { name: '日报', type: 20, setting: { config: {} }, version: 2, publish_status: 1 };
  const { id } = await call<{ id: number }>('POST', '/report/', body);
  // The later key wins, so the status sent as 1 is expected back as 0.
  expect(await call('GET', `/report/${id}/`)).toMatchObject({ ...body, publish_status: 0 });
  expect(await call('POST', '/report/', { ...body, folder: 999 })).toMatchObject({ detail: expect.any(String) });
});

test('a text table keeps its codes, long numbers and Chinese characters, and has its days', () => {
  const text = 'TABLE_NAME,编号,卡号,金额,日期\n订单,00123,622202100011123456,12.5,2026-03-31\n';
  // The same text once as UTF-8 without a byte order mark and once as UTF-16 with one.
  for (const content of [Buffer.from(text), Buffer.from(`\ufeff${text}`, 'utf16le')]) {
    const { columns, data, isDate } = worksheetOf(content, sheetNames(content)[0]!, 1);
    expect(columns).toEqual(['TABLE_NAME', '编号', '卡号', '金额', '日期']);
    // 00123 would lose its zeros as a number, and the card number is beyond 2^53, where a
    // JavaScript number no longer holds every digit; both must stay texts, while 12.5 becomes a
    // number.
    expect(data).toEqual([['订单', '00123', '622202100011123456', 12.5, Date.UTC(2026, 2, 31)]]);
    expect(isDate).toEqual([false, false, false, false, true]);
  }
});

test('days of a workbook that is written as text are days', () => {
  const { data, isDate } = worksheetOf(Buffer.from(writtenWorkbook('2026-03-15')), 'a', 1);
  expect([data, isDate]).toEqual([[[Date.UTC(2026, 2, 15)]], [true]]);
});

test('a day that a formula takes from an empty cell is none, and the others stay days', () => {
  const sheet = utils.aoa_to_sheet([
    ['交期', '数量'],
    [45356, 1],
    [0, 2],
  ]);
  // Only the number format makes a serial number a day. 45356 is 5 March 2024, and the 0 must
  // become null without costing the column its type.
  for (const cell of ['A2', 'A3']) sheet[cell].z = 'yyyy-mm-dd';
  const file = write({ SheetNames: ['表'], Sheets: { 表: sheet } }, { type: 'buffer', bookType: 'xlsx' });
  const { data, isDate } = worksheetOf(file, '表', 1);
  expect([data, isDate]).toEqual([
    [
      [Date.UTC(2024, 2, 5), 1],
      [null, 2],
    ],
    [true, false],
  ]);
});

test('a workbook keeps its moments, times of day, hours worked and errors apart', () => {
  const sheet = utils.aoa_to_sheet([
    ['开始', '时刻', '工时', '单价', '金额', '交期'],
    [45356.75, 0.5, 1.25, 0, 14 * 10.05, 45356],
    [null, null, null, null, 1, '待定'],
  ]);
  for (const [cell, z] of Object.entries({ A2: 'yyyy-mm-dd hh:mm', B2: 'hh:mm', C2: '[h]:mm', F2: 'yyyy-mm-dd' }))
    sheet[cell].z = z;
  sheet.D2 = { t: 'e', v: 42, w: '#N/A' };
  const file = write({ SheetNames: ['表'], Sheets: { 表: sheet } }, { type: 'buffer', bookType: 'xlsx' });
  const [first] = worksheetOf(file, '表', 1).data;
  // The fraction .75 of a day is 18:00, 0.5 as a time of day is 12:00:00, and 1.25 days under
  // [h]:mm are 30 hours. The last column also holds the text 待定, so it isn't a column of days and
  // its day comes as text.
  expect(first).toEqual([Date.UTC(2024, 2, 5, 18), '12:00:00', '30:00', '#N/A', 140.7, '2024-03-05']);
});
