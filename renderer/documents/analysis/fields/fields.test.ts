import { expect, onTestFinished, test } from 'vitest';
import { chartshow } from '../../../charts/core/base/chartshow';
import type { AdHocAnalysisRequest } from '../../../contracts/workspace';
import { aggregateCountedValues, aggregateDocumentFieldValues } from './aggregate';
import { FieldValues } from './FieldValues';
import { formatDocumentFieldValue, getDocumentFieldFormat } from './format';
import { getFieldDataType, readToken } from './token';

// Null and empty text are left out of a count, but 0 is counted; 1 and '1' are one distinct value.
// An even number of values has the mean of the middle two as its median: (2 + 3) / 2 = 2.5.
// Variance divides by the number of values: for 2 and 4 it is (1 + 1) / 2 = 1. Text that reads as
// a number takes part, so '1,200' + 3 = 1203, while 'x' is skipped; with no number at all the
// result is undefined.
test.each([
  ['count', ['a', 0, null, '', 'b'], 3],
  ['dcount', [1, '1', 2], 2],
  ['median', [4, 1, 3, 2], 2.5],
  ['variance', [2, 4], 1],
  ['stddev', [2, 4], 1],
  ['sum', ['1,200', 'x', 3], 1203],
  ['max', [3, '12', 'x'], 12],
  ['min', [3, '-12'], -12],
  ['avg', ['x'], undefined],
])('%s of %j is %s', (aggregate, values, result) => {
  expect(aggregateDocumentFieldValues(values, aggregate)).toBe(result);
  // Twice as many rows of each change counts and sums alone.
  const doubled = aggregateCountedValues(
    values.map((value) => [value, 2]),
    aggregate,
  );
  // With each value counted twice, the count goes from 3 to 6 and the sum from 1203 to 2406.
  // Distinct counts, medians, extremes and spreads must not move, which would fail if the counts
  // were ignored or applied in the wrong place.
  expect(doubled).toBe(['count', 'sum'].includes(aggregate) ? result! * 2 : result);
});

// 123456789 in unit 2 is 12345.6789, rounded to 12345.68 and then grouped by four as 1,2345.68. A
// decimal setting of 2.5 is no whole number, so the value keeps its own decimals. The number 0 is
// replaced like an empty value, but the text '0' is not. A date is no amount and passes unchanged.
test.each([
  [1234567.891, {}, '1234567.891'],
  [1234567.891, { quantile: 1, decimal: 2 }, '1,234,567.89'],
  [123456789, { multiplying: 2, decimal: 2, quantile: 2 }, '1,2345.68万'],
  [0.1234, { multiplying: 5 }, '12.34%'],
  [0.1234, { multiplying: 5, removeSuffix: '%', addSuffix: ' 个百分点' }, '12.34 个百分点'],
  [-1234567, { quantile: 1 }, '-1,234,567'],
  [-1234567, { quantile: 2 }, '-123,4567'],
  [12345, { scale: 'tenThousand' }, '1.2345万'],
  [12345, { scale: 'other', decimalPlaces: 1, thousandSeparator: true }, '12,345.0'],
  [1.5, { decimal: 2.5 }, '1.5'],
  [null, { addPrefix: '¥' }, '-'],
  [Number.NaN, {}, '-'],
  ['', { replaceNull: { type: 1, value: 'N/A' }, addPrefix: '<', suffix: '>' }, '<N/A>'],
  [0, { replaceNull: { type: 1, value: 'N/A' } }, 'N/A'],
  ['0', { replaceNull: { type: 1, value: 'N/A' } }, '0'],
  ['2026-01-31', { decimal: 2 }, '2026-01-31'],
  [-3.25, { multiplying: 2, decimal: 2 }, '0.00万'],
])('%j with %j is %s', (value, format, text) => {
  expect(formatDocumentFieldValue(value, format)).toBe(text);
});

// Units 2 to 4 all come out in millions here, since 5,527,454 / 1,000,000 rounds to 5.53; percent
// multiplies by 100 in either language.
test('readers of English get units that they know', () => {
  // The language is shared state of `chartshow`, so it is put back even when an expectation fails;
  // otherwise later tests would run in English.
  onTestFinished(() => chartshow.setLang('zh'));
  chartshow.setLang('en');
  const texts = [1, 2, 3, 4, 5].map((multiplying) => formatDocumentFieldValue(5_527_454, { multiplying, decimal: 2 }));
  expect(texts).toEqual(['5527.45K', '5.53M', '5.53M', '5.53M', '552745400.00%']);
});

// The older attributes are read just when `data-doc-field-format` is absent. Once it is there,
// even as broken JSON, it alone decides, so decimals and grouping fall back to their defaults
// instead of 1 and 1.
test('older tokens keep their format in attributes of its own; one that is broken counts as none', () => {
  const older = { 'data-doc-field-decimals': '1', 'data-doc-field-grouping': 'true', 'data-doc-field-prefix': '¥' };
  expect(getDocumentFieldFormat(older)).toMatchObject({ decimal: 1, quantile: 1, addPrefix: '¥' });
  expect(getDocumentFieldFormat({ ...older, 'data-doc-field-format': '{' })).toMatchObject({
    decimal: '',
    quantile: 0,
  });
});

// A code is taken as it is, and words are matched by parts: 'bigint' contains 'int' and becomes 2,
// 'varchar' matches nothing and becomes 3. Empty text converts to the number 0, so it counts as a
// code and not as a word.
test.each([
  [{ data_type: 2 }, 2],
  [{ type: 'datetime' }, 1],
  [{ dataType: 'bigint' }, 2],
  [{ type: 'varchar' }, 3],
  [{ type: '' }, 0],
])('the type of %j is %i', (field, type) => {
  expect(getFieldDataType(field)).toBe(type);
});

// The answer carries a row of null and 0 along with the mask, and the mask has to win for both
// aggregates. Earlier reports may precede the final ones, so just the last two are compared.
test('a column that the reader may not see has no count of 0', async () => {
  const dataSets = [
    { id: 7, name: 'x', params: [], fields: [{ o_name: '客户', name: '客户', data_type: 3 }] },
  ] as never;
  const masked_columns = { 客户: { mask_type: 'col_permission' } };
  const values = new FieldValues(
    async () => ({ columns: ['客户', '客户'], data: [[null, 0]], masked_columns }),
    () => dataSets,
  );
  const seen: string[] = [];
  for (const aggregate of ['count', 'max']) {
    const token = readToken({ 'data-doc-field': '客户', 'data-doc-field-aggregate': aggregate });
    values.watch(token, ({ status }) => seen.push(status));
  }
  await expect.poll(() => seen.slice(-2)).toEqual(['hidden', 'hidden']);
});

// The values are 0, 0, 0, 4 and 8. The grouped answer says 0 times for the value 0, and the zeros
// come from a second, filtered request that returns three rows. Together that is 3 + 1 + 1 = 5
// values with a median of 0, a mean of 2.4 and a variance of 80 / 5 - 2.4² = 10.24.
test('amounts of 0 count, though the counts of the server leave them out', async () => {
  const rows = [0, 0, 0, 4, 8].map((amount) => [amount]);
  const dataSets = [
    { id: 7, name: 'x', params: [], fields: [{ o_name: '金额', name: '金额', data_type: 2 }] },
  ] as never;
  const values = new FieldValues(
    async ({ params }) => {
      const isFiltered = (params as AdHocAnalysisRequest).f_fields.length > 0;
      const counted = [0, 4, 8].map((amount) => [amount, amount && 1]);
      return { columns: ['金额'], data: isFiltered ? rows.slice(0, 3) : counted };
    },
    () => dataSets,
  );
  const seen: Record<string, unknown> = {};
  for (const aggregate of ['count', 'median', 'variance']) {
    const token = readToken({ 'data-doc-field': '金额', 'data-doc-field-aggregate': aggregate });
    values.watch(token, (value) => {
      seen[aggregate] = value.status === 'shown' && value.value;
    });
  }
  await expect.poll(() => seen).toEqual({ count: 5, median: 0, variance: 10.24 });
});

// Five watches of known fields need two requests: one for totals without dimensions, one for
// values with their counts. The rows [1, 3] and [5, 1] stand for 1, 1, 1, 5, which gives the count
// 4 and the median 1.
test('fields are asked for once and together, and lost answers again', async () => {
  const asked: AdHocAnalysisRequest[] = [];
  let isOnline = false;
  const column = (name: string) => ({ o_name: name, name, data_type: 2 });
  const dataSets = [{ id: 7, name: 'x', params: [], fields: ['金额', '数量'].map(column) }] as never;
  const values = new FieldValues(
    async ({ params }) => {
      const { d_fields, m_fields } = params as AdHocAnalysisRequest;
      asked.push(params as AdHocAnalysisRequest);
      if (!isOnline) throw new Error('offline');
      const rows = [
        [1, 3],
        [5, 1],
      ];
      return { columns: m_fields.map(({ column_id }) => column_id), data: d_fields.length ? rows : [[10, 20, 30]] };
    },
    () => dataSets,
  );
  const seen: Record<string, unknown> = {};
  const watch = (field: string, aggregate: string) => {
    const token = readToken({ 'data-doc-field': field, 'data-doc-field-aggregate': aggregate });
    values.watch(token, (value) => {
      seen[`${field} ${aggregate}`] = value.status === 'shown' ? value.value : value.status;
    });
  };
  for (const [field, aggregate] of [
    ['金额', 'sum'],
    ['金额', 'sum'],
    ['数量', 'avg'],
    ['金额', 'median'],
    ['金额', 'count'],
  ]) {
    watch(field!, aggregate!);
  }
  // No data set has this field, so it fails at once, before any request, and a retry does not
  // change that.
  watch('gone', 'sum');
  expect(seen).toEqual({
    '金额 sum': 'loading',
    '数量 avg': 'loading',
    '金额 median': 'loading',
    '金额 count': 'loading',
    'gone sum': 'error',
  });
  await expect.poll(() => seen['金额 count']).toBe('error');
  expect(asked).toHaveLength(2);
  isOnline = true;
  // Both failed requests are sent again, which makes four in all, and the same watchers get the
  // new values without watching anew.
  values.retry();
  await expect
    .poll(() => seen)
    .toEqual({ '金额 sum': 10, '数量 avg': 20, '金额 median': 1, '金额 count': 4, 'gone sum': 'error' });
  expect(asked).toHaveLength(4);
});
