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
  expect(sheetNames(file)).toEqual(['abc', 'ABC(2)', 'History(2)']);
  const [[birthday, text] = []] = worksheetOf(file, 'abc', 1).data;
  expect([birthday, String(text).length]).toEqual([Date.UTC(1965, 2, 2), 32_767]);
});
