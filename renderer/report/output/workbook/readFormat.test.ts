/*
 * Pins what readFormat makes of the format codes in spreadsheet files: number codes, day codes,
 * durations, and codes it gives no format for. The first table passes a code alone, the second a
 * value as well.
 */
import { expect, test } from 'vitest';
import { readFormat } from './readFormat';

// Commas behind the digits scale the number, and the kind of point decides how: in "0.0," one
// comma gives multiplying 1, in "0!.0," it gives 2.
test.each([
  ['General', undefined],
  ['@', undefined],
  ['# ?/?', undefined],
  ['0', { decimal: 5 }],
  ['#,##0.00', { quantile: 1, decimal: 2 }],
  ['0.00000', { decimal: 15 }],
  ['0.0%', { multiplying: 5, decimal: 1 }],
  ['"¥"#,##0.00;[Red]"¥"-#,##0.00', { quantile: 1, decimal: 2, addPreText: '¥' }],
  ['#,##0.00_);(#,##0.00)', { quantile: 1, decimal: 2, minus: 1 }],
  [
    '_ [$¥-804]* #,##0.00_ ;_ [$¥-804]* -#,##0.00_ ;_ [$¥-804]* "-"??_ ;_ @_ ',
    { quantile: 1, decimal: 2, addPreText: '¥', replaceNullText: { type: 1, value: '¥-' } },
  ],
  ['#,##0 "件"', { quantile: 1, decimal: 5, addNextText: ' 件' }],
  ['_-[$€-2] * #,##0.00_-', { quantile: 1, decimal: 2, addPreText: '€ ' }],
  ['+0.0%;-0.0%;0.0%', { multiplying: 5, decimal: 1 }],
  ['#,##0;-#,##0;', { quantile: 1, decimal: 5, replaceNullText: { type: 1, value: '' } }],
  ['0!.0,"万"', { multiplying: 2, decimal: 1 }],
  ['#,##0.0,"千"', { quantile: 1, multiplying: 1, decimal: 1 }],
  ['0.0,"千"" 件"', { multiplying: 1, decimal: 1, addNextText: ' 件' }],
  ['0.0,,,"B"', { multiplying: 4, decimal: 1 }],
  ['mm-dd-yy', { date: 'yyyy/M/d' }],
  ['yyyy"年"m"月"d"日"', { date: 'yyyy年M月d日' }],
  ['"Due "d/m/yyyy', { date: 'd/M/yyyy', addPreText: 'Due ' }],
  ['[$-804]yyyy\\-mm\\-dd\\ hh:mm:ss', { date: 'yyyy-MM-dd HH:mm:ss' }],
  ['h:mm AM/PM', { date: 'H:mm' }],
  ['mm:ss.0', { date: 'mm:ss' }],
  ['[$-804]aaaa', { date: 'eee' }],
  ['d-mmm-yy', { date: 'yyyy-MM-dd' }],
  ['mmm-yy', { date: 'yyyy-MM' }],
  ['[$-409]dddd, mmmm d', { date: 'MM-dd' }],
  ['[h]:mm', 'duration'],
])('"%s" is %j', (code, format) => expect(readFormat(code)).toEqual(format));

// Five zeros less the two digits of 42 leave "000" to put in front. A longer number or a negative
// one has nothing to fill up and is read as a plain number code.
test.each([
  [42, { addPreText: '000' }],
  [123_456, { decimal: 5 }],
  [-5, { decimal: 5 }],
])('"00000" of %d is %j', (value, format) => expect(readFormat('00000', value)).toEqual(format));
