/*
 * Tests what trimWorkbook leaves out of a workbook and what it must keep. The steps for rows,
 * merges, columns and formats are tried on short pieces of XML. The whole way, from archive to
 * archive, is tried for shared texts and for the size limit, which depends on whether a limit of
 * cells is given.
 */
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { nameFormats, trimColumns, trimMerges, trimSheet, trimWorkbook } from './trimWorkbook';

test('a long sheet keeps the rows that are shown, its length and its merges', () => {
  const row = (number: number) => `<row r="${number}"><c r="A${number}"/><c r="B${number}"/></row>`;
  const sheet = (rows: string) => `<sheetData>${rows}</sheetData><mergeCells/>`;
  const rows = [1, 2, 3, 4].map(row);
  // Each row has two cells. Row 2 begins after 2 cells and stays; row 3 begins after 4, the limit,
  // so the cut comes there and the last row remains as an empty tag.
  expect(trimSheet(sheet(rows.join('')), 4, 1)).toBe(sheet(`${row(1)}${row(2)}<row r="4"/>`));
  expect(trimSheet(sheet(rows.join('')), 8, 1)).toBe(sheet(rows.join('')));
  // One cell is passed at once, but the least number of rows goes first.
  expect(trimSheet(sheet(rows.join('')), 1, 3)).toBe(sheet(`${rows.slice(0, 3).join('')}<row r="4"/>`));
});

test('merged ranges that the reader can’t take are left out', () => {
  const merges = (ranges: string[]) => ranges.map((range) => `<mergeCell ref="${range}"/>`).join('');
  // B2:C3 shares B2 with the first range, the third repeats it, D has more cells than are allowed,
  // A:B names no cells, and F2:E1 runs backwards. B3:B9 stays although B2:C3 covers B3, since a
  // range left out claims no cells.
  const ranges = ['A1:B2', 'B2:C3', 'A1:B2', 'D1:D1048576', 'A:B', 'F2:E1', 'B3:B9'];
  expect(trimMerges(merges(ranges))).toBe(merges(['A1:B2', 'B3:B9']));
});

test('no column lies behind the last one that a sheet can have', () => {
  const columns = (last: number) => `<cols><col min="1" max="${last}" width="9"/></cols>`;
  expect([1e9, 3].map((last) => trimColumns(columns(last)))).toEqual([16_384, 3].map(columns));
});

test('a workbook that is read whole keeps its texts, in whatever way its cells name them', () => {
  const texts = '<sst><si><t>大区</t></si><si><t>华东</t></si></sst>';
  // Neither cell fits the pattern that looks for the last text in use: one has single quotes, the
  // other a formula before its value. Without a limit of cells the texts aren't cut by that count.
  const cells = `<sheetData><row r="1"><c r="A1" t='s'><v>0</v></c><c r="B1" t="s"><f>A2</f><v>1</v></c></row></sheetData>`;
  const files = { 'xl/sharedStrings.xml': strToU8(texts), 'xl/worksheets/sheet1.xml': strToU8(cells) };
  expect(strFromU8(unzipSync(trimWorkbook(zipSync(files)))['xl/sharedStrings.xml']!)).toBe(texts);
});

test('a workbook that is read whole may be less large than one of which only the start shows', () => {
  const book = Buffer.from(zipSync({ 'xl/sharedStrings.xml': strToU8('<sst></sst>') }, { level: 0 }));
  const told = book.lastIndexOf('PK\x01\x02') + 24; // where the list of contents says how large it is
  book.writeUInt32LE(90 * 1024 * 1024, told); // as formats down to the last row make of a small table
  expect(() => trimWorkbook(book)).not.toThrow();
  book.writeUInt32LE(110 * 1024 * 1024, told);
  expect(() => trimWorkbook(book)).toThrow('The workbook is too large');
  // With a limit of cells, the bound is 500 MiB instead of 100.
  expect(() => trimWorkbook(book, 100, 1)).not.toThrow();
});

test('a format that is only numbered gets its code, and one that has a code keeps it', () => {
  const own = '<numFmt numFmtId="31" formatCode="yyyy"/>';
  const code = (xml: string, number: number) => new RegExp(`numFmtId="${number}" formatCode="([^"]*)"`).exec(xml)?.[1];
  // Once with a list of formats to add to, once without, where the list itself has to be made.
  for (const formats of [`<numFmts count="1">${own}</numFmts>`, '']) {
    const xml = nameFormats(`<styleSheet xmlns="x">${formats}<fonts/></styleSheet>`);
    expect([code(xml, 31), code(xml, 58), code(xml, 44)]).toEqual([
      formats ? 'yyyy' : 'yyyy&quot;年&quot;m&quot;月&quot;d&quot;日&quot;',
      'm&quot;月&quot;d&quot;日&quot;',
      '#,##0.00', // of dollars or yuan, nobody knows
    ]);
  }
});
