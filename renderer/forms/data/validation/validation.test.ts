/*
 * Follows the errors of a record from start to end: rules applied to values, a model's reply read
 * into errors, errors led to places in the form, and messages put into words. The rules and the
 * places share one small order schema and a text function that writes out its arguments, so an
 * expected string shows label, rule and value.
 */
import { expect, test } from 'vitest';
import type { FormSchema } from '../../../contracts/form';
import { formatValidationMessage, toFormFieldErrors } from './feedback';
import { validateFormDataWithRegularRules } from './regular';
import { normalizeValidationErrors, parseValidationOutput } from './reply';

const fieldsOfOrder: FormSchema['properties'] = {
  name: { type: 'string', title: '名称' },
  day: { type: 'string', title: '日期', widget: 'date' },
  salary: { type: 'number', title: '工资', hidden: true },
  items: {
    type: 'array',
    title: '明细',
    items: { type: 'object', properties: { amount: { type: 'number', title: '金额' } } },
  },
};
/**
 * Cuts off the 11 characters of "validation.", so "validation.gt" with the label 金额 and the value
 * 10 reads "金额|gt|10".
 */
const text = (key: string, { label = '', value = '' }: Record<string, unknown> = {}) =>
  `${label}|${key.slice(11)}|${value}`;

const check = (rule: object, values: object) => {
  const validation = { regularEnabled: true, regularRules: [{ id: '1', ...rule }] };
  const schema = { type: 'object' as const, properties: fieldsOfOrder, 'x-form-extensions': { validation } };
  return validateFormDataWithRegularRules(schema, values, text).map(({ field, message }) => `${field} ${message}`);
};

// An empty list still gives an entry for row 0, and an empty amount fails "gt" while 11 passes.
// The last two rules refuse nothing: an unknown name and a hidden field are both absent from the
// collected fields.
test.each([
  [{ field: 'items.amount', operator: 'notEmpty' }, { items: [{ amount: 1 }, {}] }, ['items.1.amount 金额|notEmpty|']],
  [{ field: 'items.amount', operator: 'notEmpty' }, { items: [] }, ['items.0.amount 金额|notEmpty|']],
  [
    { field: 'items.amount', operator: 'gt', value: 10 },
    { items: [{ amount: '' }, { amount: 11 }] },
    ['items.0.amount 金额|gt|10'],
  ],
  [{ field: 'day', operator: 'eq', value: '2026-05-06' }, { day: '2026-05-06 13:30:00' }, []],
  [{ field: 'day', operator: 'lte', value: '2026-05-06' }, { day: '2026-05-07' }, ['day 日期|lte|2026-05-06']],
  [{ field: 'name', operator: 'notContains', value: '待定' }, { name: '地点待定' }, ['name 名称|notContains|待定']],
  [{ field: '没有的字段', operator: 'eq', value: 1 }, {}, []],
  [{ field: 'salary', operator: 'gt', value: 1 }, {}, []],
])('rule %o for %o', (rule, values, expected) => {
  expect(check(rule, values)).toEqual(expected);
});

/**
 * The brace inside the message must not end the object, and "name" and "error" are read in place
 * of "field" and "message".
 */
const object = '{"valid":false,"errors":[{"name":"items.1.amount","error":"过高 }"}]}';

test.each([
  [object, 1],
  [`结果如下：\n\`\`\`json\n${object}\n\`\`\``, 1],
  [`我检查了 ${object} 以上。`, 1],
  ['[]', 0],
  ['没有问题', undefined],
])('the reply %s', (output, errors) => {
  const reply = parseValidationOutput(output)?.value as { errors?: unknown } | undefined;
  // An array parses but has no errors, which gives 0; a reply without JSON stays undefined.
  expect(reply && normalizeValidationErrors(reply.errors).length).toBe(errors);
});

test('an error leads to the field that it names; one of the whole record to the first', () => {
  const schema: FormSchema = { type: 'object', properties: fieldsOfOrder };
  const errors = [
    { field: 'items.2.amount', message: '过高' },
    { field: '金额', message: '过低' },
    { field: 'x', message: '?' },
  ];
  // The title 金额 carries no row number and leads to row 0; "x" names no field and drops out,
  // because others were found.
  expect(toFormFieldErrors(errors, schema, text).map(({ name }) => name)).toEqual([
    ['items', 2, 'amount'],
    ['items', 0, 'amount'],
  ]);
  expect(toFormFieldErrors([{ field: '', message: '不对' }], schema, text)).toEqual([
    { name: ['name'], errors: ['不对'] },
  ]);
});

// "items[].qty" starts with none of the three names tried first and matches only once its brackets
// are taken away.
test.each([
  ['amount', '金额', 'amount超出范围', '金额超出范围'],
  ['items.0.qty', '数量', 'qty 必须大于 0', '数量 必须大于 0'],
  ['items.0.qty', '数量', 'items[].qty 必须大于 0', '数量 必须大于 0'],
  ['amount', '金额', '请写明原因', '请写明原因'],
])('%s (%s): %s', (field, label, message, expected) => {
  expect(formatValidationMessage({ field, label, message })).toBe(expected);
});
