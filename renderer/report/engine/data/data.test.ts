/*
 * Checks the data steps of the report engine on small frames with results written out by hand:
 * finding sources, aggregating, grouping, filtering, joining, sorting and ordering trees. Raw
 * records become frames first, pass through the function under test, and are read back as column
 * values or as lines of text. Frames declared between the tests are shared by those below them, so
 * a changed record shifts the expected results of several cases. Only the test of dates alters
 * global state, the clock and the time zone, and a hook restores both.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { GroupFilter, RawRows } from '../../../contracts/reportTemplate';
import type { CellValue } from '../../../contracts/sheet';
import { table } from '../fixtures/sketch';
import type { SheetModel } from '../read/model';
import { aggregateGroups } from './aggregate';
import { filterRows } from './filter';
import { groupBy } from './group';
import { performJoin, unionAllSources } from './join';
import { sortRows } from './sort';
import { DataStore, ReadonlyDataFrame, resolve } from './store';
import { treeDfsReorder } from './tree';

const frameOf = (rows: RawRows) => ReadonlyDataFrame.of(rows);
/**
 * An undefined value becomes a record without the field, not a field that holds undefined, so
 * tests can tell a missing field from null.
 */
const valuesOf = (values: CellValue[]) => frameOf(values.map((value) => (value === undefined ? {} : { value })));
/**
 * Joins the chosen fields of each row into one line. A dash stands for null, for undefined and for
 * a field that the frame lacks, so these three look the same in the expected lines.
 */
const rowsOf = (frame: ReadonlyDataFrame, ...fields: string[]) =>
  Array.from({ length: frame.rowCount }, (_, row) =>
    fields.map((field) => frame.find(field)?.at(row) ?? '-').join(' '),
  );

test('a source is found by its name, its reference and its id', () => {
  const model = {
    dataSources: [
      { name: 'orders', sourceRef: 'ds_17', id: 'x' },
      { name: 'lost', sourceRef: 'lost' },
      { name: 'copy', sourceRef: 'orders' },
    ],
  } as unknown as SheetModel;
  // Raw rows exist under ds_17 and copy only. The first source is reached through its reference
  // and then answers to all three of its names; the one called lost has no rows under any name, so
  // it gets no entry and reading it throws.
  const store = resolve(model, { ds_17: [{ a: 1 }], copy: [] }, {});
  expect(store.sourceIds).toEqual(['orders', 'ds_17', 'x', 'copy']);
  expect(store.get('orders')).toBe(store.get('x'));
  expect(() => store.get('lost')).toThrow('DataSource "lost" not found in store');
  expect(() => resolve({ ...model, parameters: [] }, {}, 'text')).toThrow();
});

const mixed = [3, '', null, 'x'];
// Averages divide by all rows: for the mixed values (3 + 0 + 0 + 0) / 4 = 0.75, and a missing
// value beside 4 gives 2. The minimum takes null as 0 but passes over a missing value. Text with
// leading zeros is no amount, so 12 + 1399.48 + 1 = 1412.48 leaves out 007. Without a single
// number the first value stands in, or for min and max of dates the extreme one.
test.each<[CellValue[], Record<string, CellValue>]>([
  [mixed, { count: 4, counta: 2, distinctcount: 4, first: 3, sum: 3, max: 3, min: 0, avg: 0.75 }],
  [['x', 'y'], { sum: 'x', avg: 'x', max: 'x', min: 'x', COUNTNOTEMPTY: 2 }],
  [[], { count: 0, distinctcount: 0, first: '', sum: '', avg: '', max: '', min: '' }],
  [[undefined, 4], { sum: 4, min: 4, avg: 2 }],
  [[0.1, 0.2], { sum: 0.3, SUM: 0.3, '': 0.3, nonsense: 0.3 }],
  [[' 12 ', '1,399.48', '007', true], { sum: 1412.48 }],
  [[1, 2, 'x', null], { mean: 1.5, dcount: 3, tail: null, sumEmpty: 3 }],
  [['12.50', '7.50', null], { sum: 20, mean: 10, meanEmpty: 10 }],
  [['2024-03-01', '2024-05-01', '2024-01-05'], { max: '2024-05-01', min: '2024-01-05', sum: '2024-03-01' }],
  [[null, null], { sumEmpty: null, sum: '' }],
])('the aggregates of %j', (values, expected) => {
  const frame = valuesOf(values);
  const column = frame.column('value');
  // Grouping by no fields puts all rows into one group, and there is one even for an empty frame;
  // its result is at index 0.
  const found = Object.keys(expected).map((name) => [name, aggregateGroups(column, groupBy(frame, []), name)[0]]);
  expect(Object.fromEntries(found)).toEqual(expected);
});

test('groups take 1 and "1" as one, and all that is empty too', () => {
  const frame = valuesOf([1, '1', null, '', undefined, 'a']);
  const { count, of } = groupBy(frame, [{ field: 'value' }]);
  // The first number is the count of groups, the rest give the group of each row: 1 and "1" share
  // group 0, the three empty values group 1, and "a" has group 2.
  expect([count, ...of]).toEqual([3, 0, 0, 1, 1, 1, 2]);
  expect(groupBy(valuesOf([]), []).count).toBe(1);
});

const amounts = frameOf([50, '150', null, undefined, 0, 'abc', 1].map((amount) => ({ amount })));
// Simple conditions are strict about types in a list: "1" does not match the number 1. Equality
// with 0 does not take in null. A list operator without a list, and an operator without a rule,
// let all rows pass instead of none.
test.each<[object, CellValue[]]>([
  [{ operator: 'gt', value: 100 }, ['150']],
  [{ operator: 'eq', value: 0 }, [0]],
  [{ operator: '!=', value: 0 }, [50, '150', null, undefined, 'abc', 1]],
  [{ operator: 'in', value: ['150', '1'] }, ['150']],
  [{ operator: 'in', value: 'x' }, [50, '150', null, undefined, 0, 'abc', 1]],
  [{ operator: 'contains', value: 'b' }, ['abc']],
  [{ operator: 'like', value: 'b' }, [50, '150', null, undefined, 0, 'abc', 1]],
])('the simple condition %j', (condition, expected) => {
  const filter = { field: 'amount', ...condition } as GroupFilter;
  const found = filterRows(amounts, filter);
  expect([...found.column('amount')!.values]).toEqual(expected);
  // The same condition in a list and under params, given as two filters, must leave as many rows
  // as it does alone.
  expect(filterRows(amounts, [filter] as GroupFilter, { params: [filter] } as GroupFilter).rowCount).toBe(
    expected.length,
  );
});

// The meaning of a type depends on the data type: 7 excludes a text in one case and asks for
// emptiness in another. Numeric comparisons read null as 0, yet drop rows whose value is undefined
// or no number.
test.each<[string, object, CellValue[]]>([
  ['text is', { type: 1, value: '50' }, [50]],
  ['text contains nothing', { type: 7, value: '5', data_type: 3 }, [null, undefined, 0, 'abc', 1]],
  ['empty', { type: 7, data_type: 2 }, [null, undefined]],
  ['less: what is empty reads as 0', { type: 5, value: 5, data_type: 'number' }, [null, 0, 1]],
  ['not equal', { type: 2, value: 1, data_type: 7 }, [50, '150', null, 0]],
  ['an unknown type is a number', { type: '4', value: '50', data_type: 'abc' }, [50, '150']],
])('a stored condition: %s', (_, condition, expected) => {
  const stored = { column: 'orders.amount', ...condition };
  // One condition in three wrappings: a list of groups, a group within a group, and a bare list.
  // All must give the same rows.
  const found = [[{ params: [stored] }], { logic: 1, params: [{ params: [stored] }] }, [stored]].map((filter) =>
    filterRows(amounts, filter as GroupFilter)
      .column('amount')!
      .values.slice(),
  );
  expect(found).toEqual([expected, expected, expected]);
});

test('conditions join from left to right, and the reader can only narrow what the template lets pass', () => {
  const bits = frameOf([0, 1, 2, 3, 4, 5, 6, 7].map((n) => ({ n, a: n & 4 && 1, b: n & 2 && 1, c: n & 1 })));
  const is = (column: string, logic?: number) => ({ column, type: 1, value: '1', logic });
  const passing = (...filters: GroupFilter[]) => [...filterRows(bits, ...filters).column('n')!.values];
  // (a or b) and c leaves 3, 5 and 7. Were "and" to bind more tightly, 4 and 6 would pass as well.
  expect(passing([{ params: [is('a', 2), is('b')] }, { logic: 1, params: [is('c')] }])).toEqual([3, 5, 7]);
  expect(passing({ logic: 2, params: [{ params: [is('a')] }, { params: [is('b')] }] })).toEqual([2, 3, 4, 5, 6, 7]);
  // Separate filters are each worked out before they are combined: a and (b or c) gives 5, 6, 7.
  // In one running chain the "or" would let 1 and 3 back in.
  expect(passing([{ params: [is('a')] }], [{ params: [is('b', 2), is('c')] }])).toEqual([5, 6, 7]);
  expect(passing([{ params: [] }])).toHaveLength(8);
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

test.each(['America/Los_Angeles', 'UTC', 'Asia/Shanghai'])('"is today" holds for all of today in %s', (zone) => {
  // The zone has to be set before the clock, because the date below is built from local parts. At
  // 23:30 in Los Angeles it is already April 1 in UTC, so a filter that took today from UTC would
  // fail there.
  vi.stubEnv('TZ', zone);
  vi.useFakeTimers({ now: new Date(2026, 2, 31, 23, 30) });
  // The number is midnight UTC of March 31, which is still March 30 in Los Angeles. It counts as
  // today in all three zones, so its day must be read in UTC while today is local.
  const days = valuesOf(['2026-03-30', '2026-03-31', '2026-03-31 14:05:00', '2026-04-01', Date.UTC(2026, 2, 31), 'x']);
  const today = (type: number) =>
    filterRows(days, [{ params: [{ column: 'value', type, value: '$(1)', data_type: 1 }] }]).rowCount;
  expect([today(1), today(3), today(6)]).toEqual([3, 1, 4]);
});

const orders = table(`
  customer amount name
  1        10     first
  2        20     second
  3        30     third
  -        40     blank
`);
const customers = table(`
  id name  city
  1  Ann   Aden
  1  Anna  Bari
  2  Bo    Cork
  4  Cy    Dover
`);

test.each([
  ['left', ['10 first Ann Aden', '10 first Anna Bari', '20 second Bo Cork', '30 third - -', '40 blank - -']],
  ['inner', ['10 first Ann Aden', '10 first Anna Bari', '20 second Bo Cork']],
  [
    'full',
    ['10 first Ann Aden', '10 first Anna Bari', '20 second Bo Cork', '30 third - -', '40 blank - -', '- Cy Cy Dover'],
  ],
])('a %s join', (joinType, expected) => {
  const store = new DataStore([['customers', frameOf(customers)]]);
  const on = { local: 'customer', foreign: 'id' };
  // The second relation names a source that the store lacks and the third has no local field. Both
  // are passed over; if the inner join matched against them, no row would be left.
  const relations = [
    { source: 'customers', on },
    { source: 'lost', on },
    { source: 'customers', on: { local: '', foreign: 'id' } },
  ];
  const joined = performJoin({ mainSource: 'orders', joinType, relations }, frameOf(orders), store);
  // Both have a name: alone it is the order's, and with its source before it the customer's.
  expect(rowsOf(joined, 'amount', 'name', 'customers.name', 'city')).toEqual(expected);
});

test('what only the related source has counts for none of the main one, though their fields have one name', () => {
  const store = new DataStore([['budget', frameOf(table('region amount\nEast 100\nWest 200'))]]);
  const relations = [{ source: 'budget', on: { local: 'region', foreign: 'region' } }];
  const main = frameOf(table('region amount\nEast 1'));
  const joined = performJoin({ mainSource: 'orders', joinType: 'full', relations }, main, store);
  const shown = [
    joined.column('region', 'orders'),
    joined.column('amount', 'orders'),
    joined.column('amount', 'budget'),
  ];
  // The key is filled in from the related source for the unmatched West, but the amount is not:
  // taking 200 there would add budget to the total of orders.
  expect(shown.map((column) => column!.values)).toEqual([
    ['East', 'West'],
    [1, undefined],
    [100, 200],
  ]);
});

test('a second relation joins on a field that the first has brought, and all fields of a key must agree', () => {
  const store = new DataStore([
    ['customers', frameOf(customers)],
    ['cities', frameOf(table('city name country\nAden Ann Yemen\nAden Bo nowhere\nCork Bo Ireland'))],
  ]);
  // The second relation needs the city that the first one brings, so their order matters. The name
  // must carry its source, as the plain one is that of the order. Matching on a single field of
  // the key would let the country "nowhere" in.
  const relations = [
    { source: 'customers', on: { local: 'customer', foreign: 'id' } },
    {
      source: 'cities',
      onFields: [
        { local: 'city', foreign: 'city' },
        { local: 'customers.name', foreign: 'name' },
      ],
    },
  ];
  const joined = performJoin({ mainSource: 'orders', relations }, frameOf(orders), store);
  expect(rowsOf(joined, 'amount', 'country')).toEqual(['10 Yemen', '10 -', '20 Ireland', '30 -', '40 -']);
});

test('sources without a join follow one another', () => {
  const store = new DataStore([['b', frameOf(table('x z\n3 4'))]]);
  const sources = ['a', 'b', 'lost', 'b'].map((source) => ({ source }));
  // The repeated source adds its rows once, the unknown one adds none, and fields that a source
  // lacks stay empty.
  expect(rowsOf(unionAllSources(sources, 'a', frameOf(table('x y\n1 2')), store), 'x', 'y', 'z')).toEqual([
    '1 2 -',
    '3 - 4',
  ]);
});

const sales = frameOf(table('region product amount\nB y 5\nA y 10\nA x 9\nB x 7\nA x 1'));
const dimensions = [
  { field: 'region', source: 's' },
  { field: 'product', source: 's' },
];
// Rows with equal keys keep their source order, so 9 stays before 1. The measure rule finds its
// field despite the prefix and the suffix, and sorts only inside a region. Beside a dimension rule
// it has no effect, and the product still sorts upwards.
test.each([
  ['its dimensions', [], ['A x 9', 'A x 1', 'A y 10', 'B x 7', 'B y 5']],
  [
    'a measure within the outer one',
    [{ field: 's.amount_B3', direction: 'desc' }],
    ['A y 10', 'A x 9', 'A x 1', 'B x 7', 'B y 5'],
  ],
  [
    'a dimension, which leaves no room for a measure',
    [{ field: 'region', direction: 'desc' }, { field: 'amount' }],
    ['B x 7', 'B y 5', 'A x 9', 'A x 1', 'A y 10'],
  ],
] as const)('rows are sorted by %s', (_, rules, expected) => {
  expect(rowsOf(sortRows(sales, dimensions, rules), 'region', 'product', 'amount')).toEqual(expected);
});

test('values sort as people expect, and rows in order stay what they are', () => {
  const frame = valuesOf(['b', 10, null, '9', 'a', '', 2]);
  const sorted = sortRows(frame, [{ field: 'value', source: '' }]);
  // Empty values come first, then numbers with "9" compared as 9, then texts. Sorting again must
  // return the very same frame, not an equal copy.
  expect(sorted.column('value')!.values).toEqual([null, '', 2, '9', 10, 'a', 'b']);
  expect(sortRows(sorted, [{ field: 'value', source: '' }])).toBe(sorted);
});

test('a tree puts each row behind its parent, however deep, and ends where parents go in a circle', () => {
  const treeOf = (rows: [unknown, unknown][]) => {
    const tree = treeDfsReorder(frameOf(rows.map(([id, parent]) => ({ id, parent })) as RawRows), 'id', 'parent');
    return rowsOf(tree, 'id', '__depth', '__descendants');
  };
  // An unknown parent such as 99 makes a row a root. Of two rows with one id the first gets the
  // children, so the later "1" under 4 has no descendants. The numbers are the depth from 0 and
  // the count of all rows below.
  expect(
    treeOf([
      [1, ''],
      [4, 99],
      [3, 2],
      [2, 1],
      ['1', 4],
    ]),
  ).toEqual(['1 0 2', '2 1 1', '3 2 0', '4 0 1', '1 1 0']);
  // A row that is its own parent is a plain root. A circle is entered at its first row, after the
  // real roots, and each of its rows appears once.
  expect(
    treeOf([
      ['a', 'b'],
      ['b', 'a'],
      ['c', 'c'],
    ]),
  ).toEqual(['c 0 0', 'a 0 1', 'b 1 0']);
  // A single chain of 50,000 levels, where a walk that calls itself for each level would be likely
  // to exhaust the stack.
  const chain = treeOf(Array.from({ length: 50_000 }, (_, id) => [id, id - 1]));
  expect([chain.length, chain.at(-1)]).toEqual([50_000, '49999 49999 0']);
});

test('a few rows of many are in the same order as among all', () => {
  const all = ReadonlyDataFrame.of(Array.from({ length: 200 }, (_, row) => ({ name: `n${(row * 37) % 100}`, row })));
  // What was sorted once knows the order of all its values.
  sortRows(all, [{ field: 'name', source: '' }]);
  // Rows 3 and 103 are both n11, since 3 * 37 and 103 * 37 leave 11 after division by 100. They
  // keep their order in both directions, so descending is not simply ascending reversed.
  const few = all.take(Int32Array.of(3, 0, 103, 9));
  const order = (sort: 'asc' | 'desc') => sortRows(few, [{ field: 'name', source: '', sort }]).column('row')!.values;
  expect([order('asc'), order('desc')]).toEqual([
    [0, 3, 103, 9],
    [9, 3, 103, 0],
  ]);
});
