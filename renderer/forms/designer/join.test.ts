/*
 * Checks `joinForms` on small edits of one form. The constant `form` is the common start; each
 * case derives `own` and `theirs` from it with the edit functions, joins the three and compares
 * the result through `outline`, a one-line picture of the fields. The first table expects both
 * edits to survive without clashes, the second expects the joined form to have the outline of
 * `own` and to name one clash, and the last test looks at settings and rules, which the outline
 * leaves out.
 */
import { expect, test } from 'vitest';
import type { FormField, FormSchema } from '../../contracts/form';
import { insertField, moveField, patchField, patchForm, removeField } from './edits';
import { joinForms } from './join';
import { childEntries, getFieldAtPath } from './lookups';

const text = (title: string): FormField => ({ type: 'string', widget: 'input', title });
const group = (title: string, properties = {}): FormField => ({
  type: 'object',
  widget: 'collapse',
  title,
  properties,
});
/**
 * `goods` has no title, so `outline` prints its key until a case gives it one.
 */
const form: FormSchema = {
  type: 'object',
  labelWidth: 90,
  properties: {
    price: text('单价'),
    customer: group('客户', { phone: text('电话') }),
    goods: { type: 'array', widget: 'tableList', items: { type: 'object', properties: { count: text('数量') } } },
    other: group('其他'),
  },
  'x-form-extensions': { validation: { regularRules: [{ id: 'a', field: 'price', operator: 'gt' }] } },
};
const rules = (ids: string[]) => ({ 'x-form-extensions': { validation: { regularRules: ids.map((id) => ({ id })) } } });
/**
 * A field with these settings depends on `price`, so taking `price` out leaves it reading a field
 * that is gone.
 */
const readsPrice = {
  reactions: { dependencies: [{ source: 'price', name: 'price' }], fulfill: { state: { value: '{{ $deps.price }}' } } },
};
/**
 * Place 1 is right behind the one field that `customer` and the rows of `goods` start with.
 */
const add = (path: string[], title: string) => insertField(form, path, 1, text(title)).schema;
/**
 * Prints a container as `title(children)`, in the order of the form, and goes down until
 * `childEntries` gives nothing. A field without children loses its empty brackets. The empty path
 * needs the schema itself, because `getFieldAtPath` returns null for it.
 */
const outline = (schema: FormSchema, path: string[] = []): string =>
  childEntries(path.length ? getFieldAtPath(schema, path) : schema)
    .map(([key, { title }]) => `${title ?? key}(${outline(schema, [...path, key])})`.replace('()', ''))
    .join(' ');

test.each<[string, FormSchema, FormSchema, string]>([
  [
    'fields in different places',
    add(['customer'], '传真'),
    add(['goods'], '备注'),
    '单价 客户(电话 传真) goods(数量 备注) 其他',
  ],
  [
    'a new title and a new column',
    patchField(form, ['goods'], { title: '物料' }),
    add(['goods'], '备注'),
    '单价 客户(电话) 物料(数量 备注) 其他',
  ],
  [
    'one taken out, one moved',
    removeField(form, ['price']),
    moveField(form, ['customer', 'phone'], ['other'], 0).schema,
    '客户 goods(数量) 其他(电话)',
  ],
])('two people keep their work on %s', (_case, own, theirs, joined) => {
  const both = joinForms(form, own, theirs);
  expect([outline(both.value), both.clashes]).toEqual([joined, []]);
});

test.each<[string, FormSchema, FormSchema, string]>([
  [
    'one field',
    patchField(form, ['customer', 'phone'], { title: '手机' }),
    patchField(form, ['customer', 'phone'], { required: true }),
    '手机',
  ],
  [
    'the place of one field',
    moveField(form, ['price'], ['customer'], 0).schema,
    moveField(form, ['price'], ['other'], 0).schema,
    '',
  ],
  ['a field and a rule that reads it', removeField(form, ['price']), patchField(form, ['other'], readsPrice), ''],
])('both have changed %s: one of them decides', (_case, own, theirs, name) => {
  const both = joinForms(form, own, theirs);
  expect([outline(both.value), both.clashes]).toEqual([outline(own), [name]]);
});

test('settings of the form and rules of its records are joined one by one', () => {
  // Both sides cut rule `a` down to its id, which is the same change and no clash. `b` comes from
  // one side, `c` and the width of 120 from the other; the added rule of `theirs` lands before
  // that of `own`.
  const { value, clashes } = joinForms(
    form,
    patchForm(form, rules(['a', 'b'])),
    patchForm({ ...form, ...rules(['a', 'c']) }, { labelWidth: 120 }),
  );
  expect([value.labelWidth, value['x-form-extensions'], clashes]).toEqual([
    120,
    rules(['a', 'c', 'b'])['x-form-extensions'],
    [],
  ]);
});
