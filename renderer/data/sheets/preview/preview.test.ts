/*
 * Checks how a preview's answer becomes a table and how parameters and a row count are made ready
 * for a request. The table goes through the steps that the preview takes: columns from the answer,
 * sorted rows, one page of them, and the text of a cell. Parameters start from their defaults, are
 * searched for gaps and end as pairs of name and value.
 */
import { expect, test } from 'vitest';
import type { DatasheetColumn, SheetParam } from '../../../contracts/data';
import { buildParams, initialValues, missingParams, normalizePreviewRow } from './parameters';
import { cellText, columnsOf, formatDateValue, pageOf, sortRows } from './previewTable';

// Numbers and texts of 12 or 13 digits are taken as milliseconds, so 1711843200000 becomes a day
// while the 8 digits of 20240501 stay as written.
test.each([
  [0, '1970-01-01 00:00:00'],
  ['1711843200000', '2024-03-31 00:00:00'],
  ['2024', '2024'],
  ['20240501', '20240501'],
  ['2024-05-01', '2024-05-01'],
  ['', ''],
  [null, ''],
])('the date %j shows as "%s"', (value, text) => expect(formatDateValue(value)).toBe(text));

const sheetColumns: DatasheetColumn[] = [
  { o_name: 'a', name: '日期', data_type: 1, valid: true },
  { o_name: 'b', name: '旧列', data_type: 3, valid: false },
];

test('columns come from the answer, and what it lacks from the sheet', () => {
  // An empty name at position 1 gets the key "1" and the title 列2. The record has no name, so its
  // field x wins over its label X.
  expect(columnsOf({ columns: ['日期', '', { field: 'x', label: 'X' } as never] }, sheetColumns)).toEqual([
    { key: '日期', title: '日期', data_type: 1 },
    { key: '1', title: '列2', data_type: undefined },
    { key: 'x', title: 'x', data_type: undefined },
  ]);
  expect(columnsOf({}, sheetColumns).map(({ title }) => title)).toEqual(['日期', '旧列']);
  expect(columnsOf({ columns: [null as never] }, [])).toMatchObject([{ key: '0', title: '列1' }]);
});

test.each([
  ['ascend', ['a2', 'a10', 'b', null, undefined]],
  ['descend', ['b', 'a10', 'a2', null, undefined]],
] as const)('texts sort %s with their numbers as numbers and empty cells last', (order, sorted) => {
  const rows = [null, 'a10', undefined, 'b', 'a2'].map((value) => ({ a: value }));
  const columns = [{ key: 'a', title: 'A' }];
  const result = sortRows(rows, columns, { position: 0, order }) as { a: unknown }[];
  expect(result.map(({ a }) => a)).toEqual(sorted);
  expect(sortRows([null, { a: 1 }], columns, { position: 0, order })).toEqual([{ a: 1 }, null]);
  expect(sortRows([[10], [-2], [9]], columns, { position: 0, order: 'ascend' })).toEqual([[-2], [9], [10]]);
  const amounts = [{ key: 'a', title: 'A', data_type: 2 }];
  // Only by size does 0.25 come before 0.5: as texts with numeric parts, 25 would follow 5.
  const decimals = [['0.5'], ['-2.00'], ['0.25'], ['-10.00']];
  const rising = sortRows(decimals, amounts, { position: 0, order: 'ascend' });
  expect(rising).toEqual([['-10.00'], ['-2.00'], ['0.25'], ['0.5']]);
});

test('a page past the last one is the last one', () => {
  const rows = Array.from({ length: 45 }, (_, row) => [row]);
  // 45 rows fill ceil(45 / 20) = 3 pages, so page 5 becomes page 3 with its five rows.
  expect(pageOf(rows, { current: 5, pageSize: 20, total: 45 })).toEqual({ page: 3, rows: rows.slice(40) });
  expect(pageOf([], { current: 2, pageSize: 20, total: 0 })).toEqual({ page: 1, rows: [] });
});

test('cells show every value as text', () => {
  const column = { key: 'a', title: 'A', data_type: 3 };
  expect([true, null, 0.1 + 0.2, { x: 1 }].map((value) => cellText(value, column))).toEqual([
    'true',
    '',
    '0.3',
    '{"x":1}',
  ]);
});

test('parameters take their defaults, and required ones without any are named', () => {
  const param = (name: string, usual: string, required = false): SheetParam => ({
    key: name,
    name,
    value_type: 1,
    default: usual,
    note: '',
    required,
  });
  const params = [param('a', '1', true), param('b', '', true), param('c', '')];
  // The blank a falls back to its default 1, while b has no default and stays missing until x is
  // entered.
  const values = { ...initialValues(params), a: ' ' };
  expect(missingParams(params, values)).toEqual(['b']);
  expect(buildParams(params, { ...values, b: 'x' })).toEqual([
    { name: 'a', value: '1' },
    { name: 'b', value: 'x' },
  ]);
});

// A count out of range isn't cut to the nearest limit: 10001 gives 1000, not 10000.
test.each([
  ['10000', 10000],
  [0, 1000],
  ['1.5', 1000],
  ['', 1000],
  [10001, 1000],
  [undefined, 1000],
])('%j rows are asked for as %i', (value, rows) => expect(normalizePreviewRow(value)).toBe(rows));
