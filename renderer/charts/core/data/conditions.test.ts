/*
 * Checks how filter conditions judge single cells and how their results join into the rows of a
 * frame. The first tables put one condition at a time to chosen cells through conditionTest. The
 * later tests run conditions, groups and trees over small frames and compare row positions, counts
 * or whole masks. The last ones cover the two filter passes, the mode that a pair of flags
 * resolves to, and the tree that filter parameters become. Relative dates depend on the current
 * day, so each test runs under a fixed clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DataFrame } from '../../../kernel/frame/DataFrame';
import type { FieldType, FilterCondition } from '../../contracts';
import {
  conditionTest,
  control_resolve_conditions,
  filter_results,
  resolve_condition,
  resolve_conditions,
} from './conditions';
import { resolveTriggerMode, transformFilterParams } from './FilterContext';

beforeEach(() => {
  // Months count from zero, so this is noon of March 5, 2024 in local time. The case 'today'
  // passes only because its relative date then falls on the day of its cell, 2024-03-05 08:00.
  vi.useFakeTimers({ now: new Date(2024, 2, 5, 12) });
});
afterEach(() => void vi.useRealTimers());

/**
 * The table below names cells by position, so a cell put in anywhere but at the end shifts its
 * expected numbers. Each list ends with an empty text and null and also mixes kinds: 'soon' among
 * the dates, 'abc' among the numbers, 12 and 0 among the texts.
 */
const cells: Record<FieldType, unknown[]> = {
  1: ['2024-03-04 23:59:59', '2024-03-05', '2024-03-05 14:00', '2024/3/6', 'soon', '', null],
  2: [1, 2, '2', 3, 'abc', '', null],
  3: ['abcab', 'ab', 'b', 12, 0, '', null],
};

/** The positions of the cells that pass. */
test.each<[FieldType, unknown, Record<number, number[]>]>([
  [
    1,
    '2024-03-05',
    { 1: [1, 2], 2: [0, 3, 4, 5, 6], 3: [3], 4: [1, 2, 3], 5: [0], 6: [0, 1, 2], 7: [5, 6], 8: [0, 1, 2, 3, 4] },
  ],
  [
    2,
    '2',
    { 1: [1, 2], 2: [0, 3, 4, 5, 6], 3: [3], 4: [1, 2, 3], 5: [0], 6: [0, 1, 2], 7: [5, 6], 8: [0, 1, 2, 3, 4] },
  ],
  [
    3,
    'ab',
    {
      1: [1],
      2: [0, 1],
      3: [4, 5, 6],
      4: [0, 1],
      5: [0, 1],
      6: [0, 2, 3, 4, 5, 6],
      7: [2, 3, 4, 5, 6],
      8: [0, 1, 2, 3],
      9: [2, 3, 4, 5, 6],
      10: [2, 3, 4, 5, 6],
    },
  ],
])('conditions of data type %s', (data_type, value, expected) => {
  // Collects positions rather than cells, since 2 and '2' or '' and null would be hard to tell
  // apart in a failure. With dates and code 3 only position 3 remains: 2024/3/6 is later than the
  // expected day, while 'soon' reads as NaN and is neither later nor earlier.
  const passing = (type: number) => {
    const test = conditionTest({ type, value, data_type });
    return cells[data_type].flatMap((cell, position) => (test(cell) ? [position] : []));
  };
  expect(Object.fromEntries(Object.keys(expected).map((type) => [type, passing(Number(type))]))).toEqual(expected);
  // A code that none of the three data types knows lets no cell pass, not even an empty one.
  expect(passing(11)).toEqual([]);
});

// Each case gives a title, the condition, one cell and the outcome. Precision follows the way the
// expected date is written: '2024-03-05 14:00' cuts the cell 14:00:59 down to its minute and so
// equals it, and '2024-03' equals any day of March. The two long ids would be the same once read
// as numbers, so they have to be compared as texts. An unknown relative date compares with NaN,
// and then not even "differs" holds.
test.each<[string, FilterCondition, unknown, boolean]>([
  ['a number as text', { type: 1, value: ' 12 ', data_type: 3 }, 12, true],
  ['every text contains nothing', { type: 2, value: '', data_type: 3 }, 'x', true],
  ['a missing value has no text', { type: 2, value: 'nul', data_type: 3 }, null, false],
  ['a day written in another way', { type: 1, value: '2024-03-05', data_type: 3 }, '2024/3/5', true],
  ['not that day', { type: 6, value: '2024-03-05', data_type: 3 }, '2024/3/5', false],
  ['texts that contain a day', { type: 2, value: '2024-01-01', data_type: 3 }, 'on 2024-01-01', true],
  ['texts that do not', { type: 2, value: '2024-01-01', data_type: 3 }, '2024-01-02', false],
  ['a name with a year', { type: 1, value: 'Marketing 2024', data_type: 3 }, 'March 5, 2024', false],
  ['ids longer than numbers', { type: 1, value: '12345678901234567890', data_type: 2 }, '12345678901234567891', false],
  ['no type means a date', { type: '5', value: '2024-03-05' }, '2024-03-04', true],
  ['today', { type: 1, date_type: 2, date_dynamic_value: '$(1)', data_type: 1 }, '2024-03-05 08:00', true],
  [
    'an unknown relative date',
    { type: 6, date_type: 2, date_dynamic_value: '$(99)', data_type: 1 },
    '2024-03-05',
    false,
  ],
  ['a fixed date', { type: 3, date_type: 1, date_value: '2024-03-05', data_type: 1 }, '2024-03-06', true],
  ['a minute', { type: 1, value: '2024-03-05 14:00', data_type: 1 }, '2024-03-05 14:00:59', true],
  ['a month', { type: 1, value: '2024-03', data_type: 1 }, '2024-03-31', true],
  ['a moment', { type: 1, value: '2024-03-05 08:00', data_type: 1 }, '2024-03-05 09:00', false],
])('%s', (_, condition, cell, passes) => {
  expect(conditionTest(condition)(cell)).toBe(passes);
});

/**
 * The rows count from 0 to 7 in binary, so every combination of the three columns occurs once and
 * a row number tells which hold. Column a is above zero in rows 4 to 7, b in 2, 3, 6 and 7, c in
 * 1, 3, 5 and 7.
 */
const df = new DataFrame(
  [0, 1, 2, 3, 4, 5, 6, 7].map((bits) => [bits & 4, bits & 2, bits & 1]),
  { columns: ['a', 'b', 'c'] },
);
/**
 * Code 3 asks for more than the value, here more than 0, so it passes where the bit of the column
 * is set.
 */
const holds = (column: string, logic?: number): FilterCondition => ({ column, type: 3, value: 0, data_type: 2, logic });
const OR = 2;

test('conditions join from left to right by the one before, groups by their own logic', () => {
  const rows = (...groups: { logic?: number; params: FilterCondition[] }[]) =>
    control_resolve_conditions({ df, condition: { params: groups } }).$data.flatMap((passes, row) =>
      passes ? [row] : [],
    );
  // The logic of a condition joins it to the next one: (a or b) and c. Rows 2 to 7 pass the first
  // part, and c leaves 3, 5 and 7. The OR on c has nothing after it to join.
  expect(rows({ params: [holds('a', OR), holds('b'), holds('c', OR)] })).toEqual([3, 5, 7]);
  // A group's logic joins it to what stands before it, so the OR of the first group has no effect
  // and the result is a and b. In the next case the OR of the second group gives (a or b) and c;
  // binding the last two first would also let rows 4 and 6 pass.
  expect(rows({ logic: OR, params: [holds('a')] }, { params: [holds('b')] })).toEqual([6, 7]);
  expect(rows({ params: [holds('a')] }, { logic: OR, params: [holds('b')] }, { params: [holds('c')] })).toEqual([
    3, 5, 7,
  ]);
  // Here nothing to test means no row, unlike an empty AND tree in resolve_conditions below.
  expect(rows({ params: [] })).toEqual([]);
  expect(rows()).toEqual([]);
});

test('the members of a tree join by the logic of their group', () => {
  const count = (tree: Parameters<typeof resolve_conditions>[1]) =>
    resolve_conditions({ df }, tree).$data.filter(Boolean).length;
  // a and (b or c) holds for rows 5, 6 and 7. An empty OR holds for no row, while an empty group
  // without a logic counts as AND and holds for all eight.
  expect(count({ logic: 1, params: [holds('a'), { logic: OR, params: [holds('b'), holds('c')] }] })).toBe(3);
  expect(count({ logic: OR, params: [] })).toBe(0);
  expect(count({ params: [] })).toBe(8);
});

test.each([
  [2, [1, '2', '', 'abc', '12345678901234567890']],
  [3, ['1', 'abc', '', null, '2024-03-05']],
] as const)('many alternatives of type %i leave the rows that one of them leaves', (data_type, chosen) => {
  // The last two ids differ in one digit that a number can't hold, so a lookup by number would
  // wrongly let both pass.
  const cells = [1, '1', 2, '2', '', null, 'abc', '2024/3/5', '12345678901234567890', '12345678901234567891'];
  const frame = DataFrame.ofColumns([['a', cells]]);
  const conditions = chosen.map((value) => ({ column: 'a', type: 1, data_type, value }));
  const rows = (params: typeof conditions) => resolve_conditions({ df: frame }, { logic: OR, params }).$data;
  // The first ones alone can be looked up; with the last one each has to be tried.
  for (const count of [4, 5]) {
    const some = conditions.slice(0, count);
    // Repeating the conditions up to 30 passes the limit of 20 from which a lookup is considered,
    // while the short list is tried one by one. Repeats change nothing among alternatives, so both
    // ways must give the same rows.
    expect(rows(Array.from({ length: 30 }, (_, place) => some[place % count]!))).toEqual(rows(some));
  }
});

test('a condition on an unknown column holds for no row', () => {
  expect(resolve_condition(df, holds('x')).$data).toEqual(new Array(8).fill(false));
});

test('a filter without conditions keeps every row, one for the other pass too', () => {
  const filter = { uuid: 'u', name: 'a', conditions: [{ params: [holds('a')] }] };
  // toBe asks for the very same frame: with no condition left to apply, no new one is built.
  expect(filter_results({ df, filters: [{ ...filter, conditions: [] }], type: 0 })).toBe(df);
  expect(filter_results({ df, filters: [filter], type: 1 })).toBe(df);
  // Four rows remain, a being set in rows 4 to 7. So this aggregate still counts as looking at
  // single rows, and the condition is put to the plain column a instead of to a name with an
  // aggregation.
  expect(filter_results({ df, filters: [{ ...filter, aggregate: 7 }], type: 0 }).size).toBe(4);
});

// A true first flag wins over any second one. With false, a missing second flag differs from null:
// the first means 'refresh', the second 'init'.
test.each<[unknown, unknown, string]>([
  [undefined, undefined, 'init'],
  [true, 'reset', 'filter'],
  [false, undefined, 'refresh'],
  [false, null, 'init'],
  ['refresh', 'refresh', 'refresh'],
  [undefined, 'reset', 'reset'],
  [undefined, true, 'search'],
  ['searchPanel', 'searchPanel', 'searchPanel'],
])('the flags %s and %s mean %s', (isFilter, isSearch, mode) => {
  expect(resolveTriggerMode(isFilter, isSearch)).toBe(mode);
});

test('several values of a parameter are alternatives', () => {
  const condition = (value: string) => ({ column: 'city', value, data_type: 3, type: 1 });
  // Each parameter becomes a group of its own. Its values are joined by 2, OR, and the groups by
  // 1, AND.
  expect(transformFilterParams([{ name: 'city', value: ['A', 'B'], data_type: 3 }])).toEqual({
    logic: 1,
    params: [{ logic: 2, params: [condition('A'), condition('B')] }],
  });
  expect(transformFilterParams([])).toBeNull();
});
