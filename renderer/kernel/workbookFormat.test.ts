/*
 * Holds the codes that spreadsheet cells get for numbers and dates against exact texts, with
 * undefined where a cell needs no code.
 */
import { expect, test } from 'vitest';
import { dateFormatCode, numberFormatCode } from './workbookFormat';

const units = ['千', '万', '百万', '亿'];

// With 1,580,711 in "万" the comma drops three digits, which leaves 1581, and the literal point
// before the last one makes it 158.1.
test.each([
  [1234.5, {}, {}, undefined],
  [1234.5, { group: 3 as const }, {}, '#,##0.##########'],
  [1234, { group: 3 as const }, {}, '#,##0'],
  [1234.5, { decimal: 5 }, {}, '0'],
  [1234.5, { decimal: -1 }, {}, '0'],
  [1234.5, { decimal: 2, group: 3 as const }, { prefix: '¥', suffix: ' "元"' }, '"¥"#,##0.00" ""元"""'],
  [0.125, { scale: 5, decimal: 1 }, {}, '0.0%'],
  [0.07, { scale: 5 }, {}, '0%'],
  [1_580_711, { scale: 2, units }, {}, '0!.0,"万"'],
  [3_000_000, { scale: 3, units }, {}, '0,,"百万"'],
])('%d in the style %j with %j shows by "%s"', (value, style, affixes, code) => {
  expect(numberFormatCode(value, style, affixes)).toBe(code);
});

test.each([
  ['yyyy-MM-dd HH:mm:ss', 'yyyy-mm-dd hh:mm:ss'],
  ['yyyy年M月', 'yyyy"年"m"月"'],
  ['yyyy-qq', undefined],
])('the dates of "%s" show by "%s"', (pattern, code) => expect(dateFormatCode(pattern)).toBe(code));
