import { Workbook } from '@cj-tech-master/excelts';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { customerBill } from '../../../../sample-server/data/reports/customerBill';
import type { QueryParam, QueryParamValue } from '../../../contracts/query';
import type { ReportDataset, SheetRecord } from '../../../contracts/sheet';
import { LmMessage } from '../../../widgets/message/LmMessage';
import { DataProxy } from '../../grid/model/DataProxy';
import { spreadsheet } from '../../grid/workbook/factory';
import type { Spreadsheet } from '../../grid/workbook/Spreadsheet';
import { BatchDialog } from './dialog';
import { joinSheets, runBatch } from './run';
import { getParamsName, parameterSets } from './sets';

const stage = document.createElement('div');
// A fixed size gives the workbook the same room on whatever screen the tests run.
stage.style.cssText = 'position: fixed; inset: 0; width: 900px; height: 500px';
document.body.append(stage);

let book: Spreadsheet | undefined;
afterEach(() => {
  book?.destroy();
  LmMessage.destroy();
});

const templates = () => ({ TOTAL_PAGE: 1, CUR_PAGE: 1, $PARAM: [] });
/**
 * Every cell points at style 0, so a test sets the look of a whole sheet by passing one style in
 * `more`. The first line decides how many columns there are.
 */
const sheetOf = (texts: unknown[][], more: Partial<SheetRecord> = {}) => {
  const rows: SheetRecord['rows'] = { len: texts.length };
  for (const [row, line] of texts.entries()) {
    rows[row] = { cells: Object.fromEntries(line.map((text, column) => [column, { text, styleRef: 0 }])) as never };
  }
  return new DataProxy('Sheet').setData({ rows, cols: { len: texts[0]!.length }, styles: [{}], ...more });
};
/**
 * The texts as a full grid; a place without a cell reads as an empty string, so gaps show up in
 * comparisons.
 */
const textsOf = (data: DataProxy) =>
  Array.from({ length: data.rows.len }, (_, row) =>
    Array.from({ length: data.cols.len }, (__, column) => data.getCell(row, column)?.text ?? ''),
  );

test('results join with their own looks, values in place of formulas, and merges where they went', () => {
  const first = sheetOf([['Name'], ['Ash'], [1]], { styles: [{ color: '#111111' }] });
  const next = sheetOf([['Name'], ['Elm'], ['=1+1']], {
    styles: [{ color: '#222222' }],
    merges: ['A2:A3'],
    waterMaskImageConfig: { '0:0': { url: 'logo.png' }, '2:0': { url: 'seal.png' } },
  });
  // The start row counts from 1, so '2' leaves out the heading of the second sheet, while that of
  // the first stays.
  const below = joinSheets('All', [first, next], { by: 'row', startRow: '2' }, templates);
  expect(textsOf(below)).toEqual([['Name'], ['Ash'], [1], ['Elm'], [2]]);
  expect([below.getCellStyle(1, 0)?.color, below.getCellStyle(3, 0)?.color]).toEqual(['#111111', '#222222']);
  // Two rows of the second sheet land below three of the first: its row 2 becomes row 4, and A2:A3
  // moves along to A4:A5.
  expect(below.merges.names).toEqual(['A4:A5']);
  // The picture at 0:0 lies in the heading that was left out and goes with it; the one at 2:0
  // moves down by two rows.
  expect(below.waterMaskImageConfig).toEqual({ '4:0': { url: 'seal.png' } });
  const beside = joinSheets('All', [first, next], { by: 'col', startColumn: 'a' }, templates);
  expect(textsOf(beside)[1]).toEqual(['Ash', 'Elm']);
});

test('a batch asks for every combination, and its sheets are named after them', () => {
  const define = (id: number, name: string): QueryParam => ({ id, name, type: 1, linkColumn: `${name}_column` });
  const [region, year, other] = [define(1, 'Region'), define(2, 'Year'), define(3, 'Other')];
  // A value of a parameter outside the batch, which has to come through into each set unchanged.
  const current: QueryParamValue[] = [{ id: 3, name: 'Other_column', value: 'kept' }];
  const choices = [
    { definition: region, values: ['East', 'West'] },
    { definition: year, values: [2025, 2026] },
  ];
  const sets = parameterSets(choices, current, [region, year, other]);
  // The last parameter changes fastest: both years of East come before the first of West.
  expect(sets.map(({ name }) => name)).toEqual(['East 2025', 'East 2026', 'West 2025', 'West 2026']);
  // Values go by the link column of their parameter, not by its name.
  expect(sets[3]!.values.map(({ name, value }) => [name, value])).toEqual([
    ['Other_column', 'kept'],
    ['Region_column', 'West'],
    ['Year_column', 2026],
  ]);
  // A token that no parameter answers to stays in the name as it was written.
  expect(getParamsName('$(Region)-$(Nobody)', sets[0]!, 'Sheet')).toBe('East-$(Nobody)');
  // A name of 31 characters is cut to its first 26, with a tilde to mark the cut.
  expect(getParamsName('x'.repeat(31), sets[0]!, 'Sheet')).toBe(`${'x'.repeat(26)}~`);
});

test('each bill of a batch has totals and names of its own', async () => {
  // The sample is shared with other tests and its first cell is overwritten below, hence the copy.
  const { config, data } = structuredClone(customerBill.setting) as {
    config: { sheets: { rows: { cells: { text?: string; formula?: string }[] }[] }[] };
    data: { dataConfig: never[] };
  };
  config.sheets[0]!.rows[0]!.cells[0]!.text = '=SUM(GETFIELD("销售订单","金额"))';
  // Each request is answered with the rows of both customers, so the totals 5 and 7 only come out
  // if a bill counts its own rows alone.
  const rows = [5, 7].map((amount, place) => ({ 客户: `客户${place + 1}`, 金额: amount, 数量: 1 }));
  const onUpdateData = async (): Promise<ReportDataset[]> => [{ name: '销售订单', response_data: rows }];
  book = spreadsheet(stage, { onUpdateData, mode: 'read' }, config, data.dataConfig);
  const [definition] = book.query.definitions;
  const values = ['客户1', '客户2'];
  const sets = parameterSets([{ definition: definition!, values }], [], book.query.definitions);
  // This spy lets the real call through and only records the blob, which is read back as a
  // workbook further down.
  const saved = vi.spyOn(URL, 'createObjectURL');
  // The click is held back so that the browser downloads nothing; the link it was called on still
  // tells the file name.
  const saving = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue();
  await runBatch(book, { model: 1, sets, sheets: ['账单'], sheetNames: '$(客户)', file: { fileName: '全部账单' } });
  expect(saving.mock.contexts.map((link) => (link as HTMLAnchorElement).download)).toEqual(['全部账单.xlsx']);
  saving.mockRestore();
  const workbook = new Workbook();
  await workbook.xlsx.load(await (saved.mock.lastCall![0] as Blob).arrayBuffer());
  saved.mockRestore();
  const heads = values.map((name) => [1, 2].map((row) => workbook.getWorksheet(name)!.getCell(row, 1).value));
  expect(heads).toEqual([
    [5, '致：客户1'],
    [7, '致：客户2'],
  ]);
});

test('the sets that failed are named, and all others are printed in their order', async () => {
  const { config, data } = customerBill.setting as { config: unknown; data: { dataConfig: never[] } };
  const rows = ['客户1', '客户2', '客户3', '客户4'].map((name) => ({ 客户: name, 金额: 5, 数量: 1 }));
  const answer: ReportDataset[] = [{ name: '销售订单', response_data: rows }];
  let asked = 0;
  // Only the second request is refused, which has to cost the batch 客户2 and nothing else.
  const onUpdateData = async () => (++asked === 2 ? Promise.reject(new Error('lost')) : answer);
  book = spreadsheet(stage, { onUpdateData, mode: 'read' }, config, data.dataConfig);
  const [definition] = book.query.definitions;
  const values = ['客户1', '客户2', '客户3', '客户4'];
  const sets = parameterSets([{ definition: definition!, values }], [], book.query.definitions);
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const printed: string[] = [];
  // Each page that is turned into an image is counted here, and an empty blob is handed on at once
  // in place of a drawing.
  vi.spyOn(HTMLCanvasElement.prototype, 'toBlob').mockImplementation((done) => {
    printed.push('page');
    done(new Blob([]));
  });
  // Empty blobs are no pictures, so real decoding would reject and hold up the printing.
  const frame = vi.spyOn(HTMLImageElement.prototype, 'decode').mockResolvedValue();
  await runBatch(book, { model: 2, sets, sheets: ['账单'] });
  // Four sets less the refused one leave three pages.
  expect(printed).toHaveLength(3);
  expect(document.body.textContent).toContain('客户2');
  for (const spy of [log, frame]) spy.mockRestore();
  vi.restoreAllMocks();
});

test('the dialog asks how to join the results of each sheet that is chosen', async () => {
  const sheets = ['Bills', 'Cities'].map((name) => ({ name, rows: [{ index: 0, cells: [{ col: 0, text: name }] }] }));
  book = spreadsheet(stage, { mode: 'read' }, { version: '2.0', sheets });
  await book.refresh();
  new BatchDialog(book, { model: 1, params: [] }).open();
  const dialog = page.getByRole('dialog');
  // The first field of each block ends in the bare name of its sheet, so its last child is enough
  // to read it.
  const asked = () =>
    [...document.querySelectorAll('.lm-batch-join > :first-child')].map(({ lastChild }) => lastChild!.textContent);
  await dialog.getByText('All in one sheet').click();
  expect(asked()).toEqual(['Bills', 'Cities']);
  await dialog.getByRole('combobox').click();
  // Bills is taken out and then put back. Although it was chosen last, it comes first again, since
  // the order is that of the workbook.
  for (const chosen of [['Cities'], ['Bills', 'Cities']]) {
    await page.getByRole('option', { name: 'Bills' }).click();
    expect(asked()).toEqual(chosen);
  }
  await userEvent.keyboard('{Escape}{Escape}');
});
