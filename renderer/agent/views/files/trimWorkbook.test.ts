/*
 * Checks on short XML strings where trimSheet cuts a sheet, for a budget of cells and a least
 * number of rows.
 */
import { expect, test } from 'vitest';
import { trimSheet } from './trimWorkbook';

test('a long sheet keeps the rows that are shown, its length and its merges', () => {
  const row = (number: number) => `<row r="${number}"><c r="A${number}"/><c r="B${number}"/></row>`;
  const sheet = (rows: string) => `<sheetData>${rows}</sheetData><mergeCells/>`;
  const rows = [1, 2, 3, 4].map(row);
  // Two rows use up the four cells, so the third starts the cut and only an empty row 4 follows.
  expect(trimSheet(sheet(rows.join('')), 4, 1)).toBe(sheet(`${row(1)}${row(2)}<row r="4"/>`));
  expect(trimSheet(sheet(rows.join('')), 8, 1)).toBe(sheet(rows.join('')));
  expect(trimSheet(sheet(rows.join('')), 1, 3)).toBe(sheet(`${rows.slice(0, 3).join('')}<row r="4"/>`));
});
