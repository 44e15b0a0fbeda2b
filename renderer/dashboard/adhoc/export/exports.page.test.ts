import { afterEach, expect, test, vi } from 'vitest';
import type { ExportTableModel } from '../query/exportTable';
import { columnWidths, createWorkbook, makeWorksheetName, pictureSize, writeDataSheet } from './sheets';

afterEach(() => vi.restoreAllMocks());

const table = (rows: unknown[][], more: Partial<ExportTableModel> = {}): ExportTableModel => ({
  columns: ['年', '金额'],
  rows,
  dimensionCount: 1,
  merges: [],
  ...more,
});

test('groups of rows are banded, amounts are written as such, and a year as it is', async () => {
  const sheet = (await createWorkbook()).addWorksheet('a');
  const rows = [
    [2026, 1200.5],
    [2026, '=1+1'],
    [2027, null],
    [2028, 3],
  ];
  await writeDataSheet(sheet, table(rows, { merges: [{ column: 0, startRow: 0, endRow: 1 }] }));
  const styled = (address: string) => {
    const { value, numFmt, fill } = sheet.getCell(address);
    return [value, numFmt, fill?.type === 'pattern'];
  };
  expect(styled('A2')).toEqual([2026, undefined, true]);
  expect(styled('B2')).toEqual([1200.5, '#,##0.######', true]);
  expect(styled('B3')).toEqual(['=1+1', undefined, true]);
  expect(styled('A4')).toEqual([2027, undefined, false]);
  expect(styled('B4')).toEqual([null, undefined, false]);
  expect([sheet.getCell('A3').isMerged, sheet.getCell('A4').isMerged]).toEqual([true, false]);
});

test.each([
  [[['a', 'b']], [12, 18]],
  [[['x'.repeat(60), '中'.repeat(10)]], [50, 23]],
])('%j takes columns of %j', (rows, widths) => {
  expect(columnWidths(table(rows))).toEqual(widths);
});

test('pictures fit their sheet, and sheets of one name are told apart', () => {
  expect([pictureSize({ width: 2800, height: 900 }), pictureSize({ width: 700, height: 450 })]).toEqual([
    { width: 1400, height: 450 },
    { width: 700, height: 450 },
  ]);
  const taken = new Set(['目录']);
  const long = 'n'.repeat(31);
  expect(['目录', 'A/B', 'A/B', long, long].map((name) => makeWorksheetName(name, taken))).toEqual([
    ...['目录_2', 'AB', 'AB_2', long, `${long.slice(0, 29)}_2`],
  ]);
});
