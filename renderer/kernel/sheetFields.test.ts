/*
 * Checks how the columns of a data sheet follow their source, and how rows are read through them.
 * Columns built by one helper go through a merge with what the source gives now, or lend their
 * source names to a block of rows. Blocks that need no further name must come back as the same
 * object, which `toBe` checks.
 */
import { expect, test } from 'vitest';
import type { DatasheetColumn } from '../contracts/data';
import type { FieldType } from '../contracts/widget';
import { firstValues, mentionsIn, mergeColumns, withSourceNames } from './sheetFields';

/**
 * The source name comes first and the shown name second; swapped, the cases below would mean the
 * opposite.
 */
const column = (o_name: string, name: string, data_type: FieldType, more: object = {}): DatasheetColumn => ({
  ...{ o_name, name, data_type, valid: true, ...more },
});

test('columns keep what users have set, and follow their source in all else', () => {
  const known = [
    column('amount', '销售额', 3, { note: '含税' }),
    column('level1', 'level1', 3),
    column('gone', '旧', 3),
    column('sum', 'sum', 2, { formula: '1' }),
  ];
  const found = [column('amount', 'amount', 2), column('level1', '省', 3), column('new', 'new', 3)];
  const shown = (columns: DatasheetColumn[]) => columns.map(({ name, data_type }) => `${name} ${data_type}`);
  // Without `given` all of a known column wins, so even the untouched `level1` hides 省. `gone` is
  // dropped, while `sum` stays for its formula.
  expect(shown(mergeColumns(known, found))).toEqual(['销售额 3', 'level1 3', 'new 3', 'sum 2']);
  // What the source gave before tells a name that somebody chose from one that nobody touched.
  const given = [column('amount', 'amount', 3), column('level1', 'level1', 3)];
  // 销售额 differs from the given `amount` and is kept, but type 3 equals the given 3, so the
  // source's 2 replaces it.
  const merged = mergeColumns(known, found, given);
  expect(shown(merged)).toEqual(['销售额 2', '省 3', 'new 3', 'sum 2']);
  expect(merged[0]?.note).toBe('含税');
});

test('rows of a column with another name are found by the one in its source too, and stay masked', () => {
  const rows = { columns: ['区域', '数量'], data: [['华东', 1]], masked_columns: { 区域: { mask_type: 'part' } } };
  const named = withSourceNames(rows, [column('大区', '区域', 3), column('数量', '数量', 2)]);
  expect(named).toEqual({
    columns: ['区域', '数量', '大区'],
    data: [['华东', 1, '华东']],
    masked_columns: { 区域: { mask_type: 'part' }, 大区: { mask_type: 'part' } },
  });
  // Two that have changed names are what they say now.
  expect(withSourceNames(rows, [column('数量', '区域', 3), column('区域', '数量', 2)])).toBe(rows);
  // So is one that took over an old name, also where its reader may not see it.
  expect(withSourceNames(rows, [column('大区', '区域', 3), column('new', '大区', 3)])).toBe(rows);
  // 大区 is missing from `columns` but has a mask, and that is enough to make the name taken.
  const limited = { columns: ['数量'], data: [[1]], masked_columns: { 大区: { mask_type: 'col_permission' } } };
  expect(withSourceNames(limited, [column('大区', '数量', 2)])).toBe(limited);
  // A column that its reader may not see is as hidden by the other name.
  expect(withSourceNames(limited, [column('省', '大区', 3)])).toEqual({
    ...limited,
    masked_columns: { 大区: { mask_type: 'col_permission' }, 省: { mask_type: 'col_permission' } },
  });
});

test('only those names are added that a record mentions', () => {
  const rows = { columns: ['区域', '"数量"'], data: [['华东', 1]] };
  // The quotes matter: a record is searched as JSON, where they are escaped, so the name must be
  // escaped alike to be found.
  const columns = [column('region', '区域', 3), column('the "amount"', '"数量"', 2)];
  const columnsFor = (record: unknown) => withSourceNames(rows, columns, mentionsIn(record)).columns;
  expect(columnsFor(undefined)).toEqual(rows.columns);
  expect(columnsFor({ formula: '=SUM(orders.the "amount")' })).toEqual([...rows.columns, 'the "amount"']);
  expect(columnsFor([{ field: 'region' }])).toEqual([...rows.columns, 'region']);
});

test('a field that the first rows leave out or have empty is known by its first value', () => {
  const rows = [
    { city: 'A', amount: '' },
    { city: 'B', amount: null, note: null },
    { city: 'C', amount: 100 },
  ];
  // `amount` keeps its second place though its value comes from the third row; `note` is listed
  // although no row fills it.
  expect([...firstValues(rows)]).toEqual([
    ['city', 'A'],
    ['amount', 100],
    ['note', null],
  ]);
  expect([...firstValues({ city: 'A' })]).toEqual([]);
});
