/*
 * Checks the helpers that turn a stored data sheet into what its detail panel shows, and back into
 * what a save sends. Update settings are read from the server's codes, written back as codes and
 * put into words. Further cases settle which of two column lists counts, when a workbook's
 * headings are names that the sheet shows, and when the last row of an upload counts as a total.
 * The helpers are called directly, with partial sheets and without a server.
 */
import { expect, test } from 'vitest';
import type { DataAssetTable } from '../../../contracts/data';
import { normalizeColumn } from '../../../kernel/sheetFields';
import { strangerRemarks } from './strangers';
import { shownNamesIn, updateModeText, updateRequest, updateSettings } from './update';
import { columnsIn, withColumns } from './useColumnEdits';

/**
 * Gives the key followed by the values, so an expected text shows both which entry was chosen and
 * what was filled in.
 */
const t = (key: string, values?: object) => [key, ...Object.values(values ?? {})].join(' ');
const sheet = (fields: object) => fields as DataAssetTable;

// Only the listed fields are compared. The pair 3 and 1 is not in `STRATEGIES`: `findIndex` gives
// -1, which `Math.max` lifts to 0, so the rows are replaced.
test.each<[string, object, object]>([
  [
    'nothing stored',
    { type: 1 },
    { mode: 'direct', strategy: 0, key: [], schedule: { kind: 0, times: [], minutes: 60, cron: '' } },
  ],
  [
    'an extract',
    { type: 1, connect_mode: 2, refresh_type: 1, refresh_interval: 5 },
    { mode: 'extract', schedule: { kind: 1, minutes: 5 } },
  ],
  [
    'a workbook',
    { type: 2, update_type: 2, pk_update_type: 1, primary_key: 'a, b' },
    { mode: 'excel', strategy: 2, key: ['a', 'b'] },
  ],
  ['an unknown pair', { type: 2, update_type: 3, pk_update_type: 1 }, { strategy: 0 }],
])('settings of %s', (_name, fields, settings) => expect(updateSettings(sheet(fields))).toMatchObject(settings));

test('a save sends what belongs to the mode', () => {
  const direct = updateSettings(sheet({ type: 1, connect_mode: 2, refresh_type: 0 }));
  // There are no times, so `refresh_time` is left out altogether and no empty text is sent.
  expect(updateRequest(1, { ...direct, mode: 'direct' })).toEqual({
    type: 1,
    connect_mode: 1,
    refresh_type: 0,
    refresh_interval: 60,
  });
  const daily = { ...direct, schedule: { ...direct.schedule, times: ['20:30', '08:00', '08:00'] } };
  expect(updateRequest(1, daily)).toMatchObject({ connect_mode: 2, refresh_time: '08:00,20:30' });
  const workbook = updateSettings(sheet({ type: 2, primary_key: 'a,b' }));
  // Strategy 4 sends the codes 3 and 0. The key goes along although appending doesn't need one.
  expect(updateRequest(2, { ...workbook, strategy: 4 })).toEqual({
    type: 2,
    update_type: 3,
    pk_update_type: 0,
    primary_key: 'a,b',
  });
});

// An extract without an interval is described with 30 minutes, while `updateSettings` starts from
// 60.
test.each<[object, string]>([
  [{ type: 1, connect_mode: 1 }, 'zhilianmoshi'],
  [{ type: 1, connect_mode: 2, refresh_type: 1 }, 'refresh.interval 30'],
  [{ type: 1, connect_mode: 2, refresh_type: 0, refresh_time: '08:00,20:30' }, 'refresh.daily 08:00、20:30'],
  [{ type: 1 }, ''],
  [{ type: 2, update_type: 3 }, 'zhuijia'],
  [{ type: 2, update_type: 3, pk_update_type: 1 }, 'tihuan'],
  [{ type: 11, connect_mode: 2 }, ''],
])('%j stays current by "%s"', (fields, text) => expect(updateModeText(fields, t)).toBe(text));

test('a sheet whose processing has no columns yet shows and changes its own', () => {
  const columns = [{ o_name: 'a', name: 'a', data_type: 3, valid: true } as const];
  const plain = { ...sheet({ type: 1 }), columns, processing_config: { nodes: [], output_columns: [] } };
  // The very same list has to come back: `useColumnEdits` compares by identity, and a new array at
  // each call would look like a sheet that was read again.
  expect(columnsIn(plain)).toBe(columns);
  expect(withColumns(plain, columns)).toEqual({ columns });
  const processed = { ...plain, columns: [], processing_config: { nodes: [], output_columns: columns } };
  expect(columnsIn(processed)).toBe(columns);
  // The stored list decides where the columns go, not the new one, so even an empty list lands in
  // the processing.
  expect(withColumns(processed, [])).toEqual({ processing_config: { nodes: [], output_columns: [] } });
});

test('a workbook with the names that a sheet shows is told from one with those of its source', () => {
  const column = (o_name: string, name = o_name) => normalizeColumn({ o_name, name }, 0);
  const found = (...names: string[]) => names.map((name) => column(name));
  const sheet = { columns: [column('no'), column('金额', '本币金额')] };
  const [renamed] = shownNamesIn(sheet, found('no', '本币金额'));
  expect(renamed).toMatchObject({ o_name: '金额', name: '本币金额' });
  const processed = { columns: [column('no'), column('金额')], processing_columns: sheet.columns };
  expect(shownNamesIn(processed, found('no', '本币金额'))).toEqual([renamed]);
  // In turn: the source's name is there, neither name is there, and both are there, where the
  // shown name is a column of its own.
  for (const names of [['no', '金额'], ['no'], ['no', '金额', '本币金额']]) {
    expect(shownNamesIn(sheet, found(...names))).toEqual([]);
  }
  const lost = { columns: [...sheet.columns, column('本币金额')] }; // by an earlier workbook
  expect(shownNamesIn(lost, found('no', '本币金额'))).toEqual([renamed]);
  // Here 本币金额 is also the source name of a column shown as 金额, so the heading could mean either
  // and nothing is reported.
  const swapped = { columns: [...sheet.columns, column('本币金额', '金额')] };
  expect(shownNamesIn(swapped, found('no', '本币金额'))).toEqual([]);
  const calculated = { columns: [column('no'), { ...column('f1', '毛利'), formula: '1' }] };
  expect(shownNamesIn(calculated, found('no', '毛利'))).toEqual([]);
});

// A total needs a label that matches as a whole and a number in the same row. So 总计额度 is none, nor
// is "Total:" without an amount, while "8.00" counts as a number though it is text.
test.each([
  [['V2', 5], []],
  [['合　计', 8], ['pages/dataAsset:totalRow 合　计']],
  [[null, 'Total:'], []],
  [['Grand total', '8.00'], ['pages/dataAsset:totalRow Grand total']],
  [['总计额度', 8], []],
])('an upload that ends with %j says %j', (last, expected) => {
  const columns = [normalizeColumn({ name: 'no' }, 0), normalizeColumn({ name: 'amount' }, 1)];
  expect(strangerRemarks({ columns, data: [['V1', 3], last] }, columns, t as never)).toEqual(expected);
});
