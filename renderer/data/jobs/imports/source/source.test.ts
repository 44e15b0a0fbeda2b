/*
 * Checks the pure helpers behind the source step: what a template check stores, how filters and
 * parameters are converted, what a workbook request holds, and when columns need another reading.
 * No component is rendered and no request is sent; each helper gets plain values.
 */
import { expect, test } from 'vitest';
import { compactBaisonE3Filters, getBaisonE3SchemaFields } from './baisonE3';
import { uploadedId } from './CustomConfigPanel';
import { readParams, writeParams } from './pmqTypes';
import { subjectOf } from './useSource';
import { verifiedParams } from './WxConfigPanel';
import { workbookMistake, workbookRequest } from './workbook';

/**
 * Parsed from text because JSON.parse makes "__proto__" an own key, as a server reply would. In an
 * object literal it would set the prototype, and there would be no such entry to filter.
 */
const reply = JSON.parse('{"template_id": "P1", "template_name": "全名", "instance_id": "F1", "__proto__": {"x": 1}}');

test.each([
  ['WeCom', 1, { template_id: 'P1' }],
  ['DingTalk', 2, { template_id: 'P1', template_name: '全名', instance_id: 'F1' }],
  ['Feishu', 33, { template_id: 'P1', instance_id: 'F1' }],
  ['Yida', 36, { template_id: 'P1', instance_id: 'F1' }],
])('the check of a template of %s', (_name, type, expected) => {
  const params = verifiedParams(type, reply);
  expect(params).toEqual(expected);
  // "in" also looks along the prototype chain, so this fails if copying the entries ever changes
  // the prototype of the result.
  expect('x' in params).toBe(false);
});

test('filters are sent without what is empty, and a schema is walked down to its fields', () => {
  // Entries are compacted before they are tested: b becomes {} once its null is gone, and then
  // goes itself. Zero is a value, and the list keeps its empty text.
  expect(compactBaisonE3Filters({ a: '', b: { c: null }, d: [''], e: 0 })).toEqual({ d: [''], e: 0 });
  const order = { type: 'object', properties: { no: { type: 'string' }, date: {} }, required: ['date'] };
  // Each level has its own required list. The 'no' at the top doesn't reach order.no, while
  // order's own list marks date. A property without a schema still counts as a field.
  const fields = getBaisonE3SchemaFields({ properties: { order, shop: undefined }, required: ['order', 'no'] });
  expect(fields.map(({ path, required }) => [path.join('.'), required])).toEqual([
    ['order.no', false],
    ['order.date', true],
    ['shop', false],
  ]);
});

test('account books are a list on the screen and a text in the record', () => {
  const stored = [
    { name: 'books', value: '001,002' },
    { name: '起始会计年度', value: '2026' },
  ];
  const rows = readParams(stored);
  expect(rows.map(({ type, value }) => [type, value])).toEqual([
    [2, ['001', '002']],
    [1, '2026'],
  ]);
  expect(writeParams(rows)).toEqual(stored);
});

test('a workbook is asked for as it will be read', () => {
  // Transposing needs the columns to keep, so these settings are a mistake until cToR is added
  // below.
  const excels = { file_path: 'f', sheet_name: '表', transposition: true, field_filter: true, filter_config_data: [1] };
  expect(workbookMistake({})).toBe('qingshangchuanwenjian');
  expect(workbookMistake({ excels })).toBe('qingxuanzebaoliulie');
  const extended = { o_name: '批次', name: '批次', data_type: 3, produce_type: 4, setting: { data_style: 1 } } as const;
  // The setting travels as JSON text, and the header, first column and row count are filled in by
  // default.
  expect(workbookRequest({ excels: { ...excels, cToR: ['门店'] }, columns: [extended] })).toMatchObject({
    file: 'f',
    header: 1,
    start_col: 'A',
    preview_rows: 10,
    reshape: false,
    columns: [{ o_name: '批次', setting: '{"data_style":1}' }],
    app_params: { filters: [1] },
    melt_config: { enable: true, id_vars: ['门店'] },
  });
});

test.each([
  [{ id: 5 }, 5],
  [{ code: 200, data: { file: 'a', id: 1 } }, 'a'],
  [{ result: { data: { id: 7 } } }, 7],
  [{ detail: 'x' }, undefined],
  [null, undefined],
])('the id of the file in %j', (answer, id) => expect(uploadedId(answer)).toBe(id));

test('the columns have to be read again for another source, but not for other rows of it', () => {
  const form = { app: 2, app_params: { type: '凭证' }, excels: { file_path: 'f', cToR: ['门店'] } };
  const { app_params, excels } = form;
  // Overrides one part of the form and compares the subjects. A header_line of 1 equals the
  // default for a missing one, so it makes no other source.
  const isOther = (change: object) => subjectOf({ ...form, ...change }) !== subjectOf(form);
  expect(isOther({ app_params: { ...app_params, filters: [1], rangeType: 'year' } })).toBe(false);
  expect(isOther({ excels: { ...excels, header_line: 1, reshape: false, field_filter: true } })).toBe(false);
  expect(isOther({ app_params: { type: '销售订单' } })).toBe(true);
  expect(isOther({ excels: { ...excels, transposition: true } })).toBe(true);
  expect(isOther({ custom_config: { code_file: 'x' } })).toBe(true);
});
