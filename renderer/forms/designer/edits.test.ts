/*
 * Checks the functions that change a form without a page: each takes a schema and gives a new one,
 * often with the field's new path. The tests share the constant `form`, which works only because
 * no change writes into its input. Results are compared in three ways: by the order of keys, by
 * the paths that rules read, and by identity, where `toBe` proves that an untouched part was
 * shared and not copied.
 */
import { expect, test } from 'vitest';
import type { FormField, FormSchema } from '../../contracts/form';
import { copyField, insertField, moveField, patchField, removeField } from './edits';
import { childEntries, getFieldAtPath } from './lookups';

/**
 * `name` is the last part of the path, so "costs[].price" is known as "price". Moving a field
 * rewrites `source` and leaves `name`, under which expressions find the value.
 */
const reads = (...sources: string[]) => ({
  dependencies: sources.map((source) => ({ source, property: 'value' as const, name: source.split('.').at(-1)! })),
});
/**
 * A field has one rule, a list of rules or none; wrapping and flattening makes a list of all
 * three.
 */
const sourcesOf = (field: FormField | null | undefined) =>
  [field?.reactions].flat().flatMap((rule) => rule?.dependencies?.map(({ source }) => source) ?? []);
/**
 * An empty path means the form itself, which has no field to look up.
 */
const keysAt = (schema: FormSchema, path: string[] = []) =>
  childEntries(path.length ? getFieldAtPath(schema, path) : schema).map(([key]) => key);

/**
 * The rules form a chain: `total` reads `amount`, which reads `price` beside it. `name` exists at
 * the top and in `trip`, to provoke a clash of keys. Dependencies mark the rows of a table,
 * "costs[].amount", while validation rules write "costs.amount"; a move has to follow both
 * spellings.
 */
const form: FormSchema = {
  type: 'object',
  properties: {
    name: { type: 'string', widget: 'input' },
    trip: { type: 'object', widget: 'collapse', properties: { name: { type: 'string', widget: 'input' } } },
    costs: {
      type: 'array',
      widget: 'tableList',
      items: {
        type: 'object',
        properties: {
          price: { type: 'number', widget: 'inputNumber' },
          amount: { type: 'number', widget: 'inputNumber', reactions: reads('costs[].price') },
        },
      },
    },
    total: {
      type: 'number',
      widget: 'inputNumber',
      reactions: [reads('costs[].amount'), reads('name')],
      'x-meta-build': {
        defaultValueBuild: {
          reaction: reads('costs[].amount'),
          quickRules: [{ conditions: [{ source: 'name', operator: 'eq' }] }],
        },
      },
    },
  },
  'x-form-extensions': { validation: { regularRules: [{ id: 'a', field: 'costs.amount', operator: 'gt' }] } },
};

test('a moved field is read under its new path by every rule', () => {
  const out = moveField(form, ['costs', 'amount'], [], 0);
  expect(out.path).toEqual(['amount']);
  expect(keysAt(out.schema)).toEqual(['amount', 'name', 'trip', 'costs', 'total']);
  const total = getFieldAtPath(out.schema, ['total']);
  expect(sourcesOf(total)).toEqual(['amount', 'name']);
  expect(total?.['x-meta-build']).toMatchObject({
    defaultValueBuild: { reaction: { dependencies: [{ source: 'amount' }] } },
  });
  expect(out.schema['x-form-extensions']).toMatchObject({ validation: { regularRules: [{ field: 'amount' }] } });

  // Only "costs" is renamed here. "costs[].amount" is shortened from its end until "costs"
  // matches, and the rest is put behind the new name: "trip.costs[].amount".
  const list = moveField(form, ['costs'], ['trip'], 1).schema;
  expect(sourcesOf(getFieldAtPath(list, ['total']))).toEqual(['trip.costs[].amount', 'name']);
  expect(sourcesOf(getFieldAtPath(list, ['trip', 'costs', 'amount']))).toEqual(['trip.costs[].price']);
  expect(list['x-form-extensions']).toMatchObject({ validation: { regularRules: [{ field: 'trip.costs.amount' }] } });
});

test('expressions that read the form follow a moved field too', () => {
  const kept = { formula: reads('name') };
  // "formData.names" only begins like the moved field and must stay, whereas in
  // "formData.name.length" the part before ".length" must change.
  const schema: FormSchema = {
    properties: {
      ...form.properties,
      note: {
        hidden: '{{ formData.name === "formData.names" || formData.name.length > formData.names }}',
        title: 'formData.name',
        'x-meta-build': { defaultValueBuild: { kept } },
      },
    },
  };
  // `trip` has a `name` already, so the field gets a random key; the expected texts are built from
  // the path returned.
  const { schema: moved, path } = moveField(schema, ['name'], ['trip'], 0);
  const name = path.join('.');
  expect(getFieldAtPath(moved, ['note'])).toMatchObject({
    hidden: `{{ formData.${name} === "formData.names" || formData.${name}.length > formData.names }}`,
    'x-meta-build': { defaultValueBuild: { kept: { formula: { dependencies: [{ source: name }] } } } },
  });
  // Nothing in `costs` reads the moved field, so the very same object is kept.
  expect(moved.properties.costs).toBe(schema.properties.costs);
});

test('a column that leaves its table leaves its width in pixels there', () => {
  const wide = patchField(form, ['costs', 'price'], { width: 200 });
  // Moving within the table keeps the width, though the column is taken out and put in again.
  expect(getFieldAtPath(moveField(wide, ['costs', 'price'], ['costs'], 1).schema, ['costs', 'price'])?.width).toBe(200);
  expect(moveField(wide, ['costs', 'price'], [], 0).schema.properties.price).toEqual(
    getFieldAtPath(form, ['costs', 'price']),
  );
});

test('a field that enters a container with its key gets a free one, and both stay', () => {
  const { schema, path } = moveField(form, ['name'], ['trip'], 0);
  expect(keysAt(schema, ['trip'])).toEqual([path[1], 'name']);
  // The widget's name, then five random letters or digits.
  expect(path[1]).toMatch(/^input[a-z0-9]{5}$/);
  expect(sourcesOf(getFieldAtPath(schema, ['total']))).toEqual(['costs[].amount', `trip.${path[1]}`]);
  expect(getFieldAtPath(schema, ['total'])?.['x-meta-build']).toMatchObject({
    defaultValueBuild: { quickRules: [{ conditions: [{ source: `trip.${path[1]}` }] }] },
  });
});

// The index counts after the field has been taken out. Moving `name` to 2 leaves trip, costs,
// total, and putting it in at 2 gives trip, costs, name, total.
test.each([
  ['down', ['name'], 2, ['trip', 'costs', 'name', 'total']],
  ['up', ['total'], 0, ['total', 'name', 'trip', 'costs']],
  ['to its own place', ['trip'], 1, ['name', 'trip', 'costs', 'total']],
])('a field moves %s', (_way, path, index, keys) => {
  expect(keysAt(moveField(form, path, [], index).schema)).toEqual(keys);
});

test('a container never enters itself', () => {
  // The same object comes back, not an equal one, so a caller can tell that nothing happened.
  expect(moveField(form, ['trip'], ['trip'], 0).schema).toBe(form);
});

test('fields keep their order also with keys of digits and with numbers for their places', () => {
  // JavaScript lists a key like 2024 before the others, whatever the order of insertion. Here
  // `order` sorts 2024 (1) before `a` (2), and `b`, without a number, comes last.
  const numbered: FormSchema = {
    properties: { a: { order: 2 }, b: {}, 2024: { order: 1 } },
  };
  expect(keysAt(numbered)).toEqual(['2024', 'a', 'b']);
  // The wanted order a, b, 2024 cannot be had from the keys alone, so the fields are numbered 0,
  // 1, 2.
  const moved = moveField(numbered, ['2024'], [], 2).schema;
  expect(keysAt(moved)).toEqual(['a', 'b', '2024']);
  expect(keysAt(moveField(moved, ['b'], [], 0).schema)).toEqual(['b', 'a', '2024']);
});

test('a copied table computes from its own columns', () => {
  const { schema, path } = copyField(form, ['costs']);
  expect(keysAt(schema)).toEqual(['name', 'trip', 'costs', path[0], 'total']);
  const [price, amount] = keysAt(schema, [...path]);
  // Four different keys: the copied columns share none with each other or with the original's.
  expect(new Set([price, amount, 'price', 'amount']).size).toBe(4);
  expect(sourcesOf(getFieldAtPath(schema, [...path, amount!]))).toEqual([`${path[0]}[].${price}`]);
  expect(getFieldAtPath(schema, ['costs'])).toBe(form.properties.costs);
});

test('changes share what they leave alone, and nothing changes where there is no field', () => {
  // An index beyond the end puts the field last. Its key is random, so only the two columns before
  // it are compared.
  const { schema } = insertField(form, ['costs'], 9, { type: 'string', widget: 'input' });
  expect(keysAt(schema, ['costs']).slice(0, 2)).toEqual(['price', 'amount']);
  expect(schema.properties.trip).toBe(form.properties.trip);
  const patched = patchField(form, ['trip', 'name'], { title: '姓名', widget: undefined });
  expect(getFieldAtPath(patched, ['trip', 'name'])).toEqual({ type: 'string', title: '姓名' });
  expect(patched.properties.costs).toBe(form.properties.costs);
  // A missing field gives back the form itself, for patching as for removing.
  expect(patchField(form, ['gone', 'name'], { title: 'x' })).toBe(form);
  expect(removeField(form, ['gone'])).toBe(form);
  expect(keysAt(removeField(form, ['costs', 'price']), ['costs'])).toEqual(['amount']);
});
