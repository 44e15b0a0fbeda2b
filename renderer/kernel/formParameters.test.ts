/*
 * Follows parameters from a form's schema to the checks on them. The schema is turned into
 * bindable fields once, and the tests share that list; small changes to one valid parameter then
 * make each faulty or complete case. Both validators return an empty string when nothing is wrong,
 * otherwise the text that `tell` makes of the first problem.
 */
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
/**
 * Passed as text, so that reading a schema from JSON is covered as well.
 */
const fields = deriveBindableFields(JSON.stringify(schema));
const param = (change: Partial<SheetParam>): SheetParam => ({
  ...{ key: '1', name: 'a', value_type: 1, default: '', note: '', column_id: 'title', operator: 'eq' },
  ...change,
});

test('parameters bind fields in groups, never lists of rows, and the state of an approved form', () => {
  // Leaves out the system's own fields and the status, which are appended behind those of the
  // form.
  const own = fields.filter(({ kind }) => kind === 'field');
  expect(own.map(({ column_id, label, data_type }) => [column_id, label, data_type])).toEqual([
    ['title', '标题', 'text'],
    ['contact.phone', '联系人.电话', 'text'],
    ['tags', '标签', 'text'],
    ['amount', '金额', 'number'],
    ['day', '日期', 'date'],
  ]);
  // The status comes last, and only because the schema's approval mode is "simple".
  expect(fields.at(-1)).toMatchObject({ column_id: 'approval_status_label', label: '单据状态' });
  expect(getAllowedOperators(fields.at(-1))).toContain('in');
});

/**
 * A number wins over the name: a malformed name is told by its place counted from 1, so the second
 * definition gives "name: 2".
 */
const tell = (code: string, { number, name }: { number?: number; name: string }) => `${code}: ${number ?? name}`;

// Names are trimmed before they are compared, so " a " repeats "a". A date field has no operators
// for value type 2, which is why even "in" is refused there.
test.each([
  [[param({ name: '销售额' }), param({ name: 'amount_2' }), param({ name: 'a.b' })], ''],
  [[param({}), param({ name: 'a b' })], 'name: 2'],
  [[param({}), param({ name: ' a ' })], 'repeated: a'],
  [[param({ column_id: 'rows' })], 'field: a'],
  [[param({ column_id: 'day', value_type: 2, operator: 'in' })], 'operator: a'],
])('definitions %#: "%s"', (definitions, problem) => {
  expect(validateFormParamDefinitions(definitions, fields, tell)).toBe(problem);
});

test('a required value may come from the trial, from the default, or be none of the operator', () => {
  const required = (change: Partial<SheetParam>) => [param({ required: true, ...change })];
  expect(validateRequiredRuntimeValues(required({}), { a: '' }, tell)).toBe('missing: a');
  expect(validateRequiredRuntimeValues(required({ default: '1' }), {}, tell)).toBe('');
  expect(validateRequiredRuntimeValues(required({ operator: 'empty' }), {}, tell)).toBe('');
  // The value is found under the trimmed name when the name as written has none.
  expect(validateRequiredRuntimeValues(required({ name: ' a ' }), { a: '1' }, tell)).toBe('');
});
