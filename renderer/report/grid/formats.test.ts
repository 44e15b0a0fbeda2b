import { afterEach, expect, test } from 'vitest';
import type { CellNumberFormat } from '../../contracts/sheet';
import { setConfig } from '../../widgets/base/config';
import { buildNumericNumFmt } from '../output/workbook/numberFormats';
import { baseFormats, formatValue } from './formats';

const MILLISECONDS = Date.UTC(2024, 0, 31, 23, 5);

test.each<[unknown, string | CellNumberFormat | undefined, unknown, ('text' | 'number' | 'date')?]>([
  [12345678, { multiplying: 2, decimal: 1, quantile: 1 }, '1,234.6万'],
  [-1234.5, { quantile: 1, minus: 1, addPreText: '¥' }, '¥(1,234.5)'],
  [0, { multiplying: 2, decimal: 2 }, '0.00万'],
  [0, { decimal: 2, addNextText: '元', replaceNullText: { type: 1, value: '-' } }, '-'],
  [0, { replaceNullText: { type: 0, value: '-' } }, 0],
  ['', { replaceNullText: '无', addPreText: 'x' }, '无'],
  ['', { decimal: 2, addPreText: '¥' }, ''],
  [0.1234, { multiplying: 5 }, '12.34%'],
  ['12.5kg', { decimal: 12 }, '12.50kg'],
  [7.6, { decimal: 5 }, '8'],
  [12345678, { quantile: 2 }, '1234,5678'],
  ['No. 5', { quantile: 1, removePreText: 'No. ' }, '5'],
  ['00123', { decimal: 2, addNextText: '!' }, '00123!', 'text'],
  ['2024-01-31 08:30', { date: 'yyyy/MM/dd HH:mm' }, '2024/01/31 08:30'],
  ['2024-01-31', { date: { value: 'MM.dd' } }, '01.31'],
  [MILLISECONDS, { date: 'yyyy-MM-dd HH:mm' }, '2024-01-31 23:05'],
  [MILLISECONDS, {}, '2024-01-31 23:05:00', 'date'],
  ['2024/1/31 08:30', { addPreText: 'at ' }, 'at 2024/1/31 08:30', 'date'],
  ['2024-01-31 00:00:00', {}, '2024-01-31', 'date'],
  [2024, {}, '2024', 'date'],
  ['soon', {}, 'soon', 'date'],
  [0.354166666, { date: 'H:mm' }, '8:30'],
  [0.5, { date: 'yyyy-MM-dd' }, 0.5],
  ['1.451389', 'duration', '34:50:00'],
  ['24:01:00', 'duration', '24:01:00'],
  [5, undefined, 5],
  [1000.123, 'number', '1,000.12'],
  [10, 'rmb', '￥10.00'],
  [null, 'rmb', ''],
  ['', 'percent', ''],
  [5, 'date', '5'],
])('%s in %o shows %s', (value, format, shown, kind) => {
  expect(formatValue(value, format, kind)).toBe(shown);
});

afterEach(() => setConfig({ language: undefined }));

test.each([
  [12345, 1, '12.3K', '0.0,"K"'],
  [12_345_678, 3, '12.3M', '0.0,,"M"'],
  [12345, 2, '12.3K', '0.0,"K"'],
  [1_580_700, 2, '1.58M', '0.00,,"M"'],
  [850, 2, '850', '0'],
  [-1_234_567_890, 4, '-1.23B', '0.00,,,"B"'],
  [0.123, 5, '12.3%', '0.0%'],
])('%d in the unit %d reads %s in English, in workbooks by %s', (value, multiplying, shown, code) => {
  setConfig({ language: 'en' });
  const format = { multiplying, decimal: 1 };
  expect([formatValue(value, format), buildNumericNumFmt(value, format)]).toEqual([shown, code]);
});

test('of the two formats of the name "date" the first is found by its key, the pattern by its type', () => {
  expect(baseFormats.find(({ key }) => key === 'date')?.label).toBe('26/09/2008');
  const pattern = baseFormats.find(({ type }) => type === 'Date');
  expect(pattern?.render('2024-01-31', 'yy')).toBe('24');
});
