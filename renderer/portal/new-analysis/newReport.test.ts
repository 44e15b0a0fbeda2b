/*
 * Checks how chosen data ends up in the setting of a new report, which differs between analyses
 * and spreadsheets.
 */
import { expect, test } from 'vitest';
import type { ChosenData } from '../../shell/ui/data/picked';
import { newReport } from './newReport';

/**
 * Both entries have the number 7, so only key and source tell the form from the sheet.
 */
const data: ChosenData[] = [
  { key: 'form:7', id: 7, title: '报销单', source: 'form' },
  { key: 'datasheet:7', id: 7, title: '销售订单', source: 'table' },
];
type Kept = { data: { dataConfig: { id: number; type: number; name: string; oname?: string }[] } };
const dataOf = (kind: 'dashboard' | 'adHoc' | 'spreadsheet') =>
  (newReport({ name: '订单', folder: 1, kind, data }).setting as Kept).data.dataConfig;

test('analyses know their data by title, spreadsheets by a short name, and a sheet is not the form with its number', () => {
  for (const kind of ['dashboard', 'adHoc'] as const) {
    expect(dataOf(kind).map(({ id, type, name }) => [id, type, name])).toEqual([
      [7, 2, '销售订单'],
      [7, 2, '报销单'],
    ]);
  }
  // Here the source decides the type, 4 for the sheet and 5 for the form, and the title moves to
  // oname because name holds the generated code.
  const sheets = dataOf('spreadsheet');
  expect(sheets.map(({ type, oname }) => [type, oname])).toEqual([
    [4, '销售订单'],
    [5, '报销单'],
  ]);
  expect(sheets.every(({ name }) => /^[a-z]{2}\d\d$/.test(name))).toBe(true);
});
