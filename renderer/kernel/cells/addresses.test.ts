/*
 * Pins how cells and ranges are read from text and written back, with rows and columns counted
 * from 0. Ranges are compared by name, so those tests rest on `rangeName` as well.
 */
import { expect, test } from 'vitest';
import { columnIndex, columnName, intersection, parseCell, parseRange, rangeName } from './addresses';

test('columns are named without gaps or repeats', () => {
  // The places where names grow longer: 26 of one letter end at 25, 676 of two at 701, 17576 of
  // three at 18277.
  expect([0, 25, 26, 51, 52, 701, 702, 18277, 18278].map(columnName)).toEqual([
    'A',
    'Z',
    'AA',
    'AZ',
    'BA',
    'ZZ',
    'AAA',
    'ZZZ',
    'AAAA',
  ]);
  for (let column = 0; column < 20000; column++) expect(columnIndex(columnName(column))).toBe(column);
});

test.each([
  ['B3', 2, 1],
  [' $b$3 ', 2, 1],
  ['AA1048576', 1048575, 26],
])('"%s" is a cell', (text, row, col) => {
  expect(parseCell(text)).toEqual({ row, col });
});

// 'B03' fails by its leading zero, 'ABCDE1' by a fifth letter.
test.each(['', 'B', '3', 'B0', 'B03', 'B3C', 'B-3', 'A1:B2', 'ABCDE1', 'Sheet1!A1'])('"%s" is no cell', (text) => {
  expect(parseCell(text)).toBeUndefined();
});

test.each([
  ['A1:B2', 'A1:B2'],
  ['d9:$A$3', 'A3:D9'],
  ['A9:D3', 'A3:D9'],
  ['C4', 'C4:C4'],
  ['A1:', undefined],
  ['A:C', undefined],
])('the range "%s" is %s', (text, name) => {
  const range = parseRange(text);
  expect(range && rangeName(range)).toBe(name);
});

test('ranges that only touch at an edge share nothing', () => {
  const meet = (one: string, other: string) => {
    const common = intersection(parseRange(one)!, parseRange(other)!);
    return common && rangeName(common);
  };
  expect(meet('A1:C3', 'B2:E9')).toBe('B2:C3');
  expect(meet('A1:C3', 'C3')).toBe('C3:C3');
  // The common columns would run from 3 to 2, which is no range.
  expect(meet('A1:C3', 'D1:D3')).toBeUndefined();
});
