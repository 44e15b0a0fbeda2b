/*
 * Checks query values by the rows they leave, not by the shape of the filters made from them. Each
 * case of the table goes through columnFilter, transformFilterParams and resolve_conditions, and
 * then queries one small shared frame. A separate test covers parameters taken from the page's
 * address, where periods are rewritten before a dataset is asked.
 */
import { expect, test } from 'vitest';
import { resolve_conditions } from '../../../charts/core/data/conditions';
import { transformFilterParams } from '../../../charts/core/data/FilterContext';
import type { QueryParamValue } from '../../../contracts/query';
import { DataFrame } from '../../../kernel/frame/DataFrame';
import { columnFilter, withAddress } from './parameters';

/**
 * The rows sit on the edges that the cases probe: two spellings of one name, a last half minute of
 * March, the first moment of April, and a row of empty values.
 */
const rows: unknown[][] = [
  ['Ash', 5, '2024-03-01 08:00:00'],
  ['ash', 10, '2024-03-31 23:59:30'],
  ['Birch', 20, '2024-04-01 00:00:00'],
  ['', null, ''],
];
const df = new DataFrame(
  rows.map((row, place) => [...row, place]),
  { columns: ['name', 'amount', 'day', 'place'] },
);

/**
 * Gives the places of the rows that remain. The place was added to each row as its last cell,
 * hence at(-1). Without a condition the whole frame counts as left.
 */
function left(given: Omit<QueryParamValue, 'type'>): unknown[] {
  const condition = transformFilterParams(columnFilter({ ...given, type: 1 } as QueryParamValue));
  return (condition ? df.query(resolve_conditions({ df }, condition)) : df).$data.map((row) => row.at(-1));
}

const [TEXT, NUMBER, DATE] = [3, 2, 1];

// Expected numbers are places in the rows above. A period as an end covers all of itself: 23:59
// still takes in 23:59:30. Range type 2 leaves out both ends, so 5 to 20 keeps only 10, and type 4
// leaves out just the last. Texts compare by character code, which is why B to a holds Birch but
// neither Ash nor ash.
test.each<[string, Omit<QueryParamValue, 'type'>, number[]]>([
  ['one choice', { name: 'name', value: 'Ash', valueType: TEXT, styleType: '1' }, [0]],
  ['one choice in any case', { name: 'name', value: 'Ash', valueType: TEXT, styleType: '1', ignoreCase: 1 }, [0, 1]],
  ['several', { name: 'name', value: ['ash', 'Birch'], valueType: TEXT, styleType: '2' }, [1, 2]],
  ['a number as a text', { name: 'amount', value: ['5', '20'], valueType: NUMBER, styleType: '4' }, [0, 2]],
  ['a text', { name: 'name', value: 's', valueType: TEXT, styleType: '10', conditionType: 2 }, [0, 1]],
  ['at least', { name: 'amount', value: { start: '10' }, valueType: NUMBER, styleType: '7' }, [1, 2]],
  [
    'between',
    { name: 'amount', value: { start: '5', end: '20' }, valueType: NUMBER, styleType: '7', rangeType: 2 },
    [1],
  ],
  [
    'texts from one to another',
    { name: 'name', value: { start: 'B', end: 'a' }, valueType: TEXT, styleType: '11' },
    [2],
  ],
  ['days', { name: 'day', value: ['20240301', '20240331'], valueType: DATE, styleType: '9' }, [0, 1]],
  [
    'days without the last',
    { name: 'day', value: ['2024-03-01', '2024-03-31'], valueType: DATE, styleType: '9', rangeType: 4 },
    [0],
  ],
  ['months', { name: 'day', value: ['2024年03月', '2024年03月'], valueType: DATE, styleType: '9' }, [0, 1]],
  [
    'minutes',
    { name: 'day', value: ['2024-03-01 08:00', '2024-03-31 23:59'], valueType: DATE, styleType: '9' },
    [0, 1],
  ],
  [
    'what lies between two minutes',
    { name: 'day', value: ['2024-03-01 08:00', '2024-03-31 23:59'], valueType: DATE, styleType: '9', rangeType: 2 },
    [],
  ],
  ['one minute', { name: 'day', value: '2024-03-31 23:59', valueType: DATE, styleType: '8' }, [1]],
  ['one month', { name: 'day', value: '2024/04', valueType: DATE, styleType: '8' }, [2]],
  ['nothing', { name: 'name', value: '', valueType: TEXT, styleType: '10' }, [0, 1, 2, 3]],
  ['an open range', { name: 'amount', value: null, valueType: NUMBER, styleType: '7' }, [0, 1, 2, 3]],
])('a query for %s', (_name, given, expected) => {
  expect(left(given)).toEqual(expected);
});

test('a dataset is asked for an hour in words that it knows, with both ends where it takes two, and for all chosen months', () => {
  const [hour, months] = ['2026-01-05 10:00,2026-01-05 10:59', '2026-04,2026-05,2026-06'];
  // The region parameter comes first in the result, as parameters already there precede those of
  // the address; slice(1) drops it.
  const asked = (address: Record<string, string>) =>
    withAddress([{ name: 'region', value: 'East' }], address, []).slice(1);
  expect(asked({ at: hour, months })).toEqual([
    { name: 'at', value: '2026-01-05 10:00' },
    { name: 'months', value: months },
  ]);
  // The ends are compared as strings. An end of 10:59 would sort before 10:59:30 and fail, so the
  // upper end has to reach past the bare minute.
  const [from, to] = asked({ from: hour, to: hour }).map(({ value }) => String(value));
  for (const moment of ['2026-01-05 10:00', '2026-01-05 10:59:30']) expect(from! <= moment && moment <= to!).toBe(true);
});
