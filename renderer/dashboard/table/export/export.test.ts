/*
 * Covers what the exports compute before anything is written: number formats, cell texts and
 * column widths for a workbook, and the split of rows over PDF pages. Tables come from `tableOf`,
 * and `snapshot` wraps one in the least state that the split needs.
 */
import { expect, test } from 'vitest';
import { field, sumOf, tableOf } from '../testTable';
import { splitPdfRows } from './pdf';
import { cellWriter, getExcelColumnWidths, getNumberFormat } from './workbook';

// Decimals stop at twelve, and a number held as text gets no format.
test.each([
  [3.456, { scale: 2 }, '0.00'],
  [3, { scale: 0 }, '0'],
  [3, { scale: 20 }, '0.000000000000'],
  ['3', { scale: 2 }, undefined],
  [3, { scale: 'tenThousand' }, undefined],
])('the format of %s with %o', (value, format, expected) => {
  expect(getNumberFormat(value, { format: format as never })).toBe(expected);
});

test('texts come into a file as the table shows them, the name of a total without the format of its column', () => {
  const { columns, rows } = tableOf('GroupTable', {
    rows: [['北', 1]],
    dimensions: [field('大区', { format: { addSuffix: '区' } })],
    measures: [sumOf('金额')],
    chartConfig: { total: { totalEvent: [{ TotalSelection: '总合计行', TotalName: '总计' }] } },
  });
  const write = cellWriter(columns[0]!);
  expect(rows.map((row) => write(row.cell(0)).value)).toEqual(['北区', '总计']);
});

test('columns keep their proportions, and a very wide table fits into a sheet', () => {
  // 75 pixels give 10, so by proportion 20 would give 2.67 and 900 would give 120; the results
  // show a floor of 4 and a cap of 60.
  expect(getExcelColumnWidths([75, 20, 900])).toEqual([10, 4, 60]);
  const wide = getExcelColumnWidths(Array(100).fill(75));
  expect(wide[0]).toBe(4);
});

/**
 * The header adds 25 to the heights passed in, so 475 makes a table 500 high, exactly square at a
 * width of 500.
 */
const snapshot = (columnWidths: number[], rowHeights: number[]) => ({
  model: tableOf('BaseTable', { rows: rowHeights.map(() => [1]), measures: [field('a')] }),
  tokens: {},
  columnWidths,
  rowHeights,
  headerHeight: 25,
  wrapsText: false,
});

test.each([
  ['a wide one lies across', [1000], [575], { isLandscape: true }],
  ['a high one stands', [500], [875], { isLandscape: false, scale: 1 }],
  ['a square one lies across', [500], [475], { isLandscape: true }],
  [
    'a row higher than a page has one of its own',
    [100],
    [20, 5000, 20],
    {
      pages: [
        { start: 0, end: 1 },
        { start: 1, end: 2 },
        { start: 2, end: 3 },
      ],
    },
  ],
  ['no rows still make a page', [100], [], { pages: [{ start: 0, end: 0 }] }],
])('pages of a table: %s', (_, widths, heights, expected) => {
  expect(splitPdfRows(snapshot(widths, heights))).toMatchObject(expected);
});

test('a table wider than the page is made as wide as the page allows', () => {
  const { scale } = splitPdfRows(snapshot([1000], [100]));
  // The long side of A4 less a margin of 28 on both sides leaves 785.89 points for 1000 pixels.
  expect(scale * 1000).toBeCloseTo(841.89 - 56, 1);
});
