/*
 * Writes small workbooks and reads them back, and hands single days to `dateCell`, to pin down
 * what the limits of workbooks change.
 */
import { expect, test } from 'vitest';
import { dateCell, sheetNames, worksheetOf, writeWorkbook } from './workbooks';

test('a written workbook is one that every program opens', () => {
  const rows = [
    ['生日', '说明'],
    [dateCell('1965-03-02'), 'x'.repeat(40_000)],
  ];
  const file = writeWorkbook([
    ['abc', rows],
    ['ABC', []],
    ['History', []],
  ]);
  // "ABC" gives way because names are compared without case, "History" because Excel reserves it.
  expect(sheetNames(file)).toEqual(['abc', 'ABC(2)', 'History(2)']);
  const [[birthday, text] = []] = worksheetOf(file, 'abc', 1).data;
  expect([birthday, String(text).length]).toEqual([Date.UTC(1965, 2, 2), 32_767]);
});

test.each(['0001-01-01', '2026-02-30', '1899-12-31'])('no workbook makes another day of %s', (day) => {
  expect(dateCell(day)).toBe(day);
});

test('a day before 1900 is no number of milliseconds', () => {
  expect(dateCell(Date.UTC(1899, 11, 31))).toBe('1899-12-31');
});
