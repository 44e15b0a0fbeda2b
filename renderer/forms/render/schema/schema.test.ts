/*
 * Runs small schemas and values through the helpers that name, draw, check, bind, clean and hide
 * fields, and compares what comes out. Most schemas are built by `form` and `list`, and some tests
 * flatten them first, because binding and hiding look fields up by flat key. The tests change
 * nothing that they share, so their order doesn't matter. `toEqual` takes a key with undefined for
 * a missing one, while `toBe` asks for the very same object.
 */
import { expect, test } from 'vitest';
import type { FormField } from '../../../contracts/form';
import type { FormLayout } from '../context';
import { computeLabelFieldCols, getFieldSpan } from '../field/layout';
import { mergeField } from '../store';
import { applyBindOnLoad, applyBindOnSubmit, parseBindPath } from './bind';
import { cleanFormValues } from './clean';
import { flatSchemaOf } from './flat';
import { removeHiddenValues } from './hidden';
import { filterHiddenOptions, optionsOf, stillChosen } from './options';
import { orderedFields } from './order';
import { flatKeyOf, parsePath, readPath, resolveFieldPaths, toSchemaTreePath, writePath } from './paths';
import { buildRequiredRule, fieldRules } from './required';
import { resolveWidgetName } from './widgetName';

const form = (properties: Record<string, FormField>): FormField => ({ type: 'object', properties });
/**
 * Both types matter: `isRowList` wants an array whose items are an object, and only then does the
 * flat key end in "[]".
 */
const list = (properties: Record<string, FormField>): FormField => ({ type: 'array', items: form(properties) });

test('a field is found by all three of its names, also in lists in lists', () => {
  const path = ['order', 'items', 2, 'parts', 0, 'qty'];
  expect(parsePath('order.items[2].parts.[0].qty')).toEqual(path);
  expect(flatKeyOf('order.items[2].parts.[0].qty')).toBe('order.items[].parts[].qty');
  // `rootPath` ends with the row number that `path` begins with. One of the two zeros is dropped
  // when they are joined, or the path would hold "[0]" twice; `dataIndex` takes its numbers from
  // `rootPath` alone.
  expect(resolveFieldPaths({ rootPath: ['order', 'items', 2, 'parts', 0], path: [0, 'qty'] })).toEqual({
    dataIndex: [2, 0],
    dataPath: 'order.items.[2].parts.[0].qty',
    schemaPath: 'order.items[].parts[].qty',
  });
  const schema = form({ order: form({ items: list({ parts: list({ qty: { type: 'number' } }) }) }) });
  // The way through the schema has more steps than the key: "order.items[]" turns into properties,
  // order, properties, items, and the columns of that list follow under items, properties.
  expect(readPath(schema, toSchemaTreePath('order.items[].parts[].qty').split('.'))).toEqual({ type: 'number' });
  // The order counts here too: `flatten` writes a field before the fields inside it, so the form
  // comes first and a list before its columns.
  expect(Object.keys(flatSchemaOf(schema))).toEqual([
    '#',
    'order',
    'order.items[]',
    'order.items[].parts[]',
    'order.items[].parts[].qty',
  ]);
});

test('writing a value shares what did not change, and reaches no prototype', () => {
  const values = { a: { b: 1 }, list: [{ x: 1 }, { x: 2 }] };
  const changed = writePath(values, ['list', 1, 'x'], 3);
  expect(changed).toEqual({ a: { b: 1 }, list: [{ x: 1 }, { x: 3 }] });
  // Identity, not equality: only the records and lists on the way to the changed value are copied,
  // so the group `a` and the first row stay the same objects.
  expect(changed.a).toBe(values.a);
  expect(changed.list[0]).toBe(values.list[0]);
  // `writePath` gives the values back as they are once it meets this step, so nothing is written
  // below it.
  writePath({}, parsePath('__proto__.polluted'), true);
  expect({}).not.toHaveProperty('polluted');
  // Eleven digits are too many for a row number, which has six at most, so the step stays a name.
  // As a number it would make `writePath` fill a list up to that row.
  expect(writePath({}, parsePath('phones.13800001111'), 1)).toEqual({ phones: { 13800001111: 1 } });
});

// The cases sit on the edges: two choices give a radio and three a select, six give checkboxes and
// seven a multiSelect. Being read-only turns the string with choices into html, but leaves the
// date and the group their own widgets.
test.each<[Partial<FormField>, string | undefined]>([
  [{ 'ui:widget': 'rate', widget: 'input' }, 'rate'],
  [{ type: 'string', enum: [1, 2] }, 'radio'],
  [{ type: 'string', enum: [1, 2, 3] }, 'select'],
  [{ type: 'array', enum: [1, 2, 3, 4, 5, 6] }, 'checkboxes'],
  [{ type: 'array', props: { options: [1, 2, 3, 4, 5, 6, 7] } }, 'multiSelect'],
  [{ type: 'string', enum: [1], readOnly: true }, 'html'],
  [{ type: 'string', format: 'date', readOnly: true }, 'date'],
  [{ type: 'range', format: 'time' }, 'timeRange'],
  [{ type: 'object', readOnly: true }, 'collapse'],
  [{ type: 'object', theme: 'tile' }, 'lineTitle'],
  [{ type: 'object', theme: 'card' }, 'card'],
  [{}, undefined],
])('%o is drawn by %s', (field, widget) => {
  expect(resolveWidgetName(field)).toBe(widget);
});

/**
 * Gives back the key and the title, so that a case shows which sentence was asked for and with
 * which label. Limits are ignored.
 */
const text = (key: string, title?: string) => (title ? `${key}:${title}` : key);

test.each<[FormField, unknown]>([
  [
    { type: 'array', widget: 'checkboxes', title: '爱好' },
    { required: true, message: 'required_choice:爱好' },
  ],
  [
    { type: 'array', widget: 'checkboxes' },
    { required: true, message: 'required' },
  ],
  [{ type: 'string' }, { type: 'string', required: true, whitespace: true, message: 'required_content' }],
  // The values of options, and the ids of people, may be numbers.
  [
    { type: 'string', widget: 'select', enum: [1, 2] },
    { required: true, message: 'required_content' },
  ],
  [{ type: 'string', widget: 'employeePicker', title: '经办人' }, { required: true }],
  [
    { type: 'number', message: { required: '请填' } },
    { required: true, message: '请填' },
  ],
  [
    { type: 'range', format: 'date' },
    { type: 'array', required: true, len: 2 },
  ],
])('a required %o has its rule', (field, rule) => {
  // Only the keys named in a case are compared. The range rule, for one, also has `fields` that
  // require both of its ends.
  expect(buildRequiredRule(field, text)).toMatchObject(rule as object);
});

test('an own required rule takes the place of the usual one, and an unticked box is no answer', async () => {
  const own = { required: true, message: '必须' };
  // The field's own rule already has `required: true`, so `fieldRules` adds no second one.
  expect(fieldRules({ type: 'string', required: true, rules: [own] }, text)).toEqual([own]);
  // Nobody can fill in such a field, so `required` asks for nothing; a rule here would keep the
  // form from ever being saved.
  for (const fixed of [{ readOnly: true }, { disabled: true }, { widget: 'html' }]) {
    expect(fieldRules({ type: 'string', required: true, ...fixed }, text)).toEqual([]);
  }
  const rule = buildRequiredRule({ type: 'boolean', widget: 'checkbox', title: '同意' }, text);
  const check = rule.validator as (rule: unknown, value: unknown) => Promise<void>;
  await expect(check(rule, undefined)).rejects.toThrow('required_field:同意');
  // false is a value, so a plain `required` might take it for an answer; the validator takes
  // nothing but true.
  await expect(check(rule, false)).rejects.toThrow('required_field:同意');
  await expect(check(rule, true)).resolves.toBeUndefined();
});

test('fields with a number come first', () => {
  // Without a number a field counts as infinitely far back. Two such places compare as equal,
  // since infinity minus infinity is NaN, and so b stays before d.
  const order = (value?: number): FormField => ({ order: value });
  const names = orderedFields({ a: order(2), b: order(), c: order(1), d: order() }).map(([key]) => key);
  expect(names).toEqual(['c', 'a', 'b', 'd']);
});

test('bound values move to where they are stored, and back', () => {
  // One field for each kind of `bind`: a list of two paths splits a range, a path moves a value
  // into a group, false keeps it out of what is stored, and 'root' puts the value in place of its
  // whole row.
  const flat = flatSchemaOf(
    form({
      period: { type: 'range', bind: ['start_time', 'end.time'] },
      city: { type: 'string', bind: 'address.city' },
      secret: { type: 'string', bind: false },
      tags: list({ tag: { type: 'string', bind: 'root' } }),
      rows: list({ name: { type: 'string', bind: 'label' } }),
    }),
  );
  const shown = { period: ['a', 'b'], city: '上海', tags: [{ tag: 1 }, { tag: 2 }], rows: [{ name: 'x' }] };
  const stored = {
    start_time: 'a',
    end: { time: 'b' },
    address: { city: '上海' },
    tags: [1, 2],
    rows: [{ label: 'x' }],
  };
  expect(applyBindOnSubmit({ ...shown, secret: '!' }, flat)).toEqual(stored);
  // Cleaned before it is compared, so an empty value that loading leaves behind would not show up
  // here.
  expect(cleanFormValues(applyBindOnLoad(stored, flat))).toEqual(shown);
  const plain = flatSchemaOf(form({ a: { type: 'string' } }));
  // Without any `bind` the same object comes back, not a copy.
  expect(applyBindOnSubmit(shown, plain)).toBe(shown);
  expect([parseBindPath('a.0.b'), parseBindPath('a.[1].b'), parseBindPath(false)]).toEqual([
    ['a', 0, 'b'],
    ['a', 1, 'b'],
    false,
  ]);
});

test('empty values are left out, rows are not', () => {
  const values = { a: null, b: {}, c: [], d: [null], e: [{}], f: { g: undefined }, h: 0, i: '', j: false };
  // An empty list is left out, but `d` stays as an empty list after losing its null. Zero, empty
  // text and false are answers and stay.
  expect(cleanFormValues(values)).toEqual({ d: [], e: [{}], h: 0, i: '', j: false });
  // With true as second argument null keeps its place in the list, and with it the 1 stays in
  // second position.
  expect(cleanFormValues({ d: [null, 1] }, true)).toEqual({ d: [null, 1] });
});

test('hidden values go in the rows where they are hidden, and the form keeps its own', () => {
  // `note` has no type, so the flat schema doesn't know it; its value must come through all the
  // same.
  const flat = flatSchemaOf(form({ rows: list({ kind: { type: 'string' }, reason: { type: 'string' } }), note: {} }));
  const values = {
    rows: [
      { kind: 'a', reason: '1' },
      { kind: 'b', reason: '2' },
    ],
    note: 'x',
  };
  // Both rows share the flat key "rows[].reason", so only the path with its row number can tell
  // them apart.
  const shown = removeHiddenValues(values, flat, (_key, path) => path.join('.') === 'rows.0.reason');
  expect(cleanFormValues(shown)).toEqual({ rows: [{ kind: 'a' }, { kind: 'b', reason: '2' }], note: 'x' });
  expect(values.rows[0]).toEqual({ kind: 'a', reason: '1' });
});

test('hidden options are offered at no level', () => {
  const options = [
    { value: 1, hidden: true },
    { value: 2, children: [{ value: 3, hidden: true }] },
  ];
  // An option whose children are all hidden stays, with an empty list.
  expect(filterHiddenOptions(options)).toEqual([{ value: 2, children: [] }]);
});

// A full row is 24 columns, so five fields get 4.8 each. Percentages don't simply take their
// share: 40% gives 8, not 9.6. A span of 30 is cut to 24.
test.each<[number | undefined, FormField, number]>([
  [3, {}, 8],
  [5, {}, 4.8],
  [2, { width: '75%' }, 16],
  [1, { width: '40%' }, 8],
  [1, { width: '9%' }, 24],
  [1, { width: '100px' }, 8],
  [1, { width: 300 }, 24],
  [2, { cellSpan: 2 }, 24],
  [1, { width: '50%', cellSpan: 3 }, 24],
  [1, { span: 30 }, 24],
])('with %s fields a row, %o fills %s columns', (column, field, span) => {
  expect(getFieldSpan(column, field)).toBe(span);
});

// A `labelWidth` sets flex instead of spans, but has no effect when labels stand above their
// fields. A field's own `labelCol` goes before it, even when it is 0.
test.each<[FormField, Partial<FormLayout>, object]>([
  [{}, { column: 3 }, { labelCol: { span: 7 }, fieldCol: { span: 16 } }],
  [{}, { column: 3, labelWidth: 120 }, { labelCol: { flex: '120px' }, fieldCol: { flex: 'auto' } }],
  [{}, { displayType: 'column', labelWidth: 120, labelCol: 4 }, { labelCol: {}, fieldCol: {} }],
  [{ labelCol: 0, fieldCol: 9 }, { labelWidth: 120 }, { labelCol: { span: 0 }, fieldCol: { span: 9 } }],
])('the label of %o in %o has its room', (field, layout, columns) => {
  expect(computeLabelFieldCols(field, { column: 1, displayType: 'row', ...layout })).toEqual(columns);
});

const regions = [
  { value: 'east', children: [{ value: 'sh' }, { value: 'hz' }] },
  { value: 'south', children: [{ value: 'gz' }] },
];

// Without a cascader each value is looked up at any level. In one, the list is a single way: both
// south and sh exist, but sh isn't below south, so nothing is left. A list of ways loses only the
// wrong ones, and a way may end at a branch, as ['south'] does.
test.each([
  ['sh', false, 'sh'],
  ['bj', false, undefined],
  [['sh', 'bj'], false, ['sh']],
  [['east', 'sh'], true, ['east', 'sh']],
  [['south', 'sh'], true, undefined],
  [[['east', 'sh'], ['north', 'bj'], ['south']], true, [['east', 'sh'], ['south']]],
])('of the choice %j (way through a tree: %s) %j is left', (value, isCascader, left) => {
  expect(stillChosen(value, regions, isCascader)).toEqual(left);
});

// Names go with their values, not their places: the rule offers 1 and 2, and 1 finds the name that
// stood third, beside '3' and '2'. Names without values of their own are given out by place.
test.each<[what: string, field: FormField, labels: string[]]>([
  ['their own names', { enum: ['3', '2', '1'], enumNames: ['三', '二', '一'] }, ['一', '二']],
  ['those of the options', { props: { options: [{ value: '2', label: '二' }] } }, ['1', '二']],
  ['names that wait for them', { enumNames: ['一', '二'] }, ['一', '二']],
  ['no names', {}, ['1', '2']],
])('choices that a rule offers as numbers show %s', (_what, field, labels) => {
  // `optionsOf` reads `props.options` before `enum`, so the rule has to unset the options for its
  // numbers to count.
  const offered = optionsOf(mergeField(field, { enum: [1, 2], props: { options: undefined } }));
  expect(offered).toEqual(labels.map((label, place) => ({ value: place + 1, label })));
});
