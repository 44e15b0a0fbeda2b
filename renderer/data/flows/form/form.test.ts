/*
 * Pins down the life of a form's values: fields get their control from getFieldType, getFormFatory
 * opens the form, findProblems checks it and filterEmpty prunes what is saved. Small builders make
 * schemas, so each case holds just the properties that matter to it. Most tables pair an input
 * with its exact result, and the round trip over everyField ties opening and pruning together. The
 * last group covers what surrounds server choices: their keys, the display names of columns and
 * the parameters sent along with a request.
 */
import { describe, expect, test } from 'vitest';
import { everyField } from '../../../../sample-server/data/flowActions';
import type { FieldSchema } from '../../../contracts/flow';
import {
  choiceParams,
  getControlList,
  getControlListForAI,
  getControlListForOutPut,
  getDynamicChoicesLabelKey,
  res_add_def_list,
} from './choices';
import { addGroup, getFieldType, getFormFatory, isShown } from './factory';
import { findProblems } from './problems';
import { filterEmpty } from './prune';
import { setAt } from './values';

/**
 * The type is 'str' unless `more` overrides it, as the spread comes last.
 */
const field = (key: string, more: Partial<FieldSchema> = {}): FieldSchema => ({ key, type: 'str', ...more });
const list = (key: string, ...children: FieldSchema[]) => field(key, { type: 'list', children });
const object = (key: string, ...children: FieldSchema[]) => field(key, { type: 'object', children });
/**
 * Flattens each problem to one string. Places count from 0 and are shown from 1, so a fault in the
 * second element of list l at field x reads "l/#2/x: missing".
 */
const problems = (fields: FieldSchema[], values: unknown) =>
  findProblems(fields, values, (place) => `#${place + 1}`).map(
    ({ labels, reason }) => `${labels.join('/')}: ${reason}`,
  );

// Each row is the expected control, the schema and, for a nested field, true. The same object
// schema gives TreeFormField at the top level and TreeField inside another one.
test.each<[string, FieldSchema, boolean?]>([
  ['TextField', field('a', { type: 'something_new', widget: { props: null } })],
  ['InputField', field('a', { widget: { props: { allow_reference: false } } })],
  ['SelectField', field('a', { type: 'list', choices: [1, 2] })],
  ['RadioField', field('a', { type: 'radio', choices: { 1: 'One' } })],
  ['SelectType', field('a', { dynamic_choices: 'people.id' })],
  ['FilterFiled', field('a', { type: 'filter', dynamic_choices: 'people.id' })],
  ['TreeFormField', object('a', field('b'))],
  ['TreeField', object('a', field('b')), true],
  ['TreeListField', list('a', field('b')), true],
  ['WriteConfigurationField', field('a', { type: 'rule', children: [field('b')] })],
  ['JsonPathSwitchField', field('a', { type: 'json' })],
  ['MonacoEditorField', field('a', { type: 'json', widget: { props: { allow_reference: false } } })],
  ['DateField', field('a', { type: 'str', widget: { type: 'DateField' } })],
  ['SwitchField', field('a', { type: 'str', widget: { type: 'bool' } })],
])('%s', (name, schema, isInside) => expect(getFieldType(schema, isInside)).toBe(name));

test('a form opens with the saved values, else with the defaults, at every level', () => {
  // Each key tells its case: `nothing` and `cleared` are saved as null and '', while `choice`,
  // `head` and `when` are not saved at all.
  const fields = [
    field('zero', { default: 5 }),
    field('off', { type: 'bool', default: true }),
    field('nothing', { default: 'd' }),
    field('cleared', { default: 'd' }),
    field('choice', { type: 'radio', default: 'r' }),
    object('head', field('title', { default: 'T' })),
    list('lines', field('count', { default: '1' })),
    field('when', { type: 'condition' }),
    field('never', { type: 'condition' }),
  ];
  // `other` has no field and must come through untouched. The second line is a reference in place
  // of an object, so no defaults may be put into it.
  const params = { zero: 0, off: false, nothing: null, cleared: '', lines: [{}, '{{5.a}}'], never: [], other: 1 };
  // 0, false and the saved [] win over defaults, whereas null and '' give way to 'd'. An absent
  // condition opens with one blank row, but a saved empty one stays [].
  expect(getFormFatory({ fields, params }).form).toEqual({
    zero: 0,
    off: false,
    nothing: 'd',
    cleared: 'd',
    choice: 'r',
    head: { title: 'T' },
    lines: [{ count: '1' }, '{{5.a}}'],
    when: [[['', 'text_equal', '']]],
    never: [],
    other: 1,
  });
});

test('every kind of field opens, saves and opens again with equal values', () => {
  const open = (params: Record<string, unknown>) => getFormFatory({ fields: everyField, params }).form;
  // The first save starts from nothing, so it holds just what the defaults bring in. Opening and
  // saving that again must change nothing, or a form would differ after each visit.
  const saved = filterEmpty(open({}), everyField);
  expect(filterEmpty(open(saved), everyField)).toEqual(saved);
});

test('empty values are left out, 0 and false are values', () => {
  const fields = [
    field('a'),
    object('b', field('c')),
    list('l', field('x')),
    field('f', { type: 'file' }),
    field('d', { type: 'dict' }),
  ];
  // Every field but l is empty in the way of its own type. The file is JSON text with a blank url,
  // and the dictionary is still in its editing form, a list of pairs.
  const values = {
    a: '',
    b: { c: '' },
    l: [{ x: '' }, { x: 0 }, '', '{{5.a}}', { x: false }],
    f: '{"filename":"a","url":""}',
    d: [{ key: '', value: '' }],
  };
  // Pruning goes from the inside out: { x: '' } becomes {}, which then counts as empty and leaves
  // the list. The pair without a key turns d into {}, so d goes as well.
  expect(filterEmpty(values, fields)).toEqual({ l: [{ x: 0 }, '{{5.a}}', { x: false }] });
});

describe('what keeps a form from being saved', () => {
  // Without a label the field's key stands in the message, which is why most rows expect 'a:
  // missing'.
  const required = (key: string, more?: Partial<FieldSchema>) => field(key, { required: true, ...more });
  // Each row gives the fields, the values and the expected messages. In the value table case, a
  // has its table switched off, so its blank `value` counts and is missing; b has no switch, so
  // its filled value_map turns the table on and satisfies the check.
  test.each<[string, FieldSchema[], unknown, string[]]>([
    ['a missing text', [required('a', { label: 'A' })], { a: '' }, ['A: missing']],
    ['0 and false are given', [required('a'), required('b')], { a: 0, b: false }, []],
    ['hidden by another field', [required('a', { widget: { props: { show_when: { b: 'on' } } } })], { b: 'off' }, []],
    [
      'a file without its address',
      [required('a', { type: 'file' })],
      { a: '{"filename":"x","url":""}' },
      ['a: missing'],
    ],
    [
      'conditions without an operand',
      [required('a', { type: 'condition' })],
      { a: [[['', 'text_equal', '']]] },
      ['a: missing'],
    ],
    [
      'a value table that is off',
      [required('a', { type: 'mapping' }), required('b', { type: 'mapping' })],
      { a: { value: '', value_map: [{}], value_map_enable: false }, b: { value: '', value_map: [{}] } },
      ['a: missing'],
    ],
    ['deep in a list', [list('l', required('x'))], { l: [{ x: 1 }, { x: '' }, 'text'] }, ['l/#2/x: missing']],
    ['a part that may be left out', [object('o', required('x'), field('y'))], { o: { x: '', y: '' } }, []],
    [
      'the same part once it is used',
      [object('o', required('x'), field('y'))],
      { o: { x: '', y: 1 } },
      ['o/x: missing'],
    ],
    [
      'a repeated key',
      [field('d', { type: 'dict' })],
      {
        d: [
          { key: 'a', value: 1 },
          { key: 'a', value: 2 },
        ],
      },
      ['d: repeatedKey'],
    ],
    ['a value without a key', [field('d', { type: 'dict' })], { d: [{ key: '', value: 2 }] }, ['d: keyWithoutName']],
  ])('%s', (_name, fields, values, expected) => expect(problems(fields, values)).toEqual(expected));
});

test('a field may wait for others of its level', () => {
  // A list in show_when means that one match is enough: 'y' shows the field, 'z' hides it, and so
  // does a `kind` that is absent.
  const schema = field('a', { widget: { props: { show_when: { kind: ['x', 'y'] } } } });
  expect([{ kind: 'y' }, { kind: 'z' }, {}].map((values) => isShown(schema, values))).toEqual([true, false, false]);
});

test('numbered groups: the next free number, and the others stay', () => {
  const group = object('group1', field('name'));
  const value = { group1: { name: 'a' }, group3: { name: 'c' } };
  // The number follows the highest one in use: with group1 and group3 present the new one is
  // group4, and the gap at 2 stays open.
  expect(addGroup(value, group)).toEqual({ ...value, group4: { name: '' } });
  expect(addGroup({}, group)).toEqual({ group1: { name: '' } });
  // With a template numbered 0, an empty value gets group0 as well as the added group1.
  expect(addGroup({}, { ...group, key: 'group0' })).toEqual({ group0: { name: '' }, group1: { name: '' } });
  // The schema knows group1 and group2, the value has group1 and group3. Opening and saving must
  // keep group3 and must not leave an empty group2 behind.
  const schema = field('groups', { type: 'group', children: [group, object('group2', field('name'))] });
  expect(filterEmpty(getFormFatory({ fields: [schema], params: { groups: value } }).form, [schema])).toEqual({
    groups: value,
  });
});

test('a change shares everything that does not lead to it', () => {
  const before = { a: [{ x: 1 }, { x: 2 }], 'ship-to': { y: 1 } };
  const after = setAt(before, ['a', 1, 'x'], 3);
  expect(after).toEqual({ a: [{ x: 1 }, { x: 3 }], 'ship-to': { y: 1 } });
  // Identity matters here, not just equality: FormState skips a set when Object.is finds the same
  // value, and untouched parts keep their reference. The last entry shows that the original still
  // holds 2.
  expect([after.a[0] === before.a[0], after['ship-to'] === before['ship-to'], before.a[1]?.x]).toEqual([true, true, 2]);
  // A plain assignment to this key would set the prototype and leave no own key, so Object.keys
  // would return [].
  expect(Object.keys(setAt({}, ['__proto__'], { x: 1 }))).toEqual(['__proto__']);
});

describe('choices of the server', () => {
  // Two parts use the second for both key and label, three parts use the third as label. One part,
  // four parts or no text fall back to 'key'.
  test.each([
    ['source.id.name', 'id', 'name'],
    ['source.id', 'id', 'id'],
    ['source', 'key', 'key'],
    ['a.b.c.d', 'key', 'key'],
    [undefined, 'key', 'key'],
  ])('%s names %s and %s', (text, dynamic_choices_key, dynamic_choices_label) =>
    expect(getDynamicChoicesLabelKey(text)).toEqual({ dynamic_choices_key, dynamic_choices_label }),
  );

  test('defaults join the records that lack them', () => {
    const records = [{ id: '1', name: 'One' }];
    // The list is changed in place. The number 1 matches the id '1' and adds nothing; 'x' is
    // unknown and becomes a record with itself as id and name.
    res_add_def_list(records, 'id', 'name', [1, 'x']);
    expect(records).toEqual([
      { id: '1', name: 'One' },
      { id: 'x', name: 'x' },
    ]);
  });

  const outputs = [
    {
      key: 'a',
      label: 'A',
      children: [
        { key: 'b', label: 'B', choices: { 1: 'One' } },
        { key: 'c', label: 'C' },
      ],
    },
  ];
  test('display names of columns', () => {
    // A child's names are joined to its parent's by two underscores, and the parent has a row of
    // its own. The numeric key of `choices` comes out as the string '1'.
    expect(getControlList({ output: outputs })).toEqual([
      { source_label: 'A', target_label: 'a' },
      { source_label: 'A__B', target_label: 'a__b', options: [{ label: 'One', value: '1' }] },
      { source_label: 'A__C', target_label: 'a__c' },
    ]);
    // Here the text in the sample is the display name and its key is the target. A list of records
    // passes its key on as a prefix; a number, an empty list and a list of plain texts give no
    // row.
    expect(
      getControlListForAI({ output: { name: '姓名', items: [{ price: '单价' }], n: 3, none: [], text: ['x'] } }),
    ).toEqual([
      { source_label: '姓名', target_label: 'name' },
      { source_label: '单价', target_label: 'items__price' },
    ]);
    expect(getControlListForAI({ output: undefined })).toEqual([]);
    // The path leads to the children of a, whose names then carry no A__ prefix.
    expect(getControlListForOutPut({ outputs, jsonpaths: ['12', 'a[*]'] })).toEqual(
      getControlList({ output: outputs[0]!.children }),
    );
    expect(getControlListForOutPut({ outputs, jsonpaths: ['12', 'x'] })).toEqual([]);
  });

  test.each([
    ['all elements', '{{12.data[*]}}', [{ n: 1 }, { n: 2 }]],
    ['the first match', 'from {{12.data[1]}}, {{12}}', { n: 2 }],
    ['a text without a reference', 'plain', 'plain'],
    ['a step without a sample', '{{13.data}}', '{{13.data}}'],
  ])('input data go along: %s', (_name, in_list, expected) => {
    // The member named by input_data_map_key is absent from the expected parameters, while x stays
    // although it is 0.
    const schema = field('f', { widget: { props: { input_data_map_key: 'map' } } });
    // References name a step by its id, 12, and not by its num, 1.
    const earlier = [{ id: 12, num: 1, title: '', sample: { data: [{ n: 1 }, { n: 2 }] } }];
    // When the text holds several references, the first one replaces the whole text: data[1]
    // counts from 0 and gives { n: 2 }. A reference to a step that is not in `earlier` stays as
    // written.
    expect(choiceParams(schema, { in_list, map: 1, x: 0 }, earlier)).toEqual({ in_list: expected, x: 0 });
  });
});
