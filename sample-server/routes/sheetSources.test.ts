/*
 * Checks over HTTP that data sheets give the rows their sources and processing steps promise, and
 * that changes which can't work are refused. One server is started for all tests, and they share
 * its data, so their order matters: sheet 126 must still have its eight steps in the early tests,
 * and a later one takes a step away for good. Most calls go through `call`, as the user `demo`,
 * with `sheet` and `rows` as short forms for a sheet's description and its stored rows.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { DataAssetTable, PreviewAnswer } from '../../renderer/contracts/data';
import { SHEET } from '../../renderer/contracts/data';
import { createSampleServer } from '../server';

/**
 * A fixed clock, so that what the server derives from its time doesn't change with the day of the
 * run.
 */
const server = createSampleServer({ now: new Date('2026-06-15T08:00:00Z') });
/**
 * Filled in beforeAll, so it can be used inside tests but not while they are being declared.
 */
let headers: Record<string, string>;
beforeAll(async () => {
  await server.listen();
  headers = { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' };
});
afterAll(() => server.close());

/**
 * The status isn't looked at: a refusal comes back as its body, such as `{ detail }`, and the
 * tests compare that. An answer without a body would make json() throw.
 */
async function call<Answer>(method: string, path: string, body?: object): Promise<Answer> {
  const response = await fetch(`${server.url}/api/yqt/datasheet/${path}`, {
    ...{ method, headers, body: body && JSON.stringify(body) },
  });
  return (await response.json()) as Answer;
}
const sheet = (id: number) => call<DataAssetTable>('GET', `${id}/`);
const rows = (id: unknown, body = {}) => call<{ columns: string[]; data: unknown[][] }>('POST', `${id}/data/`, body);

// Compares two ways to the same rows: the source run afresh as a preview, and the stored sheet.
test.each([121, 122, 123, 124, 125])('the rows of sheet %i are those that its source shows', async (id) => {
  const { source_config, columns } = await sheet(id);
  const preview = await call<PreviewAnswer>('POST', 'preview/', { ...source_config, preview_rows: 10_000 });
  const stored = await rows(id);
  // Sorted as text, because the order of rows isn't part of the promise. Duplicates stay, so a row
  // that appears twice on one side alone still fails.
  const sorted = (data: unknown) => (data as unknown[][]).map((row) => JSON.stringify(row)).sort();
  // Without this, two empty answers would pass as equal.
  expect(stored.data.length).toBeGreaterThan(5);
  expect(sorted(preview.data)).toEqual(sorted(stored.data));
  expect(preview.columns).toMatchObject(columns.map(({ o_name, data_type }) => ({ o_name, data_type })));
});

test('a table of eight steps gives the figures of a query, also for a reader with fewer rights', async () => {
  const { processing_source, visual_config } = await sheet(126);
  const nodes = visual_config!.nodes;
  // `until` names the last step, so the preview runs through all of them.
  const preview = await call<PreviewAnswer & { schemas: object }>('POST', 'visual/preview/', {
    ...{ processing_source, nodes, until: nodes.at(-1)!.id, preview_rows: 1000 },
  });
  // One schema for each of the eight steps.
  expect(Object.keys(preview.schemas)).toHaveLength(8);
  const stored = await rows(126);
  expect(stored.data).toEqual(preview.data);
  // Works out the first four columns without the steps. A date such as 2026-06-03 is cut to
  // 2026-06 and gets `-01`, so that it meets the month of the targets. The left join keeps sales
  // that have no target, and the order is compared as well.
  const sql = `select s.大区, s.月份, 销售额, 目标 from (select 大区, substr(下单日期, 1, 7) || '-01' as 月份, sum(金额) as 销售额 from 销售订单 group by 1, 2) s
    left join (select 大区, 月份, sum(目标) as 目标 from 月度指标 group by 1, 2) t on t.大区 = s.大区 and t.月份 = s.月份 order by s.月份 desc, 销售额 desc`;
  const query = await call<PreviewAnswer>('POST', 'preview/', { type: 'db', sql, params: [], preview_rows: 1000 });
  // The steps add further columns after these four, which the query doesn't have.
  expect(stored.data.map((row) => row.slice(0, 4))).toEqual(query.data);
});

test('a copy of a sheet that follows from others shows each reader what he sees there', async () => {
  await call('POST', 'copy/', { ids: [125] });
  // Takes the newest sheet for the copy, which holds as long as nothing else is added in between.
  const copy = server.areas.dataAssets.all(1).at(-1)!.id;
  const authorization = `token ${server.loginByName('wangfang')}`;
  // Fetches by itself, since `call` sends the headers of `demo` and this needs another reader.
  const read = async (id: unknown) =>
    (await fetch(`${server.url}/api/yqt/datasheet/${id}/data/`, { method: 'POST', headers: { authorization } })).json();
  expect((await read(copy)).data).toEqual((await read(125)).data);
});

test('a table is never its own origin', async () => {
  const { processing_source, visual_config } = await sheet(126);
  // Made from 126 without a step of its own, so its rows must equal those of 126.
  const table = { name: '达成副本', processing_source: 126, visual_config: { nodes: [], groups: [] } };
  const { id } = await call<{ id: number }>('POST', 'visual/', table);
  expect((await rows(id)).data).toEqual((await rows(126)).data);
  // Adding this table's columns to 126 would close a ring: 126 needs the new table, which needs
  // 126.
  const joined = { type: 'add_columns', config: { sheet: id } };
  // The first step lends the remaining properties of a node; type, config and id are then
  // replaced.
  const nodes = [...visual_config!.nodes, { ...visual_config!.nodes[0]!, ...joined, id: 'x' }];
  const change = { name: '环', processing_source, visual_config: { nodes, groups: [] } };
  expect(await call('PATCH', 'visual/126/', change)).toEqual({ detail: '数据表不能以自己或由它加工而成的表为来源' });
});

test('another query keeps what users have set, and processed rows reach every reader', async () => {
  const params = {
    type: SHEET.sql,
    source_config: { type: 'db', sql: 'select 名称, 编号, 上级编号 from 组织与人员', params: [] },
  };
  // The new query gives three columns, so the first three descriptions are kept with it.
  await call('PATCH', '117/', { ...params, columns: (await sheet(117)).columns.slice(0, 3) });
  const source = await call<PreviewAnswer>('GET', '117/processing_source/?rows=5');
  // The limit cuts the rows but not the count: 5 of 17 arrive.
  expect([source.total_count, source.data?.length]).toEqual([17, 5]);
  // Follows each row from `上级编号` to the `编号` above it and gives one column per level. `maxDepth`
  // is a limit: the data are three levels deep, so three columns come out, not twenty.
  const loop = { mode: 'two_column', nodeField: '编号', parentField: '上级编号', resultFields: ['名称'], maxDepth: 20 };
  const processing_config = { nodes: [{ id: '1', type: 'self_loop', config: loop }] };
  const preview = (source_row_limit: number) =>
    call<PreviewAnswer>('POST', '117/processing_preview/', { row: 100, source_row_limit, processing_config });
  const whole = await preview(1000);
  expect((await preview(3)).data).toHaveLength(3);
  const columns = whole.columns as DataAssetTable['columns'];
  expect(columns.map(({ o_name }) => o_name).slice(3)).toEqual([1, 2, 3].map((level) => `名称__level_${level}`));
  // Index 3 is the first level column, after the three of the source. The new name is saved with
  // the output columns and then used both in the request and in the answer.
  columns[3]!.name = '公司';
  await call('PATCH', '117/', { type: 1, processing_config: { ...processing_config, output_columns: columns } });
  const processed = await rows(117, { params: [{ name: '公司', value: '总公司' }] });
  expect(processed.columns[3]).toBe('公司');
  expect(processed.data).toHaveLength(17);
  // The path runs from the top down and ends with the person himself.
  expect(processed.data.find(([name]) => name === '周航')?.slice(3)).toEqual(['总公司', '销售中心', '周航']);
});

test('a table of steps stays processed when its steps change, and stays as it was when that no longer fits', async () => {
  const { name, processing_source, visual_config } = await sheet(126);
  // Processing on top of the steps, which leaves two of their columns.
  const select = { nodes: [{ id: '1', type: 'select_fields', config: { fields: ['当月合计', '占比'] } }] };
  await call('PATCH', '126/', { processing_config: select });
  const change = (nodes: unknown[]) =>
    call('PATCH', 'visual/126/', { name, processing_source, visual_config: { nodes, groups: [] } });
  const nodes = visual_config!.nodes;
  // Seven of eight steps remain, and both selected columns still exist, so the change is accepted.
  await change(nodes.toSpliced(-1, 1));
  expect((await rows(126)).columns).toEqual(['当月合计', '占比']);
  // After the third step the selected columns don't exist yet, so this is refused.
  expect(await change(nodes.slice(0, 3))).toHaveProperty('detail');
  expect((await rows(126)).columns).toEqual(['当月合计', '占比']);
  // Still the seven from the accepted change, so the refused one has left nothing behind.
  expect((await sheet(126)).visual_config!.nodes).toHaveLength(7);
});

test('a step whose other sheet is gone is named, and the steps before it still run', async () => {
  const { processing_source, visual_config } = await sheet(126);
  // Takes the fourth step with its id and points it at a sheet that doesn't exist.
  const join = { ...visual_config!.nodes[3]!, config: { sheet: 999, select_fields: ['目标'], conditions: [] } };
  const nodes = [...visual_config!.nodes.slice(0, 3), join];
  const preview = { processing_source, nodes, until: join.id, preview_rows: 5 };
  const { data, diagnostics } = await call<PreviewAnswer & { diagnostics: object }>('POST', 'visual/preview/', preview);
  // The rows are those of the three steps before, although the preview was asked for up to the
  // broken one.
  expect(data).toHaveLength(5);
  expect(Object.keys(diagnostics)).toEqual([join.id]);
});

test('a table whose step no longer works gives no rows, and says why', async () => {
  const source = { type: 'db', sql: 'select 大区, 目标 from 月度指标', params: [] };
  const columns = ['大区', '目标'].map((name, place) => ({ o_name: name, name, data_type: 3 - place }));
  const other = await call<{ id: number }>('POST', '', {
    name: '目标',
    type: SHEET.sql,
    columns,
    source_config: source,
  });
  const join = { sheet: other.id, left_field: '大区', right_field: '大区', select_fields: ['目标'] };
  const nodes = [{ id: '1', type: 'add_columns', config: join }];
  const table = { name: '带目标', processing_source: 101, visual_config: { nodes, groups: [] } };
  const { id } = await call<{ id: number }>('POST', 'visual/', table);
  expect((await rows(id)).columns.at(-1)).toBe('目标');

  // The column is gone, and then the whole sheet.
  const renamed = columns.map((column) => ({ ...column, o_name: column.o_name.replace('目标', '指标') }));
  // `o_name` becomes `指标` while `name` stays `目标`. The step fails all the same, so a kept display
  // name doesn't save it.
  await call('PATCH', `${other.id}/`, {
    columns: renamed,
    source_config: { ...source, sql: 'select 大区, 目标 as 指标 from 月度指标' },
  });
  // toEqual allows no further properties, so old rows must not come along with the message.
  expect(await rows(id)).toEqual({ detail: '加工步骤不能执行：字段不存在：目标' });
  await call('DELETE', `${other.id}/`);
  expect(await rows(id)).toEqual({ detail: '加工步骤不能执行：数据表不存在' });
  const [last] = await call<{ status: number; message: string }[]>('GET', `${id}/update_records/`);
  expect(last).toMatchObject({ status: -1, message: '加工步骤不能执行：数据表不存在' });
  // The failure leaves the step stored, so that it can still be mended.
  expect((await sheet(id)).visual_config?.nodes).toHaveLength(1);
});

test('a processed table follows the sheet from which it is made', async () => {
  const columns = ['大区', '金额'].map((name, place) => ({ o_name: name, name, data_type: place + 1 }));
  // The limit in the query makes the number of rows show which version of the source was read.
  const source = (count: number) => ({
    ...{ name: '源', type: SHEET.sql, columns },
    source_config: { type: 'db', sql: `select 大区, 金额 from 销售订单 limit ${count}`, params: [] },
  });
  const { id } = await call<{ id: number }>('POST', '', source(3));
  const steps = { name: '加工', processing_source: id, visual_config: { nodes: [], groups: [] } };
  const made = await call<{ id: number }>('POST', 'visual/', steps);
  const nodes = [{ id: '1', type: 'select_fields', config: { fields: ['金额'] } }];
  await call('PATCH', `${made.id}/`, { processing_config: { nodes } });
  expect(await rows(made.id)).toMatchObject({ columns: ['金额'], data: { length: 3 } });
  // Nothing is sent to the processed table here; its rows must go from 3 to 5 by the change of its
  // source alone.
  await call('PATCH', `${id}/`, source(5));
  expect(await rows(made.id)).toMatchObject({ columns: ['金额'], data: { length: 5 } });
});
