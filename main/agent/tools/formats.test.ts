/*
 * Checks the texts that the model gets to see and the reading of what agents and scripts supply:
 * descriptions of tables and forms, lists of ids, tables found in printed output, and the check of
 * Python code. The cases work on literal values alone, without files or a server, and compare
 * whole results where the exact wording matters.
 */
import { expect, test } from 'vitest';
import {
  formatFormBlock,
  formatTableBlock,
  normalizeFormParams,
  normalizeTableParams,
  recordsToTextTable,
} from './dataBlocks';
import { validateSandboxSafety } from './pythonGuards';
import { extractTabularPayload, isTabular, tabularJsonForModel, tabularRecordCount, trimTabular } from './tabular';

// The first record gives the columns month and amount, so `extra` isn't shown. The second and
// third rows consist of two empty cells, of which only the separating spaces remain, and the
// fourth is beyond the preview.
test('a table block shows what the model needs to write a script', () => {
  const table = {
    table_id: '7',
    name: '销售',
    total_rows: 3000,
    columns: { amount: { name: '金额', aliases: ['销售额'], data_type: 'number' }, month: { note: '月份' } },
    records: [{ month: '1月', amount: 'x'.repeat(45) }, { month: null, extra: 1 }, {}, { month: '4月' }],
  };
  expect(formatTableBlock(table, '/w/table_7.json')).toBe(
    [
      '--- 数据表: 7 ---',
      '文件路径: /w/table_7.json',
      '数据表描述: 销售',
      '数据形状: 3000行 x 2列',
      '前3行预览:',
      'month  amount',
      `1月  ${'x'.repeat(30)}`,
      '  ',
      '  ',
      '',
      '列信息: {"amount":{"数据类型":"number","别名":["金额","销售额"]},"month":{"描述":"月份","别名":[]}}',
    ].join('\n'),
  );
});

test('a form block lists at most thirty fields', () => {
  const fields = Array.from({ length: 35 }, (_, index) => ({
    key: `f${index}`,
    title: index ? `字段${index}` : undefined,
  }));
  const form = {
    form_id: '9',
    note: '报销',
    total_rows: 20,
    returned_rows: 5,
    records: [],
    schema_summary: { fields },
  };
  const lines = formatFormBlock(form, '/w/f.json').split('\n');
  expect(lines.slice(2, 7)).toEqual(['表单描述: 报销', '数据形状: 5行(共20行) x 0列', '前3行预览:', '(无数据)', '']);
  expect(lines[7]).toMatch(/^字段: f0\(\), f1\(字段1\), .*f29\(字段29\)$/);
});

// Covers the ways in which an id may arrive. 9007199254740993 is one more than 2 to the power of
// 53 plus none that a number can hold exactly, so it must come through as text, alone or in a
// list.
test.each([
  [{ table_ids: '["1", 2, " "]' }, ['1', '2']],
  [{ table_id: 12 }, ['12']],
  [{ ids: '9007199254740993' }, ['9007199254740993']],
  [{ ids: '1e5' }, ['1e5']],
  [{ ids: '[9007199254740993]' }, ['9007199254740993']],
  [{ ids: 'sales' }, ['sales']],
  [{}, []],
])('ids of %j', (input, ids) => {
  expect(normalizeTableParams(input).table_ids).toEqual(ids);
  if (!ids.length) expect(normalizeFormParams(input)).toEqual({ form_ids: undefined, limit: undefined });
});

// The count is that of the rows found, or undefined when the output has no table. Text before a
// table is passed over, a marked table counts even with another list behind it, and columns of
// unequal length count as long as the longest, here 5.
test.each([
  ['log\n[{"a":1}]\n', 1],
  ['[{"a":1}]\n[1,2]', undefined],
  ['__TABULAR_DATA__ [{"a":NaN},{"a":2}]\n[1]', 2],
  ['{"values":[]}', 0],
  ['{"a":[1,2,3],"b":[1,2,3,4,5]}', 5],
  ['{"a":1}', undefined],
  ['', undefined],
])('the table in %j', (output, count) => {
  const found = extractTabularPayload(output);
  expect(found && tabularRecordCount(found.data)).toBe(count);
});

// Only the bare 18-digit number needs special care. The same digits inside a text and the 16
// decimals of the rate must come back exactly as printed.
test('long order numbers keep their digits from a table to the model', () => {
  const printed = '[{"order":123456789012345678,"text":"a 123456789012345678","rate":0.1234567890123456}]';
  const table = extractTabularPayload(printed)?.data;
  expect(tabularJsonForModel(table)).toBe(printed);
  expect(recordsToTextTable(table as Record<string, unknown>[])).toContain('\n123456789012345678  a 1234');
});

test('a long text with many line breaks is no obstacle', () => {
  const row = { order: 1, text: '\n'.repeat(5_000_000) };
  // The first "1" in the JSON is the value of `order`. The long number is put in as text because a
  // number literal would already have lost digits.
  const printed = JSON.stringify([row]).replace('1', '123456789012345678');
  expect(extractTabularPayload(printed)?.data).toEqual([{ ...row, order: 123456789012345678n }]);
});

test('numbers that JSON lacks become empty, texts stay', () => {
  expect(extractTabularPayload('[{"a":NaN,"b":"is NaN, \\"NaN\\""}]')?.data).toEqual([{ a: null, b: 'is NaN, "NaN"' }]);
});

// One row above the limit of 10,000 shows the cut, both for a plain list and for one under
// `values`. The object with a column `a` keeps all 10,001.
test('long tables are cut for storage, column-wise ones are not', () => {
  const rows = Array.from({ length: 10_001 }, () => ({}));
  expect(tabularRecordCount(trimTabular(rows))).toBe(10_000);
  expect(tabularRecordCount(trimTabular({ values: rows, name: 'x' }))).toBe(10_000);
  expect(tabularRecordCount(trimTabular({ a: rows }))).toBe(10_001);
  expect(isTabular([])).toBe(false);
});

// The names stand behind a dot or in a comment here, and undefined means that there is no
// objection.
test('a method may be named like a refused call', () => {
  expect(validateSandboxSafety('frame.eval("a+b")\npattern.compile("x")\n# import os')).toBeUndefined();
});
