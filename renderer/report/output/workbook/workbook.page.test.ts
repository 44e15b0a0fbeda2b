/*
 * Checks the way from sheets to workbook files and back. The first half builds sheets, writes them
 * and loads the file with the workbook library, so that it compares what a file holds and not the
 * objects it was made from. The second half reads files with openWorkbook, some of them written by
 * writeWorkbook and others made with the library or a kit. A few cases call a helper directly,
 * such as formulaWriter or htmlToExcelRichText. The import of the formula module has no names, so
 * it is there for what loading it does.
 */
import { Workbook } from '@cj-tech-master/excelts';
import { expect, test } from 'vitest';
import { DATED_CELLS, datedWorkbook, shownDates } from '../../../../e2e/kit/datedWorkbook';
import { orderForm } from '../../../../sample-server/data/reports/orderForm';
import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type { CellStyle, SheetCell, SheetRecord } from '../../../contracts/sheet';
import { DataProxy } from '../../grid/model/DataProxy';
import { expandConfig } from '../../template/upgrade';
import '../../formula';
import { HiddenSheets } from '../entries';
import { sheetsOnPaper } from '../toolbar/paging/ReportPaging';
import { formulaWriter } from './formulas';
import { openWorkbook } from './open';
import { loadXML, removeRedundant } from './read';
import { htmlToExcelRichText } from './richText';
import { fontOf } from './styles';
import { type WorkbookRequest, writeWorkbook } from './write';

const templates = () => ({ TOTAL_PAGE: 1, CUR_PAGE: 1, $PARAM: [] });

/**
 * Writes and loads in one step. What a test passes is spread last, so it can replace the templates
 * as well.
 */
async function written(sheets: readonly DataProxy[], request: Partial<WorkbookRequest> = {}) {
  const file = await writeWorkbook(sheets, { templates, ...request });
  const workbook = new Workbook();
  await workbook.xlsx.load((await file.arrayBuffer()) as never);
  return workbook;
}

/**
 * Array places become row numbers, and the keys of each record are column numbers, both from 0.
 * What `more.rows` has for a row is spread after its cells: it can add a height, but cells in it
 * would replace the given ones. A sheet has three columns unless `more.cols` says otherwise.
 */
const sheetOf = (cells: Record<string, unknown>[], more: Partial<SheetRecord> = {}, name = 'Sheet') =>
  new DataProxy(name).setData({
    rows: {
      len: cells.length,
      ...Object.fromEntries(cells.map((row, index) => [index, { cells: row as never, ...(more.rows?.[index] ?? {}) }])),
    },
    cols: { len: 3, ...more.cols },
    merges: more.merges ?? [],
    styles: more.styles ?? [],
  });

test('the order form comes back with its values, merges, formulas, rich text and pictures', async () => {
  const [record] = expandConfig((orderForm.setting as { config: ReportV2Config }).config, []);
  const data = new DataProxy('订货单').setData(record!);
  const sheet = (await written([data], { exportFormula: true })).getWorksheet('订货单')!;
  expect(sheet.getCell('A1').value).toBe('订货单');
  expect(sheet.getCell('B1').isMerged).toBe(true);
  expect(sheet.getCell('E7').value).toBe(128);
  expect(sheet.getCell('E7').numFmt).toBe('#,##0.00');
  // The total is 1536 + 1378.5 + 4495 = 7409.5. The file keeps it beside the formula, so a reader
  // needn't compute it.
  expect(sheet.getCell('G10').value).toMatchObject({ formula: 'SUM(G7:G9)', result: 128 * 12 + 459.5 * 3 + 899 * 5 });
  // Days are stored as midnight in UTC, so the expected date is the same in every time zone.
  expect(sheet.getCell('F3').value).toEqual(new Date('2026-03-15T00:00:00Z'));
  expect(sheet.getCell('D7').value).toHaveProperty('richText.0.font.bold', true);
  // Anchors count rows from 0 and carry a fraction for the distance within the row, which
  // Math.floor takes off. Pictures are added as they finish loading, so their order isn't fixed
  // and the list is compared without it.
  expect(sheet.getImages().map(({ range }) => Math.floor(range!.tl.row))).toEqual(
    expect.arrayContaining([1, 3, 6, 7, 8]),
  );
  expect(sheet.views[0]).toMatchObject({ state: 'frozen', xSplit: 2, ySplit: 6 });
});

// Without exportFormula the file gets the result of =1+1, a number even though its cell is marked
// as text. 12.5 becomes a number too, while 007 would lose its zeros as one.
test('numbers and results are numbers, and texts of digits stay texts', async () => {
  const rows = [{ 0: { text: '=1+1', dataType: 'text' }, 1: { text: '007' }, 2: { text: '12.5' } }];
  const quoted = sheetOf(rows);
  const sheet = (await written([quoted])).getWorksheet(1)!;
  expect([1, 2, 3].map((column) => sheet.getCell(1, column).value)).toEqual([2, '007', 12.5]);
});

test('hidden columns are left out or stay hidden, and no two sheets have one name', async () => {
  const row = { 0: { text: 'a' }, 1: { text: 'b' }, 2: { text: 'c' } };
  const hidden = sheetOf([row], { cols: { len: 3, 1: { hide: true } } }, 'Sales');
  // Differs from the first name in case alone, which is not enough within one workbook: the second
  // sheet gets a number behind its name.
  const other = sheetOf([row], {}, 'SALES');
  const without = await written([hidden, other]);
  expect(without.worksheets.map(({ name }) => name)).toEqual(['Sales', 'SALES(2)']);
  // Column B was left out, so the columns behind it move up and C stands in its place.
  expect(without.worksheets[0]!.getCell('B1').value).toBe('c');
  // With exportHideCol nothing moves: B keeps its place and its value, and the column carries the
  // hidden mark.
  const kept = (await written([hidden], { exportHideCol: true })).worksheets[0]!;
  expect([kept.getCell('B1').value, kept.getColumn(2).hidden]).toEqual(['b', true]);
});

// Newer functions need a prefix in the file, and SORT needs two. A dot in the name doesn't decide
// it, as NETWORKDAYS.INTL has none, and text in quotes stays as it is. Where the writer gives
// undefined, the cell is written as its value.
test.each([
  ['=SUM(A1,2)', 'SUM(A1,2)'],
  ['=IFS(A1>0,STDEV.S(A1:A2)&"IFS(")', '_xlfn.IFS(A1>0,_xlfn.STDEV.S(A1:A2)&"IFS(")'],
  ['=SORT(A1:A2)', '_xlfn._xlws.SORT(A1:A2)'],
  ['=NETWORKDAYS.INTL(A1,A2)', 'NETWORKDAYS.INTL(A1,A2)'],
  ['=$CUR_PAGE()', undefined],
  ['=STDEVS(A1:A2)', undefined],
])('other programs read %s as %s', (text, written) => {
  // Each place is mapped to itself, so addresses stay the same and a difference can come from the
  // names of functions alone.
  expect(formulaWriter((row, col) => ({ row, col }))({ text })).toBe(written);
});

const HALF_PAST_EIGHT = '2026-03-05 08:30';

test('a workbook shows what the screen shows', async () => {
  const none = { replaceNullText: { type: 1, value: 'none' } };
  // Each entry has a cell, the format of its style, the value expected in the file and the looks
  // expected there. A zero with a replacement stays the number 0, and the third section of its
  // number format shows the word instead. The last two have their wrapType on the cell, which
  // counts because their style has none.
  const cells: [cell: SheetCell, format: CellStyle['format'], value: unknown, looks: object][] = [
    [{ text: '' }, none, 'none', {}],
    [{ text: 0 }, none, 0, { numFmt: 'General;-General;"none"' }],
    [{ text: HALF_PAST_EIGHT, dataType: 'date' }, undefined, HALF_PAST_EIGHT, { numFmt: 'yyyy-mm-dd hh:mm' }],
    [
      { text: HALF_PAST_EIGHT, dataType: 'date' },
      { addPreText: 'at ' },
      HALF_PAST_EIGHT,
      { numFmt: '"at "yyyy-mm-dd hh:mm' },
    ],
    [{ text: 'a long text', wrapType: 2 }, undefined, 'a long text', { alignment: { wrapText: true } }],
    [{ text: 'a long text', wrapType: 3 }, undefined, 'a long text', { alignment: { shrinkToFit: true } }],
  ];
  // The place of an entry is both its row and its styleRef, so rows and styles must come from the
  // same list in the same order.
  const rows = cells.map(([cell], styleRef) => ({ 0: { ...cell, styleRef } }));
  const data = sheetOf(rows, { styles: cells.map(([, format]) => ({ format })) });
  const sheet = (await written([data])).worksheets[0]!;
  for (const [row, [, , value, looks]] of cells.entries()) {
    const cell = sheet.getCell(row + 1, 1);
    // Dates come back as Date objects and are compared as text in UTC, cut after the minutes:
    // 2026-03-05T08:30 with a blank for the T. For other values this is false, and the value
    // itself is compared.
    const day = cell.value instanceof Date && cell.value.toISOString().slice(0, 16).replace('T', ' ');
    expect(day || cell.value).toBe(value);
    expect(cell.style).toMatchObject(looks);
  }
});

// Here a division by zero gives 0 and a text counts as 0 in a sum, where other programs show an
// error. A date joined to a text would be a plain number there. Such cells keep their value, and
// so does the average of an empty cell.
test('a formula that would give something else in other programs is its value', async () => {
  const formulas = ['=A1/B1', '=A1/B1+1', '=C1+1', '=D1&"!"', '=A1/2', '=SUM(A1:B1*2)', '=AVERAGE(E1)', '=D1+1'];
  const cells = [{ text: 6 }, { text: 0 }, { text: 'n/a' }, { text: '2026-03-05', dataType: 'date' }];
  // The formulas stand in column A from the second row on, hence `place + 2` below. Five columns
  // make E1 an empty cell within the sheet.
  const data = sheetOf([{ ...cells }, ...formulas.map((text) => ({ 0: { text } }))], { cols: { len: 5 } });
  const sheet = (await written([data], { exportFormula: true })).worksheets[0]!;
  const values = formulas.map((_, place) => sheet.getCell(place + 2, 1).value);
  // SUM(A1:B1*2) computes with a whole range at once, so it is written as an array formula that
  // fills its own cell, A7. Its result is (6 + 0) * 2 = 12.
  expect(values).toEqual([
    ...[0, 1, 1, '2026-03-05!'],
    { formula: 'A1/2', result: 3 },
    { formula: 'SUM(A1:B1*2)', result: 12, shareType: 'array', ref: 'A7' },
    0,
    { formula: 'D1+1', result: new Date('2026-03-06T00:00:00Z') },
  ]);
});

test('formulas of a page lead to its own rows, and only totals take several areas', async () => {
  const bound = (field: string, role: 'dimension' | 'measure') => ({
    expandDown: true,
    binding: { source: 'pay', field, role },
  });
  const list = (formula: string) => ({ expandDown: true, formula });
  const cells = [
    bound('region', 'dimension'),
    bound('name', 'dimension'),
    bound('amount', 'measure'),
    list('=C1*2'),
    list('=RANK(C1,C1[!0])'),
  ];
  // C1 takes the amounts of its own group, and C1[!0] those of the whole sheet.
  const totals = [{}, { text: 'Subtotal' }, { formula: '=SUM(C1)' }, { formula: '=SUM(C1[!0])' }];
  const config: ReportV2Config = {
    version: '2.0',
    sheets: [
      {
        name: 'Pay',
        dataSources: [{ name: 'pay' }],
        groups: [{ range: 'A1:E2', label: 'A1-E2', children: [{ range: 'B1:E1', label: 'B1-E1' }] }],
        paging: { type: 3, targetGroup: 'A1:E2' },
        rows: [cells, totals].map((row, index) => ({ index, cells: row.map((cell, col) => ({ col, ...cell })) })),
      },
    ],
  };
  // Six rows with the amounts 1, 2, 11, 12, 21 and 22, two for each region.
  const rows = ['East', 'West', 'North'].flatMap((region, place) =>
    [1, 2].map((name) => ({ region, name, amount: place * 10 + name })),
  );
  const records = expandConfig(config, [{ name: 'pay', response_data: rows }]);
  const hidden = new HiddenSheets(records, {});
  const whole = (await written(hidden.datas, { exportFormula: true })).worksheets[0]!;
  // A subtotal follows each pair of rows, so the amounts stand in three separate areas.
  const amounts = 'C1:C2,C4:C5,C7:C8';
  // The first amount, 1, is the smallest of six and ranks 6th. RANK over three areas is written as
  // that value, while SUM can take all three and stays a formula.
  expect([whole.getCell('E1').value, whole.getCell('D3').formula]).toEqual([6, `SUM(${amounts})`]);
  const pages = await written(
    hidden.datas.flatMap((data) => sheetsOnPaper(data)),
    { exportFormula: true },
  );
  const formulas = pages.worksheets.map((sheet) => ['D2', 'E2', 'C3', 'D3'].map((name) => sheet.getCell(name).formula));
  // On each page the rows count from 1 again: C5*2 of the whole sheet is C2*2 on the second page.
  // The rank and the grand total need rows of other pages, so they have no formula there.
  expect(formulas).toEqual(Array(3).fill(['C2*2', undefined, 'SUM(C1:C2)', undefined]));
});

// The writer looks at the first 200 rows of such a sheet and at the first row made from each row
// of the template. The code stands below 400 rows and is found by the second rule. If it were
// missed, the file would be streamed without pictures.
test('a code below the rows of a large report is in the file', async () => {
  const sheet = (name: string, source: string) => ({
    name,
    dataSources: [{ name: source }],
    rows: [
      {
        index: 0,
        cells: [0, 1, 2].map((col) => ({ col, expandDown: true, binding: { source, field: 'name', role: 'detail' } })),
      },
      { index: 1, cells: [{ col: 0, text: 'A-17', element: 'qrcode' }] },
    ],
  });
  const small = Array.from({ length: 100 }, (_, place) => ({ name: `Note ${place}`, rows: [] }));
  const config = { version: '2.0', sheets: [sheet('Pay', 'few'), sheet('Ledger', 'many'), ...small] } as ReportV2Config;
  const rows = (length: number) => Array.from({ length }, (_, name) => ({ name }));
  const [record] = expandConfig(config, [
    { name: 'few', response_data: rows(400) },
    { name: 'many', response_data: rows(40_000) },
  ]);
  // Makes sure that rows are made on demand. Otherwise every row would be searched, and the case
  // would prove nothing.
  expect(record!.rowProvider).toBeDefined();
  const file = await written([new DataProxy('Pay').setData(record!)]);
  expect(file.worksheets[0]!.getImages().map(({ range }) => range!.tl.nativeRow)).toEqual([400]);
});

// Both reports have sheets named Sum and Twice, and in the file the second pair gets other names.
// A reference to the second Sum would lead to the first one, so that cell is written as its value,
// 2 * 2 = 4.
test('formulas of a batch refer to sheets of their own report', async () => {
  const report = (amount: number) =>
    new HiddenSheets(
      [sheetOf([{ 0: { text: amount } }], {}, 'Sum'), sheetOf([{ 0: { text: '=Sum!A1*2' } }], {}, 'Twice')].map(
        (data) => data.getData(),
      ),
      {},
    );
  const sheets = [report(1), report(2)].flatMap(({ datas }) => datas);
  const file = await written(sheets, { exportFormula: true });
  const values = file.worksheets.map((sheet) => sheet.getCell('A1').value);
  expect(values).toEqual([1, { formula: "'Sum'!A1*2", result: 2 }, 2, 4]);
});

// A file needs at least one sheet. When nothing is left after the empty ones are dropped, all of
// them are written.
test('empty sheets are left out on demand, and never all of them', async () => {
  const [empty, filled] = [sheetOf([], {}, 'Empty'), sheetOf([{ 0: { text: 'a' } }], {}, 'Filled')];
  const names = async (...sheets: DataProxy[]) =>
    (await written(sheets, { isFilledOnly: true })).worksheets.map(({ name }) => name);
  expect(await names(empty, filled)).toEqual(['Filled']);
  expect(await names(empty)).toEqual(['Empty']);
});

test('a chart stands in the file where it stood on the sheet', async () => {
  const image = new Image();
  // An empty canvas gives a valid PNG as a data address, so nothing has to be fetched.
  image.src = document.createElement('canvas').toDataURL();
  const chart = { image, x: 110, y: 30, width: 400, height: 200 };
  const sheet = (
    await written([sheetOf([{ 1: { text: 'a' } }, { 1: { text: 'b' } }])], { charts: async () => [chart] })
  ).worksheets[0]!;
  // The distances are pixels from the corner of the sheet. 110 lies in the second column and 30 in
  // the second row, which are both 1 when counted from 0.
  expect(sheet.getImages().map(({ range }) => [range!.tl.nativeCol, range!.tl.nativeRow])).toEqual([[1, 1]]);
});

test('rich text keeps sizes in points, and neither scripts nor empty lines at its end', () => {
  const html = '<p style="font-size: 16px">A<b>B</b></p><script>alert(1)</script><p><br></p>';
  const runs = htmlToExcelRichText(html, fontOf({}));
  // The line breaks after the first paragraph and in the empty one have the base font and would be
  // a third run if they weren't trimmed.
  expect(runs.map(({ text, font }) => [text, font.size, font.bold])).toEqual([
    ['A', 12, false],
    ['B', 12, true],
  ]);
});

test('a sheet that was read from a file ends behind its last cell, and knows the colours of its theme', () => {
  const row = (text?: string) => ({ cells: { 0: { text }, 9: {} } });
  // The length is that of a full sheet, and rows 300 and 5000 have cells without text. The last
  // text stands in row 299, so 300 rows remain, and the empty cells at column 9 go as well.
  const rows = { len: 1_048_576, 0: row('a'), 299: row('b'), 300: row(), 5000: row() };
  const [sheet] = removeRedundant([{ name: 'Read', styles: [], merges: [], rows, cols: { len: 20 } }]);
  expect(sheet!.rows).toEqual({ len: 300, 0: { cells: { 0: { text: 'a' } } }, 299: { cells: { 0: { text: 'b' } } } });
  const colours = '<a:dk1><a:sysClr lastClr="000000"/></a:dk1><a:accent1><a:srgbClr val="4472C4"/></a:accent1>';
  const link = '<a:hlink><a:srgbClr val="0563C1"/></a:hlink>';
  // A system colour is read from lastClr and any other from val. The colour of links is not part
  // of the list.
  expect(loadXML(`<a:clrScheme xmlns:a="a">${colours}${link}</a:clrScheme>`)).toEqual(['000000', '4472C4']);
  expect(loadXML('no theme')).toEqual([]);
});

test('a sheet that was written to a file is read from it with its looks, merges and sizes', async () => {
  const styles = [
    { font: { name: 'Arial', size: 14, bold: true }, color: '#ff0000', bgcolor: '#00ff00', align: 'center' },
    { border: { top: ['double', '#0000ff'] }, valign: 'middle', underline: true, textwrap: true },
  ] as SheetRecord['styles'];
  const rows = [
    { 0: { text: '标题', merge: [0, 1], styleRef: 0 } },
    { 0: { text: 12.5, styleRef: 1 }, 1: { text: '=A2*2' } },
  ];
  // The width is written as (200 - 5) / 7 = 27.86 characters, and back in pixels that is 200.02,
  // which has to be rounded to give 200 again.
  const data = sheetOf(
    rows,
    { styles, merges: ['A1:B1'], rows: { 1: { height: 60 } } as never, cols: { len: 3, 1: { width: 200 } } },
    '一月',
  );
  const [read] = (await openWorkbook(await writeWorkbook([data], { templates, exportFormula: true }))).sheets;
  const { name, merges, rows: found, cols, styles: looks = [] } = read!;
  const cellsOf = (row: number) =>
    (found![row] as { cells: Record<number, { text: unknown; styleRef: number }> }).cells;
  expect([name, merges]).toEqual(['一月', ['A1:B1']]);
  expect([cellsOf(0)[0]!.text, cellsOf(1)[0]!.text, cellsOf(1)[1]!.text]).toEqual(['标题', 12.5, '=A2*2']);
  // Styles may be numbered differently after reading, so each look is found through the styleRef
  // of its cell. Fields that reading adds are allowed.
  expect(looks[cellsOf(0)[0]!.styleRef]).toMatchObject(styles![0]!);
  expect(looks[cellsOf(1)[0]!.styleRef]).toMatchObject(styles![1]!);
  expect([found![1], cols![1]]).toMatchObject([{ height: 60 }, { width: 200 }]);
});

// The first text gives a value that itself begins with an equals sign; read back bare, it would be
// taken for a formula. The days lie before and around the start of the count in workbooks, which
// includes a 29 February 1900 that never was.
test.each(['="=== 小计 ==="', '1898-05-01', '1900-01-01', '1900-03-01'])(
  '%s is the same when its file is read again',
  async (text) => {
    const data = sheetOf([{ 0: { text, dataType: 'date' } }]);
    const [read] = (await openWorkbook(await writeWorkbook([data], { templates }))).sheets;
    expect(read!.rows![0]!.cells[0]!.text).toBe(text);
  },
);

test('cells without a look have the usual font of their file, as large as the others', async () => {
  const book = new Workbook();
  const sheet = book.addWorksheet('预算');
  sheet.addRow(['部门', 12.5, '合计']);
  sheet.getCell('B1').numFmt = '0.00';
  sheet.getCell('C1').font = { bold: true };
  const [read] = (await openWorkbook(new Blob([(await book.xlsx.writeBuffer()) as Uint8Array<ArrayBuffer>]))).sheets;
  const { cells } = read!.rows![0] as { cells: Record<number, { styleRef: number }> };
  const fonts = Object.values(cells).map(({ styleRef }) => read!.styles![styleRef]!.font);
  const usual = { name: 'Calibri', size: 11 };
  // B1 has just a number format and C1 just bold, so name and size must be filled in from the font
  // of the file.
  expect(fonts).toEqual([usual, usual, { ...usual, bold: true }]);
});

test('formulas of a file show what they show there, also where they were filled down or fill several cells', async () => {
  const book = new Workbook();
  const sheet = book.addWorksheet('Q1');
  sheet.addRows([
    ['Q1', 10],
    ['Q2', 20],
    ['Q1', 30],
  ]);
  // One formula is shared by three cells, and its references move down with each row. Q1 in quotes
  // and Q1 as the name of the sheet look like addresses but must not move.
  sheet.fillFormula('C1:C3', `IF(A1="Q1",'Q1'!B1,0)`, [10, 0, 30]);
  const array = (formula: string, ref: string, result: string | number) =>
    ({ formula, result, shareType: 'array', ref }) as const;
  sheet.getCell('D1').value = array('_xlfn.UNIQUE(A1:A3)', 'D1:D2', 'Q1');
  sheet.getCell('D2').value = 'Q2';
  sheet.getCell('E1').value = array('SUM(B1:B3*2)', 'E1', 120);
  sheet.getCell('E2').value = { formula: 'OFFSET(B1,1,0)', result: 20 };
  const file = new Blob([(await book.xlsx.writeBuffer()) as Uint8Array<ArrayBuffer>]);
  const { sheets, fixed } = await openWorkbook(file);
  const [{ rows } = {}] = sheets;
  // The cells that were read as values instead of formulas: UNIQUE, which fills two cells, and
  // OFFSET. The array formula in E1 fills one cell and stays a formula.
  expect(fixed).toEqual(['Q1!D1', 'Q1!E2']);
  expect([0, 1, 2].map((row) => [2, 3, 4].map((column) => rows![row]!.cells[column]?.text))).toEqual([
    [`=IF(A1="Q1",'Q1'!B1,0)`, 'Q1', '=SUM(B1:B3*2)'],
    [`=IF(A2="Q1",'Q1'!B2,0)`, 'Q2', 20],
    [`=IF(A3="Q1",'Q1'!B3,0)`, undefined, undefined],
  ]);
});

test.each([
  ['shows itself in a file without values', undefined],
  ['came to an empty text where others have values', 3],
])("a formula that reports don't know %s", async (_, result) => {
  const book = new Workbook();
  // The result of SUM decides the case. With 3 the file does have values, so the missing one of
  // OFFSET means an empty text. Without it no cell has a value, and the formula is shown itself.
  book.addWorksheet('Plan').addRow([{ formula: 'OFFSET(C1,1,0)' }, { formula: 'SUM(C1:C3)', result }]);
  const [read] = (await openWorkbook(new Blob([(await book.xlsx.writeBuffer()) as Uint8Array<ArrayBuffer>]))).sheets;
  expect(read!.rows![0]!.cells[0]!.text).toBe(result ? undefined : '=OFFSET(C1,1,0)');
});

test('a heading in a column of money has no sign of it', async () => {
  const book = new Workbook();
  const sheet = book.addWorksheet('Costs');
  // The format belongs to the whole column and so covers its heading, a text for which a sign of
  // money makes no sense.
  sheet.getColumn(1).numFmt = '"€" #,##0';
  sheet.addRow(['Amount', 12]).getCell(2).numFmt = '"€" #,##0';
  const [read] = (await openWorkbook(new Blob([(await book.xlsx.writeBuffer()) as Uint8Array<ArrayBuffer>]))).sheets;
  const { cells } = read!.rows![0] as { cells: Record<number, { styleRef: number }> };
  const formats = Object.values(cells).map(({ styleRef }) => read!.styles![styleRef]!.format);
  expect(formats).toEqual([undefined, expect.objectContaining({ addPreText: '€ ' })]);
});

test('rows without a height are as high as their letters', async () => {
  const book = new Workbook();
  const sheet = book.addWorksheet('Budget');
  sheet.addRows([['Title'], ['plain'], ['wrapped']]);
  sheet.getCell('A1').font = { size: 24 };
  sheet.getCell('A3').style = { font: { size: 24 }, alignment: { wrapText: true } };
  const [read] = (await openWorkbook(new Blob([(await book.xlsx.writeBuffer()) as Uint8Array<ArrayBuffer>]))).sheets;
  // The large unwrapped title alone gets a height. The wrapped text has the same size and is left
  // without one, as is the plain row.
  expect([0, 1, 2].map((row) => read!.rows![row]!.height)).toEqual([42, undefined, undefined]);
});

test.each([false, true])('days are read as they stand in a file that counts from 1904: %s', async (date1904) => {
  const [read] = (await openWorkbook(new Blob([datedWorkbook(DATED_CELLS, date1904)]))).sheets;
  const rows = read!.rows as Record<number, { cells: Record<number, { text: unknown }> }>;
  // The first of the dated cells stands in the second row of the sheet, hence `place + 1`.
  const texts = DATED_CELLS.map((_, place) => rows[place + 1]!.cells[0]!.text);
  // Formulas compute with times of a day.
  const times: Record<string, number> = { '08:30:00': 8.5 / 24, '09:00:00': 0.375 };
  // Times of a day are expected as fractions, such as 9 / 24 = 0.375 for 09:00:00, and everything
  // else as the text that is shown.
  expect(texts).toEqual(shownDates(date1904).map((shown) => times[shown] ?? shown));
});
