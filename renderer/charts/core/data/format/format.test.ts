/*
 * Pins down how field formats turn raw values into shown text. Most cases go through `format`,
 * which runs the steps chosen by the field type: 1 date, 2 number, 3 or none text. Others call the
 * single steps, `numSwitch` or `sheetCells` directly. The language set on `chartshow` is shared
 * state, so tests that change it set it back to Chinese.
 */
import { expect, test, vi } from 'vitest';
import type { BoundField, FieldFormat, FieldType } from '../../../contracts';
import { chartshow } from '../../base/chartshow';
import { createFormatter, format, formatResObj } from './format';
import { type NumberSwitch, numSwitch } from './numSwitch';
import { sheetCells } from './sheetCell';
import { myFormatDecimal, myFormatMultiplying, myFormatQuantile } from './steps';

/** What the designer writes for every new field. */
const untouched: FieldFormat = {
  quantile: 0,
  multiplying: 0,
  decimal: '',
  date: 'yyyy-MM-dd',
  removePrefix: '',
  removeSuffix: '',
  addPrefix: '',
  addSuffix: '',
  replaceNull: { type: 0, value: '' },
  newName: '',
};

// Each row is name, field type, format, input and expected result. In 'all number steps' 123456789
// is divided by 10,000, rounded to 12,345.68 and given 万 before the affixes go around it. In 'the
// older key first' a `quantile` of 0 counts as given, so `thousandSeparator` is not consulted.
test.each<[string, FieldType | undefined, FieldFormat, unknown, unknown]>([
  ['untouched number', 2, untouched, 1234.5, 1234.5],
  [
    'all number steps',
    2,
    { multiplying: 2, decimal: 2, quantile: 1, addPrefix: '约', addSuffix: '元' },
    123456789,
    '约12,345.68万元',
  ],
  [
    'names of the newer form',
    2,
    { scale: 'tenThousand', thousandSeparator: true, prefix: '￥', decimalValue: 1 },
    '123450000',
    '￥12,345.0万',
  ],
  ['the older key first', 2, { quantile: 0, thousandSeparator: true, decimal: 1 }, 1234, '1234.0'],
  ['a share', 2, { percentage: true, decimal: 1 }, 0.12345, '12.3%'],
  ['a share with a unit', 2, { percentage: true, scale: 'thousand' }, 1500, '1.5千'],
  ['text in a number field', 2, { quantile: 1, decimal: 2 }, 'abc', 'abc'],
  ['list', 2, { quantile: 1 }, [1000, 0, null], ['1,000', 0, null]],
  ['empty replaced', 2, { replaceNull: { type: 1, value: '-' }, decimal: 2 }, null, '-'],
  ['zero counts as empty', 2, { replaceNull: { type: 1, value: '-' } }, '0', '-'],
  ['a text does not', 3, { replaceNull: { type: 1, value: '-' } }, 'a', 'a'],
  ['empty gets no prefix', 2, { addPrefix: '￥' }, null, null],
  ['prefix removed', 3, { removePrefix: '(a', removeSuffix: 'z' }, '(abcz', 'bc'],
  ['nothing would remain', 3, { removePrefix: 'abc' }, 'abc', 'abc'],
  ['day of a date text', 1, untouched, '2024-03-05', '2024-03-05'],
  ['date pattern', 1, { dateFormat: 'yyyy年M月', addSuffix: '起' }, new Date(2024, 2, 5).getTime(), '2024年3月起'],
  ['no date', 1, untouched, 'soon', 'soon'],
  ['missing date', 1, untouched, null, ''],
  ['no type counts as text', undefined, { quantile: 1, addSuffix: '!' }, 1234, '1234!'],
])('%s', (_, type, fieldFormat, value, shown) => {
  expect(format({ type, format: fieldFormat }, value)).toEqual(shown);
});

test('a format that changes nothing is no format', () => {
  expect(createFormatter({ type: 2, format: untouched })).toBeUndefined();
  expect(createFormatter({ type: 3, format: untouched })).toBeUndefined();
  // A date pattern is a setting that takes effect, so this field keeps a formatter where number
  // and text fields have none.
  expect(createFormatter({ type: 1, format: untouched })).toBeDefined();
});

test('a value in parts keeps its unit', () => {
  const field = { type: 2 as const, format: { scale: 'million', prefix: '$', addSuffix: ' net' } };
  expect(formatResObj(field, 2500000)).toEqual({ prefix: '$', suffix: ' net', unit: '', value: '2.5百万' });
  // As text the field skips the number steps, so the value comes back as the number it was.
  expect(formatResObj({ ...field, type: 3 }, 2500000).value).toBe(2500000);
});

test('the single steps take a value or a list', () => {
  expect(myFormatQuantile([1234567, '1234.5万', 0], 1)).toEqual(['1,234,567', '1,234.5万', 0]);
  expect([myFormatQuantile(12345678, 2), myFormatQuantile(1234, true), myFormatQuantile(1234, false)]).toEqual([
    '1234,5678',
    '1,234',
    1234,
  ]);
  // The name maps to code 2, so both calls must agree, whether the number comes as text or not.
  expect(myFormatMultiplying('12345', 'tenThousand')).toBe(myFormatMultiplying(12345, 2));
  expect([myFormatMultiplying(12345, 0), myFormatDecimal('3.14159', '2'), myFormatDecimal(2, '')]).toEqual([
    12345,
    '3.14',
    2,
  ]);
});

test.each<[unknown, NumberSwitch, unknown]>([
  [1234567.891, { rateValue: 1, decimal: 2, score: 1 }, '1,234.57千'],
  [0.123456, { rateValue: 5 }, '12.3456%'],
  [1.005, { rateValue: 2 }, '0.0001005万'],
  [1.005, { decimal: 2 }, '1.01'],
  [1234567, { score: 2 }, '123,4567'],
  [1234567, { rateValue: 0 }, 1234567],
  [1234567, { scale: 'million', thousandSeparator: false }, '1.234567百万'],
  [0.5, { percentage: true, decimal: 0 }, '50%'],
  [0, { score: 1 }, 0],
])('%s switched by %o is %s', (value, rule, text) => {
  // `toBe` also checks the type: a rule that changes nothing must give back the number itself, not
  // its text.
  expect(numSwitch(value, rule)).toBe(text);
});

test('in English numbers have the units that its readers know', () => {
  chartshow.setLang('en');
  try {
    const tenThousands = (decimal: number) => ({ type: 2, format: { multiplying: 2, decimal } }) as const;
    // 150万 is neither 1M nor 2M.
    expect(format(tenThousands(5), 1_499_000)).toBe('1.50M');
    expect(format(tenThousands(2), 5_527_454)).toBe('5.53M');
    expect(format(tenThousands(2), 55_274_540)).toBe('55.27M');
    // The asked decimals do not hold once a unit is written: 999,999 becomes 1.00M with one
    // decimal asked. The tiny remainder of 0.3 - 0.2 - 0.1 must show as a plain 0.
    const numbers = [1_580_700, 40_000, 850, '0.05万', 0, 0.3 - 0.2 - 0.1, -320_000_000_000, 999_999];
    const texts = ['1.58M', '40.0K', '850', '500', '0', '0', '-320.0B', '1.00M'];
    expect(numbers.map((number) => format(tenThousands(1), number))).toEqual(texts);
    // Those of one axis have one unit.
    const ticks = [0, 500_000, 1_000_000, 1_500_000];
    // The second argument is the largest value of the axis, so 500,000 shows as 0.5M and not in
    // thousands.
    expect(ticks.map(createFormatter(tenThousands(5), 1_500_000)!)).toEqual(['0', '0.5M', '1M', '1.5M']);
    const close = [1_500_000, 1_502_000, 1_504_000];
    // With the one decimal asked, all three ticks would read 1.5M, so more digits are kept.
    expect(close.map(createFormatter(tenThousands(1), 1_504_000)!)).toEqual(['1.5M', '1.502M', '1.504M']);
    expect(format({ type: 2, format: { scale: 'hundredMillion' } }, 312_000_000)).toBe('312M');
    expect(format({ type: 2, format: { scale: 'thousand' } }, 1_500_000)).toBe('1500K');
    expect(numSwitch(1_499_000, { rateValue: '2', decimal: 0 })).toBe('1.50M');
    expect(myFormatMultiplying('1500K', 3)).toBe('1.5M');
  } finally {
    // Runs even when an expectation fails, or later tests would get English units.
    chartshow.setLang('zh');
  }
});

test.each(['zh', 'en'] as const)(
  'who names the unit himself gets the number in that one, in %s and in workbooks',
  (language) => {
    chartshow.setLang(language);
    const field = { type: 2, format: { multiplying: 2, decimal: 2, removeSuffix: '万', addSuffix: '万元' } } as const;
    expect(format(field, 5_527_454)).toBe('552.75万元');
    // The cell keeps the full number and only the code scales it: the comma drops three digits and
    // the literal point sets off one more, so 5,527,454 shows as 552.7万元.
    expect(sheetCells(field as unknown as BoundField)(5_527_454).numFmt).toBe('0!.0,"万元"');
    chartshow.setLang('zh');
  },
);

test('an hour that the clocks of New York skip is in the workbook as it was written', () => {
  // On that day New York clocks jump from 2:00 to 3:00, so a local date could not hold 02:02. The
  // cell carries the written time as UTC.
  vi.stubEnv('TZ', 'America/New_York');
  const cellOf = sheetCells({ type: 1 } as BoundField);
  expect(cellOf('2026-03-08 02:02:00').value).toEqual(new Date('2026-03-08T02:02:00Z'));
  vi.unstubAllEnvs();
});
