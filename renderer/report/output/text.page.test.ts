/*
 * Exports real workbooks in a page and checks the bytes that reach downloadBlob, by unzipping them
 * or reading them back as a spreadsheet. The download is replaced, so its last call holds the
 * result, and saved must be asked after the export has been awaited. Beyond the contents of the
 * files, the tests cover data that is replaced in the middle of an export and a download that
 * throws.
 */
import { strFromU8, unzipSync } from 'fflate';
import { expect, test, vi } from 'vitest';
import { downloadBlob } from '../../platform/download';
import { loadPlainWorkbookReader } from '../../platform/workbookReader';
import { setConfig } from '../../widgets/base/config';
import { LmMessage } from '../../widgets/message/LmMessage';
import { sheetOf } from '../grid/fixtures';
import { spreadsheet } from '../grid/workbook/factory';

vi.mock('../../platform/download', { spy: true });
/**
 * The spy notes the file and its name, and the fixed return keeps the real download from running.
 */
const download = vi.mocked(downloadBlob).mockReturnValue();

function openBook(...records: ReturnType<typeof sheetOf>[]) {
  const stage = document.createElement('div');
  stage.style.cssText = 'width: 400px; height: 200px';
  document.body.append(stage);
  return spreadsheet(stage, { showPreviewToolbar: false }).loadData(records);
}

async function saved(): Promise<{ name?: string; bytes: Uint8Array }> {
  const [file, name] = download.mock.lastCall!;
  return { name, bytes: new Uint8Array(await file.arrayBuffer()) };
}

/** The values that a spreadsheet program finds in a file. */
async function read(bytes: Uint8Array): Promise<unknown[][]> {
  const { read: readBook, utils } = await loadPlainWorkbookReader();
  const { Sheets, SheetNames } = readBook(bytes, { type: 'array' });
  // Reads the first sheet as arrays of raw values, so a number can be told from a text that looks
  // like one.
  return utils.sheet_to_json(Sheets[SheetNames[0]!]!, { header: 1, raw: true });
}

// Fixes the language, as later checks compare Chinese texts such as 1.2万 and the failure message.
setConfig({ language: 'zh' });

test('texts with commas, quotes, line breaks and long numbers open unchanged, and numbers to go on with', async () => {
  const texts = [
    'a,b',
    'say "x"',
    '两\n行',
    '007',
    '622202100011123456',
    '3-4',
    '12E3',
    '=1+"1"',
    '-',
    'a\tb',
    '@所有人',
  ];
  // A text that starts with an equals sign would be taken for a formula. It is therefore wrapped
  // in a formula whose result is that text, with its quotes doubled.
  const book = openBook(
    sheetOf(
      '订单',
      [
        texts.map((text) => (text.startsWith('=') ? { text: `="${text.replaceAll('"', '""')}"` } : text)),
        [12345.678, '=A2*2', '', { text: 1706659200000, styleRef: 1 }, '0.1', '<p>富<b>文</b></p><p>本</p>', -5],
      ],
      {
        styles: [{ format: { multiplying: 2, decimal: 1 } }, { format: { date: 'yyyy-MM-dd' } }],
      },
    ),
  );
  // Gives A2 the multiplying format: CSV must still hold 12345.678, while TXT shows 1.2万.
  book.data.getCell(1, 0)!.styleRef = 0;
  await book.exportCSV({ fileName: '一月' });
  const { name, bytes } = await saved();
  expect(name).toBe('一月.csv');
  const [first, second] = await read(bytes);
  expect(first).toEqual(texts);
  expect(second!.slice(0, 2)).toEqual([12345.678, 24691.356]);
  // Skips the empty cell and the date, which is looked up in the raw text below. The markup
  // becomes two lines, as closing a paragraph ends a line and the last break is trimmed.
  expect(second!.slice(4)).toEqual([0.1, '富文\n本', -5]);
  expect(strFromU8(bytes)).toContain(',2024-01-31,');

  await book.exportTXT();
  const text = await saved();
  expect(text.name).toBe('订单.txt');
  expect(strFromU8(text.bytes)).toContain('1.2万\t24691.356\t\t2024-01-31');
  book.destroy();
});

// The empty sheet has no content rows and gets no file. The formula in B still reads the stored
// A1, which is b, although the view of A puts a first.
test('each sheet with content is a file of a zip, in the order of the view', async () => {
  const book = openBook(
    sheetOf('A', [['b'], ['a'], ['left out']]),
    sheetOf('空', []),
    sheetOf('B', [['=A!A1', 'hidden', 2]]),
  );
  const [first, , last] = book.datas;
  // Maps a row of the view to its stored row: the first line shown is stored row 1.
  first!.sortedRowMap = new Map([
    [0, 1],
    [1, 0],
  ]);
  // Holds rows of the view, and is asked before the sorted map is.
  first!.exceptRowSet = new Set([2]);
  last!.cols.setHide(1, true);
  book.downloadName = '报表/1';
  await book.exportTXT();
  const { name, bytes } = await saved();
  expect(name).toBe('报表1.zip');
  // Decoding drops the byte order mark that opens each entry, so the expected texts lack it.
  const files = Object.entries(unzipSync(bytes)).map(([file, text]) => [file, strFromU8(text)]);
  expect(files).toEqual([
    ['A.txt', 'a\nb\n'],
    ['B.txt', 'b\t2\n'],
  ]);
  book.destroy();
});

// So many rows keep the writer busy across several slices, which gives loadData a chance to come
// in between. The formula in each row reads the second sheet, so that sheet has to stay as well.
test('the rows of a file that is being written stay when another query comes', async () => {
  const sheets = (text: string) => [sheetOf('A', Array(60_000).fill(['=B!A1', 1, 2, 3])), sheetOf('B', [[text]])];
  const book = openBook(...sheets('before'));
  for (const write of [() => book.exportCSV(), () => book.exportExcel()]) {
    download.mockClear();
    const { data } = book;
    const contentRange = data.contentRange.bind(data);
    // Resolves when the export first asks for the range of the sheet, so the new data arrives
    // after writing has begun.
    const begun = new Promise<void>((resolve) => {
      vi.spyOn(data, 'contentRange').mockImplementation((...given) => {
        resolve();
        return contentRange(...given);
      });
    });
    const writing = write();
    await begun;
    book.loadData(sheets('after'));
    await writing;
    const { name, bytes } = await saved();
    // Two sheets as CSV make a zip, whose first entry is sheet A. An Excel file is read whole.
    const [file] = name!.endsWith('.zip') ? Object.values(unzipSync(bytes)) : [bytes];
    const rows = await read(file!);
    expect([rows.length, rows[0], rows.at(-1)]).toEqual([60_000, ['before', 1, 2, 3], ['before', 1, 2, 3]]);
    // Once the file is written, the replaced sheet is emptied: its rows were held for the export
    // alone.
    expect(data.rows.len).toBe(0);
    book.loadData(sheets('before'));
  }
  book.destroy();
});

test('so do the charts of a workbook that is written', async () => {
  const book = openBook(sheetOf('A', [['before']]));
  const { charts } = book.sheet;
  book.sheet.initChart({ position: {}, chartOption: { series: [] }, group: '', type: '1-1' }, 'chart', true);
  const getPictures = charts.getPictures.bind(charts);
  // Replaces the workbook right after the pictures are taken, while the export still has cells to
  // write.
  vi.spyOn(charts, 'getPictures').mockImplementation((name) => {
    const pictures = getPictures(name);
    book.loadData([sheetOf('A', [['after']])]);
    return pictures;
  });
  download.mockClear();
  await book.exportExcel();
  const { bytes } = await saved();
  expect(await read(bytes)).toEqual([['before']]);
  expect(Object.keys(unzipSync(bytes)).some((name) => name.startsWith('xl/media/'))).toBe(true);
  book.destroy();
});

test('a file that cannot be written is told', async () => {
  const book = openBook(sheetOf('A', [['a']]));
  const log = vi.spyOn(console, 'error').mockReturnValue();
  // Fails the next download alone; later calls return quietly again.
  download.mockImplementationOnce(() => {
    throw new Error('no room');
  });
  await book.exportCSV();
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
  expect(document.body.textContent).toContain('导出失败');
  // Takes the message away, so that its text does not stay in the document.
  LmMessage.destroy();
  book.destroy();
});
