import { expect, test } from 'vitest';
import type { SheetParam } from '../contracts/data';
import {
  deriveBindableFields,
  getAllowedOperators,
  validateFormParamDefinitions,
  validateRequiredRuntimeValues,
} from './formParameters';

const schema = {
  properties: {
    title: { type: 'string', title: '标题' },
    line: { type: 'void' },
    contact: { type: 'object', title: '联系人', properties: { phone: { type: 'string', title: '电话' } } },
    rows: { type: 'array', items: { properties: { amount: { type: 'number' } } } },
    tags: { type: 'array', widget: 'checkboxes', title: '标签' },
    amount: { type: 'number', title: '金额' },
    day: { type: 'string', widget: 'datePicker', title: '日期' },
  },
  'x-form-extensions': { approval: { mode: 'simple' } },
} as const;
const fields = deriveBindableFields(JSON.stringify(schema));
const param = (change: Partial<SheetParam>): SheetParam => ({
  ...{ key: '1', name: 'a', value_type: 1, default: '', note: '', column_id: 'title', operator: 'eq' },
  ...change,
});

test('parameters bind fields in groups, never lists of rows, and the state of an approved form', () => {
  const own = fields.filter(({ kind }) => kind === 'field');
  expect(own.map(({ column_id, label, data_type }) => [column_id, label, data_type])).toEqual([
    ['title', '标题', 'text'],
    ['contact.phone', '联系人.电话', 'text'],
    ['tags', '标签', 'text'],
    ['amount', '金额', 'number'],
    ['day', '日期', 'date'],
  ]);
  expect(fields.at(-1)).toMatchObject({ column_id: 'approval_status_label', label: '单据状态' });
  expect(getAllowedOperators(fields.at(-1))).toContain('in');
});

test.each([
  [[param({ name: '销售额' }), param({ name: 'amount_2' }), param({ name: 'a.b' })], ''],
  [[param({}), param({ name: 'a b' })], '第 2 个参数名称不合法'],
  [[param({}), param({ name: ' a ' })], '参数名称重复：a'],
  [[param({ column_id: 'rows' })], '参数 a 绑定的字段不存在或暂不支持'],
  [[param({ column_id: 'day', value_type: 2, operator: 'in' })], '参数 a 的过滤方式与字段类型不匹配'],
])('definitions %#: "%s"', (definitions, problem) => {
  expect(validateFormParamDefinitions(definitions, fields)).toBe(problem);
});

test('a required value may come from the trial, from the default, or be none of the operator', () => {
  const required = (change: Partial<SheetParam>) => [param({ required: true, ...change })];
  expect(validateRequiredRuntimeValues(required({}), { a: '' })).toBe('请填写必填参数：a');
  expect(validateRequiredRuntimeValues(required({ default: '1' }), {})).toBe('');
  expect(validateRequiredRuntimeValues(required({ operator: 'empty' }), {})).toBe('');
  expect(validateRequiredRuntimeValues(required({ name: ' a ' }), { a: '1' })).toBe('');
});
