/*
 * Holds down the words that name a difference and the smaller inputs that may be tried. `run.mjs`
 * counts changes under these words, and takes a smaller input only if it still gives the same one.
 */
import { expect, test } from 'vitest';
import { differenceOf, smallerThan } from './kinds.mjs';

test.each([
  [8, 0, 'a number becomes 0'],
  ['1,499K', '1M', 'a number with a unit loses digits'],
  ['2026-01', null, 'a date becomes nothing'],
  [[['a', '2']], [['a', '#N/A']], 'a number becomes an error value'],
  [['a', 'b'], ['b', 'a'], 'another order'],
  [{ text: 1, rows: [1] }, { text: 1, rows: [1, 2] }, 'more entries in rows'],
  [{ rows: [{ name: 'a' }, {}] }, { rows: [{ name: 'a' }, { name: 'b' }] }, 'nothing becomes a text in rows.name'],
  [{ a: 1, b: [] }, { a: 1, b: [] }, undefined],
])('%j and %j: %s', (before, after, kind) => {
  // Equal values, as in the last row, must yield no kind.
  expect(differenceOf(before, after)?.kind).toBe(kind);
});

test('inputs become smaller member by member, and rows keep their columns', () => {
  const input = {
    sort: 'asc',
    cells: { A1: 'day' },
    rows: [
      ['a', 1],
      [null, 2],
    ],
  };
  const found = smallerThan(input).map((one) => JSON.stringify(one));
  expect(found).toContain('{"sort":"asc","rows":[["a",1],[null,2]]}');
  expect(found).toContain('{"sort":"asc","cells":{},"rows":[["a",1],[null,2]]}');
  expect(found).toContain('{"sort":"asc","cells":{"A1":"day"},"rows":[[null,2]]}');
  // A cell is emptied in its place: `["a",1]` becomes `["a",null]`, since a shorter row would no
  // longer fit its columns.
  expect(found).toContain('{"sort":"asc","cells":{"A1":"day"},"rows":[["a",null],[null,2]]}');
  expect(found.filter((one) => !one.includes('"sort"'))).toEqual([]);
});
