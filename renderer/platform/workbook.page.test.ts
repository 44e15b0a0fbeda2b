import { expect, test, vi } from 'vitest';
import {
  getAntdTableForExcel,
  getExeclForAntd,
  newWorkbook,
  readRawSheets,
  sheetName,
  streamWorkbook,
  workbookFile,
} from './workbook';
import { loadPlainWorkbookReader } from './workbookReader';

/** What a download would save. */
async function saved(write: () => Promise<void>): Promise<{ name: string; file: Blob }> {
  const files: Blob[] = [];
  const create = vi.spyOn(URL, 'createObjectURL').mockImplementation((blob) => {
    files.push(blob as Blob);
    return 'blob:x';
  });
  let name = '';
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
  const rows = [
    { c0: '=1+1', c1: '622202100011123456', c2: 'x', c4: new Date(2026, 2, 31), c5: 1.5 },
    { c0: 'b', c4: new Date(2026, 2, 31, 14, 5), c5: 0 },
  ];
  const { name, file } = await saved(() => getExeclForAntd({ columns, dataSource: rows, fileName: '订单' }));
  expect(name).toBe('订单.xlsx');
  const table = await getAntdTableForExcel(file);
  expect(table.columns.map(({ dataIndex }) => dataIndex)).toEqual(columns.map(({ title }) => title));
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
  const kept = `${'长'.repeat(32_766)}…`;
  const whole = await newWorkbook();
  whole.addWorksheet('a').addRows([['备注'], [text]]);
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
  const sheet = utils.aoa_to_sheet([['日期'], [{ t: 'n', v: 1000, z: 'yyyy-mm-dd' }]]);
  const workbook = { SheetNames: ['a'], Sheets: { a: sheet }, Workbook: { WBProps: { date1904: true } } };
  const { dataSource } = await getAntdTableForExcel(new Blob([write(workbook, { type: 'array' })]));
  expect({ ...dataSource[0] }).toEqual({ 日期: '1906-09-27' });
});

test('a time of day has no date', async () => {
  const { utils, write } = await loadPlainWorkbookReader();
  const sheet = utils.aoa_to_sheet([
    ['时间'],
    [{ t: 'n', v: 8.5 / 24, z: 'h:mm' }],
    [{ t: 'n', v: 17.25 / 24, z: 'hh:mm:ss' }],
  ]);
  const file = new Blob([write({ SheetNames: ['a'], Sheets: { a: sheet } }, { type: 'array' })]);
  const [{ rows } = { rows: [] }] = await readRawSheets(file, new AbortController().signal);
  expect(rows).toEqual([['时间'], ['08:30:00'], ['17:15:00']]);
});

test('a file that is no workbook fails', async () => {
  const zip = new Blob([new Uint8Array([0x50, 0x4b, 3, 4, 1, 2, 3])]);
  await expect(getAntdTableForExcel(zip)).rejects.toThrow();
});

test.each([
  ['a/b[1]*?:', [], 'ab1'],
  ["'", [], 'Sheet'],
  ['销售', ['销售', '销售(2)'], '销售(3)'],
  ['x'.repeat(40), ['X'.repeat(31)], `${'x'.repeat(28)}(2)`],
])('a worksheet for "%s"', (name, taken, free) => expect(sheetName(name, taken)).toBe(free));
