/*
 * Checks how stored records and a form schema turn into table rows, filter conditions, page
 * requests and saved values. Several tests share one schema, its flattened fields and three
 * records, built once when the module loads, so a test that changed them would affect those after
 * it. `show` runs the records through `toDisplayRows` with a chosen filter and grouping, and the
 * expected row counts follow from the shape of the first record.
 */
import { expect, test } from 'vitest';
import type { FormField, FormRecord, FormSchema, ReactionRule } from '../../../contracts/form';
import { cellSpan, cellValue, type DisplayRow, toDisplayRows } from './displayRows';
import { fieldsOf } from './fields';
import { fillCounts } from './fillCounts';
import { type FilterCondition, fitCondition, NO_FILTER, updateFilterCondition } from './filters';
import { openRows } from './groups';
import { itemMatches, itemsToShow } from './itemFilter';
import { buildQueryParams, type QueryState } from './query';
import { applyFieldRights, changedValues, pickSchemaValues } from './values';

const rows = (properties: FormSchema['properties']) => ({
  type: 'array' as const,
  items: { type: 'object' as const, properties },
});

/**
 * The options stand as '2', then '1', so groups sorted by value would differ from groups in option
 * order. `period` has no key of its own in the records: `bind` makes it read `from` and `to`.
 * `costs` stands beside `items` to test two parallel lists.
 */
const schema: FormSchema = {
  type: 'object',
  properties: {
    state: { type: 'string', title: '状态', widget: 'select', enum: ['2', '1'], enumNames: ['完成', '待办'] },
    period: { type: 'range', title: '时间', widget: 'dateRange', bind: ['from', 'to'] },
    contact: { type: 'object', title: '联系人', properties: { phone: { type: 'string', title: '电话' } } },
    items: {
      ...rows({
        quantity: { type: 'number', title: '数量' },
        parts: { ...rows({ name: { type: 'string', title: '部件' } }), title: '部件' },
      }),
      title: '明细',
    },
    costs: { ...rows({ price: { type: 'number', title: '单价' } }), title: '费用' },
  },
};
const fields = fieldsOf(schema);
const field = (path: string) => fields.find((one) => one.path === path)!;

const record = (id: number, data: FormRecord['data']): FormRecord => ({
  id,
  form_id: 1,
  create_time: '',
  update_time: '',
  data,
});
/**
 * Record 1 needs four rows: one for its first item, two for the second with parts a and b, one for
 * the third. Its single cost shares the first row. The other records take one row each, which
 * makes six unfiltered.
 */
const records = [
  record(1, {
    state: '1',
    from: '2026-01-01',
    to: '2026-01-03',
    items: [{ quantity: 3 }, { quantity: 8, parts: [{ name: 'a' }, { name: 'b' }] }, { quantity: 9 }],
    costs: [{ price: 1 }],
  }),
  record(2, { state: '2' }),
  record(3, {}),
];

const show = (filter = NO_FILTER, groups: string[] = []) =>
  toDisplayRows(records, {
    ...{ schema, fields, filter },
    groups: groups.map((path) => ({ id: path, field: path, sortType: 'option' })),
    labelOf: (_field, value) => `<${value}>`,
  });

const moreThan = (value: number): FilterCondition => ({
  ...{ id: '1', field: 'items.quantity', operator: 'gt', value, dataType: 'number', filterMode: 'value' },
});

test('a record has a row for each of its items, and its own fields cover them', () => {
  const shown = show() as Exclude<DisplayRow, { group: object }>[];
  expect(shown.map(({ key }) => key)).toEqual(['1', '1/1', '1/2', '1/3', '2', '3']);
  // A span of 4 followed by zeros is one cell covering four rows. Likewise the quantity 8 covers
  // the two rows of its parts, hence 1, 2, 0, 1.
  expect(shown.slice(0, 4).map((row) => cellSpan(row, field('state')))).toEqual([4, 0, 0, 0]);
  expect(shown.slice(0, 4).map((row) => cellSpan(row, field('items.quantity')))).toEqual([1, 2, 0, 1]);
  expect(shown.slice(0, 4).map((row) => cellValue(row, field('items.parts.name')))).toEqual([
    undefined,
    'a',
    'b',
    undefined,
  ]);
  expect(shown.slice(0, 2).map((row) => cellValue(row, field('costs.price')))).toEqual([1, undefined]);
  expect(cellValue(shown[0]!, field('period'))).toEqual(['2026-01-01', '2026-01-03']);
  expect(fillCounts(shown, fields).get('state')).toEqual({ filled: 2, unfilled: 1 });
  expect(fillCounts(shown, fields).get('costs.price')).toEqual({ filled: 1, unfilled: 5 });
});

test('a filter on items leaves only those that meet it, side by side with the other tables', () => {
  const filter = { logic: 'and' as const, conditions: [moreThan(5)] };
  expect(show(filter).map(({ key }) => key)).toEqual(['1', '1/1', '1/2', '2', '3']);
  const price: FilterCondition = { ...moreThan(0), field: 'costs.price' };
  // Items at the same place in both tables are judged together: 3 with price 1, then 8 and 9
  // without a price. With "and" none meets both, so record 1 shrinks to one row: 1 + 1 + 1. With
  // "or" the first fits by price and the third by quantity: 2 + 1 + 1.
  expect(show({ logic: 'and', conditions: [moreThan(5), price] })).toHaveLength(3);
  expect(show({ logic: 'or', conditions: [moreThan(8), price] })).toHaveLength(4);
});

test('groups stand in the order of the options, named as people read them, and can be closed', () => {
  const grouped = show(NO_FILTER, ['state']);
  expect(grouped.map(({ group }) => `${group?.label} ${group?.count}`)).toEqual([
    '状态： 1',
    '状态：<2> 1',
    '状态：<1> 1',
  ]);
  // The set names the closed groups. With none closed there are 3 headings and 6 rows; closing the
  // last group, which holds record 1, takes away its four rows.
  expect(openRows(grouped, new Set()).map(({ key }) => key)).toHaveLength(3 + 6);
  expect(openRows(grouped, new Set([grouped[2]!.key]))).toHaveLength(3 + 2);
});

// A date compared with a bare day ignores the time and the style of writing. A cell that is no
// number, such as x or undefined, fails the numeric comparison. Text ignores case, 5 equals '5', a
// list fits through one of its entries and an object through its name.
test.each([
  ['date', 'eq', '2024-01-05 13:30', '2024/1/5', true],
  ['date', 'gt', '08:30:00', '07:45', true],
  ['number', 'gte', '', 0, true],
  ['number', 'gte', undefined, 0, false],
  ['number', 'gt', 'x', 0, false],
  ['text', 'contains', 'ABC', 'b', true],
  ['text', 'in', 'a', ['a', 'b'], true],
  ['text', 'neq', 5, '5', false],
  ['text', 'eq', ['1', '2'], '2', true],
  ['text', 'contains', { id: '7', name: '水泵' }, '泵', true],
  ['text', 'empty', [], '', true],
] as const)('%s: %s %s compared with %s', (dataType, operator, cell, value, expected) => {
  expect(itemMatches(cell, { ...moreThan(0), dataType, operator, value })).toBe(expected);
});

test('a condition goes on fitting its field, whatever was stored', () => {
  const named = fitCondition({ field: 'state', operator: 'eq', value: '完成' }, fields);
  expect(named).toMatchObject({ value: '2', filterMode: 'option' });
  const text = fitCondition({ field: 'contact.phone', operator: 'contains', value: '12abc' }, fields);
  // A number field can't hold '12abc', so the value becomes null and not a partial 12, and
  // `contains` gives way to `eq`. Padding does no harm: ' 7 ' below becomes the number 7.
  expect(updateFilterCondition(text, { field: 'items.quantity' }, fields)).toMatchObject({
    operator: 'eq',
    value: null,
  });
  expect(updateFilterCondition({ ...text, value: ' 7 ' }, { field: 'items.quantity' }, fields).value).toBe(7);
  expect(updateFilterCondition(text, { operator: 'empty' }, fields).value).toBeNull();
});

// A value is cut to the precision of the new field, so 2026-05-06 becomes 2026-05 for a month.
// What can't be read as the new kind becomes null: a date is no time of day.
test.each([
  [{ widget: 'date', format: 'month' }, '2026-05-06', '2026-05'],
  [{ widget: 'date', format: 'year' }, '2026-2', '2026'],
  [{ widget: 'date', format: 'dateTime' }, '2026-05-06', '2026-05-06'],
  [{ widget: 'date' }, '12', null],
  [{ widget: 'time' }, '2026-05-06', null],
  [{ widget: 'time' }, '08:30:00', '08:30:00'],
  [{ widget: 'switch' }, '2026-05-06', null],
])('what was compared with another field goes on with %o where that can hold it: %s', (next, value, expected) => {
  const properties = { old: { type: 'string' as const }, next: { type: 'string' as const, ...next } };
  const both = fieldsOf({ type: 'object', properties });
  const condition = fitCondition({ field: 'old', operator: 'eq', value }, both);
  expect(updateFilterCondition(condition, { field: 'next' }, both).value).toBe(expected);
});

test('a page is asked for with what the table has and what is given in its place', () => {
  const state: QueryState = {
    pagination: { current: 3, pageSize: 20 },
    searchState: { keyword: '  泵 ', searchMode: 'fields', searchFields: [] },
    filterState: NO_FILTER,
    sortState: {
      rules: [
        { id: '1', field: '', order: 'asc' },
        { id: '2', field: 'state', order: 'desc' },
      ],
    },
  };
  const search = { search: '泵', keyword: '泵', search_mode: 'fields' };
  expect(buildQueryParams(state)).toEqual({ p: 3, count: 20, ...search, ordering: '-state' });
  // A blank keyword given here still replaces the table's own, so the search keys vanish. The
  // empty condition list is sent as '[]', whereas the table's own empty list above adds no filter
  // keys.
  expect(buildQueryParams(state, { p: 1, keyword: ' ', filterConditions: [] })).toEqual({
    ...{ p: 1, count: 20, filter_logic: 'and', filters: '[]', ordering: '-state' },
  });
});

test('a switch that nobody has touched is off for filters, too', () => {
  const form: FormSchema = {
    type: 'object',
    properties: {
      isPaid: { type: 'boolean', widget: 'switch' },
      rows: rows({ isDone: { type: 'boolean', widget: 'switch' } }),
    },
  };
  const own = fieldsOf(form);
  const is = (path: string, operator: string, value: unknown) => fitCondition({ field: path, operator, value }, own);
  const asked = (condition: FilterCondition) => {
    const { filters } = buildQueryParams({
      pagination: { current: 1, pageSize: 20 },
      searchState: { keyword: '', searchMode: 'all', searchFields: [] },
      filterState: { logic: 'and', conditions: [condition] },
      sortState: { rules: [] },
      fields: own,
    });
    const [{ operator, value }] = JSON.parse(filters!);
    return [operator, value];
  };
  // An untouched switch may have no stored value, so a comparison with false would pass it over.
  // Asking for "not true" finds both cases, and `neq` false turns into `eq` true.
  expect(asked(is('isPaid', 'eq', false))).toEqual(['neq', true]);
  expect(asked(is('isPaid', 'in', [false]))).toEqual(['neq', true]);
  expect(asked(is('isPaid', 'neq', false))).toEqual(['eq', true]);
  expect(asked(is('isPaid', 'eq', true))).toEqual(['eq', true]);
  const conditions = [is('rows.isDone', 'eq', false)];
  const values = { rows: [{ isDone: true }, {}, { isDone: false }] };
  expect([...itemsToShow(values, own, { logic: 'and', conditions })!]).toEqual([1, 2]);
});

test('a save sends what has changed, and nothing that the form has lost or that a reader may not see', () => {
  const old = record(1, { state: '1', from: 'a', to: 'b', gone: 5, contact: { phone: '1', lost: 2 } });
  const before = pickSchemaValues(schema, old);
  expect(before).toEqual({ state: '1', from: 'a', to: 'b', contact: { phone: '1' } });
  // `state` is in the old values but not in the new, so null is sent to clear it. `from` and
  // `contact` are equal by content and stay out.
  expect(changedValues(before, { from: 'a', to: 'c', contact: { phone: '1' } })).toEqual({ state: null, to: 'c' });
  const grouped: FormSchema = {
    type: 'object',
    properties: {
      contact: {
        type: 'object',
        properties: { phone: { type: 'string' }, since: { type: 'string', bind: 'place.since' } },
      },
      place: { type: 'object', properties: { city: { type: 'string' } } },
    },
  };
  // `since` is a field of `contact` but is stored under `place`, whose own fields name just
  // `city`. Picking by key alone would lose it, so its bound path is copied as well.
  const bound = { contact: { phone: '1' }, place: { city: 'a', since: '2026' } };
  expect(pickSchemaValues(grouped, record(1, bound))).toEqual(bound);
  const seen = applyFieldRights(schema, { 'items.quantity': 'hidden', state: 'readonly' });
  expect(fieldsOf(seen).map(({ path }) => path)).not.toContain('items.quantity');
  expect(seen.properties.state).toMatchObject({ readOnly: true });
});

test('of a list nothing shows where all its columns are hidden', () => {
  // `costs` has a single column, so hiding that hides the list. `items` still shows the names in
  // its nested `parts` and therefore stays.
  const seen = applyFieldRights(schema, { 'costs.price': 'hidden', 'items.quantity': 'hidden' });
  expect([seen.properties.costs?.hidden, seen.properties.items?.hidden]).toEqual([true, undefined]);
});

test('a hidden total still follows what its reader changes, and nothing else is made of it', () => {
  const formula = {
    dependencies: [{ source: 'lines[].amount', property: 'value', name: 'amount' }],
    fulfill: { state: { value: '{{ 1 }}', visible: true } },
  };
  // The second rule has no dependencies that could set it off again, so it is dropped. The first
  // keeps its dependencies and value but loses `visible`, which has no place on a field hidden by
  // rights.
  const total: FormField = { type: 'number', reactions: [formula, { fulfill: formula.fulfill }] as ReactionRule[] };
  const seen = applyFieldRights({ type: 'object', properties: { total } }, { total: 'hidden' });
  expect(seen.properties.total?.reactions).toEqual([{ ...formula, fulfill: { state: { value: '{{ 1 }}' } } }]);
});
