/*
 * Checks how rules follow their fields, what saving demands and which model is preselected. The
 * fields come from collectValidationFields, so the rules meet the same descriptions that it
 * derives from a schema: a text, a number, a day and a period.
 */
import { expect, test } from 'vitest';
import type { ModelNode } from '../../services/agent/models';
import { getDefaultModelNode } from './models';
import { collectValidationFields, type RegularOperator, type RegularValidationRule } from './records';
import { changeRegularRule, checkValidationSettings, normalizeRegularValueForFieldType } from './rules';

const fields = collectValidationFields({
  properties: {
    name: { type: 'string', title: '姓名' },
    age: { type: 'number', title: '年龄' },
    day: { type: 'string', title: '日期', widget: 'date' },
    trip: { type: 'range', title: '出差', widget: 'dateRange' },
  },
});
const rule = (field: string, operator: RegularOperator, value: unknown = ''): RegularValidationRule => ({
  id: 'a',
  field,
  operator,
  value,
});

// Numbers that can't be read or aren't finite become empty, while 0 stays a value. An unreadable
// date is kept as trimmed text.
test.each([
  ['number', ' 12 ', 12],
  ['number', 'abc', ''],
  ['number', 0, 0],
  ['number', Number.POSITIVE_INFINITY, ''],
  ['date', '2024/5/6', '2024-05-06'],
  ['date', ' soon ', 'soon'],
  ['text', 7, '7'],
  ['text', null, ''],
] as const)('as a %s, %j is %j', (type, value, read) => {
  expect(normalizeRegularValueForFieldType(value, type)).toBe(read);
});

test('another field takes the operator along only when it knows it, and never the value', () => {
  const text = rule('name', 'contains', '李');
  expect(changeRegularRule(text, { field: 'age' }, fields)).toMatchObject({
    fieldType: 'number',
    operator: 'eq',
    value: '',
  });
  expect(changeRegularRule(text, { operator: 'empty' }, fields)).toMatchObject({ operator: 'empty', value: '' });
  // The typed "4" becomes the number 4 because the field is numeric.
  expect(changeRegularRule(rule('age', 'gt', 3), { value: '4' }, fields)).toMatchObject({ operator: 'gt', value: 4 });
  // A period is before a day or after it, and never the day itself.
  expect(changeRegularRule(rule('day', 'eq'), { field: 'trip' }, fields).operator).toBe('gt');
  // A stored "eq" on a period stays as long as the change doesn't touch the field; only the move
  // to another field above replaces it.
  expect(changeRegularRule(rule('trip', 'eq', '2026-01-01'), {}, fields).operator).toBe('eq');
});

test.each([
  ['rules', { regularEnabled: true }],
  ['conditions', { regularEnabled: true, regularRules: [rule('', 'empty')] }],
  ['conditions', { regularEnabled: true, regularRules: [rule('age', 'gt', 'x')] }],
  ['content', { enabled: true, content: ' ', modelId: '1' }],
  ['model', { enabled: true, content: '检查金额' }],
])('saving asks for missing %s', (missing, settings) => {
  // A rule without a field is incomplete even if its operator needs no value. The "x" for the age
  // counts as missing too, since it can't be read as a number.
  expect(checkValidationSettings(settings, fields)).toBe(`validation.missing.${missing}`);
});

test('what is switched off is saved as it stands', () => {
  const off = { regularRules: [rule('', 'gt')], enabled: false, content: ' 草稿 ' };
  // The rule has no field, which would stop saving if the rules were on. It is still tidied: "gt"
  // doesn't exist for text, the type assumed without a field, and becomes "eq".
  expect(checkValidationSettings(off, fields)).toMatchObject({ content: '草稿', regularRules: [{ operator: 'eq' }] });
  expect(checkValidationSettings({ regularEnabled: true, regularRules: [rule('day', 'notEmpty')] }, fields)).toBeTypeOf(
    'object',
  );
});

test('the marked model wins, wherever it stands; without one the first that has an id', () => {
  const tree = (isDefault: boolean): ModelNode[] => [
    { title: 'A', selectable: false, children: [{ title: 'a', value: 1 }] },
    { title: 'B', selectable: false, children: [{ title: 'b', value: 2, isDefault }] },
  ];
  // The second provider's model wins over the earlier one with the id 1. The providers themselves
  // can't be chosen, but their children are still searched.
  expect(getDefaultModelNode(tree(true))?.value).toBe(2);
  expect(getDefaultModelNode(tree(false))?.value).toBe(1);
  expect(getDefaultModelNode([])).toBeUndefined();
});
