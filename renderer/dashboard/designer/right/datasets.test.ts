/*
 * Checks how a dashboard's datasets are described, renamed, replaced and picked anew, and how
 * typed rows are parsed. Small records become a whole dashboard through readSetting, and the
 * functions then derive a new one from it. Results are compared by content, and by identity where
 * a record must stay the same object.
 */
import { expect, test } from 'vitest';
import type { DataSource } from '../../../contracts/dashboard';
import { readSetting } from '../../records/read';
import { readRows } from './askRows';
import { countUses, fieldsIn, keyOf, replaceSources, type Sheet, withPicked, withSheets } from './datasets';

const sheet = (id: number, name: string, more: Partial<DataSource> = {}): DataSource => ({
  id,
  name,
  type: 2,
  source: 'datasheet',
  ...more,
});
const page = (...dataConfig: DataSource[]) => readSetting({ version: 2, data: { dataConfig } });
const namesOf = (config: ReturnType<typeof page>) => config.data.dataConfig.map(({ name }) => name);

test('typed rows have the fields of all of them', () => {
  const rows = [{ 城市: '上海' }, { 城市: '杭州', 金额: 100 }];
  // 金额 is missing from the first row, so that row alone would not give all fields. Its value 100
  // makes it a number, 2, while 上海 makes 城市 a text, 3.
  const fields = fieldsIn({ name: '目标', type: 1, response_data: rows } as DataSource);
  expect(fields.map(({ name, data_type }) => `${name} ${data_type}`)).toEqual(['城市 3', '金额 2']);
});

test('datasets are renamed by the server, and lists of choices follow', () => {
  const paramsConfig = { paramsManagement: { paramsConfig: [{ name: 'p', linkSheet: '订单' }, { name: 'q' }] } };
  const config = { ...page(sheet(1, '订单'), sheet(2, '订单')), paramsConfig } as unknown as ReturnType<typeof page>;
  const columns = [
    { name: '大区', data_type: 3, valid: true },
    { name: '旧', data_type: 3, valid: false },
  ];
  // The id finds dataset 1 although the name here is empty. Dataset 2 has the same old name but no
  // entry in the map, so it keeps it.
  const sheets = new Map([[keyOf(sheet(1, '')), { name: '销售订单', columns } as unknown as Sheet]]);
  const next = withSheets(config, sheets);
  expect(namesOf(next)).toEqual(['销售订单', '订单']);
  expect(next.data.dataConfig[0]!.fields).toEqual([{ name: '大区', data_type: 3 }]);
  expect(next.paramsConfig.paramsManagement!.paramsConfig[0]!.linkSheet).toBe('销售订单');
  // A second pass finds nothing new, so the very same dashboard must come back, not an equal copy.
  expect(withSheets(next, sheets)).toBe(next);
});

test('widgets and parameters that know typed rows by their name follow a new one, and count as its uses', () => {
  const typed = { name: '目标', type: 1, response_data: [] };
  const bound = (id: string, binding: object, config?: object) => ({
    ...{ id, type: 'Bar', version: 2 },
    option: { dataConfig: binding, ...(config && { config }) },
  });
  const own = bound('a', { data_name: '目标' });
  const byId = bound('b', { data_name: '目标', data_id: 1 });
  const tabs = bound('c', {}, { childs: [bound('d', { data_name: '目标' })] });
  const param = { name: 'p', linkSheet: '目标' };
  const config = {
    ...page(sheet(1, '订单'), typed),
    charts: [own, byId, tabs],
    paramsConfig: { paramsManagement: { paramsConfig: [param] } },
  } as unknown as ReturnType<typeof page>;
  // The 3 uses of 目标 are widget a, tabs c through their child d, and parameter p. Widget b has
  // that name too, but its data_id binds it to dataset 1.
  expect([countUses(config, [typed]), countUses(config, [sheet(1, '')]), countUses(config, [])]).toEqual([3, 1, 0]);
  // Old and new datasets are paired by their place in the list, so the order must match for 目标 to
  // become 计划.
  const next = replaceSources(config, [sheet(1, '订单'), { ...typed, name: '计划' }]);
  expect(next.charts).toEqual([
    bound('a', { data_name: '计划' }),
    byId,
    bound('c', {}, { childs: [bound('d', { data_name: '计划' })] }),
  ]);
  expect(next.charts[1]).toBe(byId);
  expect(next.paramsConfig.paramsManagement!.paramsConfig[0]!.linkSheet).toBe('计划');
});

test('another choice of data sheets keeps what was known of the old ones, and all other data', () => {
  const known = sheet(1, '订单', { fields: [{ name: '大区' }] });
  const config = page(known, sheet(2, '任务'), { name: '手填', type: 1, response_data: [] });
  // The picked type 5 differs from the stored 2, and dataset 1 must still be recognised.
  const picked = { type: 5 as const, source: 'datasheet' as const, fields: [] as [], params: [] as [] };
  const next = withPicked(config, [
    { ...picked, id: 1, name: '订单' },
    { ...picked, id: 3, name: '部门' },
  ]);
  // Dataset 2 was not picked and goes, typed rows stay without being picked, and the new sheet 3
  // comes last.
  expect(namesOf(next)).toEqual(['订单', '手填', '部门']);
  expect(next.data.dataConfig[0]).toBe(known);
});

test.each([
  ['[{"城市": "上海", "金额": 1}]', 1],
  ['[{"城市": {"名称": "上海"}}]', undefined],
  ['{"城市": "上海"}', undefined],
  ['[]', undefined],
  ['[{', undefined],
])('rows typed as %s', (text, count) => {
  // An empty list must be refused as a whole: a returned [] would give 0 here, not undefined.
  expect(readRows(text)?.length).toBe(count);
});
