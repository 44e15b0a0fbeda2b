/*
 * Writes workbooks and text tables and reads them back through the functions that pages use, with
 * no worker replaced. Where the writing functions cannot make the wanted content, the plain
 * library makes the file, or its XML is patched by hand. Downloads are caught by `saved`, so that
 * a file which would go to the disk can be read again.
 */
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { expect, test, vi } from 'vitest';
import {
  getAntdTableForExcel,
  getExeclForAntd,
  newWorkbook,
  readRawSheets,
  streamWorkbook,
  workbookFile,
} from './workbook';
import { loadPlainWorkbookReader } from './workbookReader';

/** What a download would save. */
async function saved(write: () => Promise<void>): Promise<{ name: string; file: Blob }> {
  const files: Blob[] = [];
  // Takes the Blob at the moment an address is asked for it; the address itself leads nowhere.
  const create = vi.spyOn(URL, 'createObjectURL').mockImplementation((blob) => {
    files.push(blob as Blob);
    return 'blob:x';
  });
  let name = '';
  // A `function` and no arrow, since `this` is the clicked anchor, which carries the name of the
  // file.
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    name = this.download;
  });
  await write();
  create.mockRestore();
  click.mockRestore();
  return { name, file: files[0]! };
}

test('a table comes back as it was written', async () => {
  const columns = ['Name', '卡 号', '__proto__', '空列', '日期', '数量'].map((title, place) => ({
    title,
    dataIndex: `c${place}`,
  }));
  // The card number has more digits than a JavaScript number can hold exactly, so it has to stay a
  // text. No row has a `c3`: its column keeps its name, but the records have no such key.
  const rows = [
    { c0: '=1+1', c1: '622202100011123456', c2: 'x', c4: new Date(2026, 2, 31), c5: 1.5 },
    { c0: 'b', c4: new Date(2026, 2, 31, 14, 5), c5: 0 },
  ];
  const { name, file } = await saved(() => getExeclForAntd({ columns, dataSource: rows, fileName: '订单' }));
  expect(name).toBe('订单.xlsx');
  const table = await getAntdTableForExcel(file);
  expect(table.columns.map(({ dataIndex }) => dataIndex)).toEqual(columns.map(({ title }) => title));
  // Entries show the own keys in their order, `__proto__` among them. A day at midnight comes back
  // without a time, and 0 is not taken for an empty cell.
  expect(table.dataSource.map((row) => Object.entries(row))).toEqual([
    [
      ['Name', '=1+1'],
      ['卡 号', '622202100011123456'],
      ['__proto__', 'x'],
      ['日期', '2026-03-31'],
      ['数量', 1.5],
    ],
    [
      ['Name', 'b'],
      ['日期', '2026-03-31 14:05:00'],
      ['数量', 0],
    ],
  ]);
  expect((await saved(() => getExeclForAntd({}))).name).toBe('新建文件.xlsx');
});

test('a text that no cell can hold is cut, and the file stays whole', async () => {
  const text = `\uFFFE${'长'.repeat(40_000)}`;
  // U+FFFE is not allowed in XML and disappears. The 32,766 characters with the ellipsis make
  // 32,767, the most that a cell of Excel holds.
  const kept = `${'长'.repeat(32_766)}…`;
  const whole = await newWorkbook();
  whole.addWorksheet('a').addRows([['备注'], [text]]);
  // Both ways of writing are tried because each cuts at its own place: one walks over the finished
  // cells, the other wraps the shared strings.
  const streamed = await streamWorkbook(async (workbook) => {
    const sheet = workbook.addWorksheet('a');
    for (const cell of ['备注', text]) sheet.addRow([cell]).commit();
  });
  for (const file of [await workbookFile(whole), streamed]) {
    expect((await getAntdTableForExcel(file)).dataSource.map(({ 备注 }) => 备注)).toEqual([kept]);
  }
});

test('days of a workbook that counts them from 1904 are the right ones', async () => {
  const { utils, write } = await loadPlainWorkbookReader();
  // Day 1000 after 1904-01-01 is 1906-09-27; counted from 1900 it would be in 1902.
  const sheet = utils.aoa_to_sheet([['日期'], [{ t: 'n', v: 1000, z: 'yyyy-mm-dd' }]]);
  const workbook = { SheetNames: ['a'], Sheets: { a: sheet }, Workbook: { WBProps: { date1904: true } } };
  const { dataSource } = await getAntdTableForExcel(new Blob([write(workbook, { type: 'array' })]));
  expect({ ...dataSource[0] }).toEqual({ 日期: '1906-09-27' });
});

test('a time of day has no date', async () => {
  const { utils, write } = await loadPlainWorkbookReader();
  // Times are fractions of a day: 8.5 / 24 is half past eight. Seconds come back even where the
  // format shows none.
  const sheet = utils.aoa_to_sheet([
    ['时间'],
    [{ t: 'n', v: 8.5 / 24, z: 'h:mm' }],
    [{ t: 'n', v: 17.25 / 24, z: 'hh:mm:ss' }],
  ]);
  const file = new Blob([write({ SheetNames: ['a'], Sheets: { a: sheet } }, { type: 'array' })]);
  const [{ rows } = { rows: [] }] = await readRawSheets(file, new AbortController().signal);
  expect(rows).toEqual([['时间'], ['08:30:00'], ['17:15:00']]);
});

test('cells are what a spreadsheet program shows, and what it could not compute is named', async () => {
  const { utils, write } = await loadPlainWorkbookReader();
  const sheet = utils.aoa_to_sheet([['工时', '金额', '结果', '公式']]);
  // 1.25347222222222 days are 30 hours and 5 minutes, which `[h]` does not wrap at 24. The error
  // code 42 is #N/A.
  Object.assign(sheet, {
    ...{ A2: { t: 'n', v: 1.25347222222222, z: '[h]:mm' }, B2: { t: 'n', v: 14 * 10.05 }, C2: { t: 'e', v: 42 } },
    ...{ '!ref': 'A1:D2' },
    '!merges': [{ s: { r: 0, c: 0 }, e: { r: 0, c: 1 } }],
  });
  const files = unzipSync(new Uint8Array(write({ SheetNames: ['a'], Sheets: { a: sheet } }, { type: 'array' })));
  const path = 'xl/worksheets/sheet1.xml';
  // The last cell that a worksheet can have, with only a blank in it. The result must still have
  // two rows, not a million.
  const corner = '<row r="1048576"><c r="XFD1048576" t="str"><v> </v></c></row></sheetData>';
  // D2 gets a formula with an empty value, so its column, 3 when counted from 0, is expected in
  // `uncomputed`.
  const xml = strFromU8(files[path]!)
    .replace('</row></sheetData>', `<c r="D2"><f>B2*2</f><v></v></c></row>${corner}`)
    .replace('A1:D2', 'A1:XFD1048576');
  const file = new Blob([zipSync({ ...files, [path]: strToU8(xml) }) as Uint8Array<ArrayBuffer>]);
  expect(await readRawSheets(file, new AbortController().signal)).toEqual([
    {
      ...{ name: 'a', uncomputed: [3], isMerged: true },
      rows: [
        ['工时', '金额', '结果', '公式'],
        ['30:05', 140.7, '#N/A', undefined],
      ],
    },
  ]);
});

/**
 * Two bytes for each character, behind a byte order mark. It takes one unit of each character,
 * which is enough for the texts here but would halve a surrogate pair.
 */
const utf16 = (text: string) => new Uint8Array(Uint16Array.from(`\ufeff${text}`, (unit) => unit.charCodeAt(0)).buffer);

// The last text loses the final byte of a character with three, and its third column has no name,
// so the record leaves it out. The zeros of 00123 must survive.
test.each([
  ['TABLE_NAME,编号\n订单,00123', (text: string) => new TextEncoder().encode(text)],
  ['TABLE_NAME,编号\n订单,00123', utf16],
  ['TABLE_NAME,编号\n订单,00123,丁', (text: string) => new TextEncoder().encode(text).slice(0, -1)], // cut
])('the text table %j keeps its texts', async (text, encode) => {
  const { dataSource } = await getAntdTableForExcel(new Blob([encode(text)]));
  expect({ ...dataSource[0] }).toEqual({ TABLE_NAME: '订单', 编号: '00123' });
});

test('a file that is no workbook fails', async () => {
  // The first four bytes are the signature of a zip file, the rest is no archive.
  const zip = new Blob([new Uint8Array([0x50, 0x4b, 3, 4, 1, 2, 3])]);
  await expect(getAntdTableForExcel(zip)).rejects.toThrow();
});
