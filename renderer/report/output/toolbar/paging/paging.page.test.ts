/*
 * Opens a small report of cities in a real grid in the browser and turns its pages by rows, by
 * groups and by paper. `open` puts the workbook into the shared `book`, which the helpers read and
 * which is destroyed after each test. The expected numbers all come from one sheet of 27 rows: a
 * head, 25 cities and a total.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { ReportV2Config, TemplateSheet } from '../../../../contracts/reportTemplate';
import type { SheetPaging } from '../../../../contracts/sheet';
import { shownText } from '../../../grid/cells/cellText';
import { spreadsheet } from '../../../grid/workbook/factory';
import type { Spreadsheet } from '../../../grid/workbook/Spreadsheet';
import { HiddenSheets, templatesOf } from '../../entries';
import { sheetsOnPaper } from './ReportPaging';

const stage = document.createElement('div');
stage.style.cssText = 'position: fixed; inset: 0; width: 900px; height: 500px';
document.body.append(stage);

/**
 * `open` has to run in each test before anything reads this.
 */
let book: Spreadsheet;
afterEach(() => book.destroy());

const list = (field: string) => ({
  expandDown: true,
  binding: { source: 'orders', field, role: 'dimension' as const },
});

/** Cities by region, with room for a remark, below a head and above a total and a foot. */
const sheet = (paging: SheetPaging, total: string, print?: TemplateSheet['print']): TemplateSheet => ({
  name: 'Cities',
  paging,
  print,
  dataSources: [{ name: 'orders', sourceType: 'dataset', sourceRef: '1' }],
  groups: [{ range: 'A2:C2', label: 'A2-C2' }],
  rows: [
    { index: 0, cells: ['Region', 'City', 'Remark'].map((text, col) => ({ col, text })) },
    {
      index: 1,
      cells: [
        { col: 0, ...list('region'), binding: { ...list('region').binding, merge: true } },
        { col: 1, ...list('city') },
        { col: 2, expandDown: true, editable: true },
      ],
    },
    { index: 2, cells: [{ col: 0, formula: total }] },
  ],
});

/**
 * The first 12 are East and the other 13 West. In the whole sheet the cities stand in rows 1 to 25
 * and the total in row 26, counted from 0.
 */
const rows = Array.from({ length: 25 }, (_, place) => ({
  region: place < 12 ? 'East' : 'West',
  city: `City ${String(place + 1).padStart(2, '0')}`,
}));

/**
 * Unless a test gives another total, it counts the cities of its own page only.
 */
async function open(paging: SheetPaging, total = '=COUNTA($page(B2))', print?: TemplateSheet['print']): Promise<void> {
  const config: ReportV2Config = { version: '2.0', sheets: [sheet(paging, total, print)] };
  const orders = { name: 'orders', type: 1, response_data: rows };
  book = spreadsheet(stage, {}, config, [orders]);
  await book.pivotData(config, [orders]);
}

/**
 * The default is read at each call, so after a turn it is the new page that is read. A formula
 * answers with its result, other cells with their text, and a missing cell with undefined.
 */
const textsOf = (column: number, data = book.data) =>
  Array.from({ length: data.rows.len }, (_, row) => data.getCell(row, column)).map(
    (cell) => cell?.cacheResult ?? cell?.text,
  );

/**
 * Rows count from 1 here, unlike the `index` of the template: 1 is the head, 2 the cities and 3
 * the total.
 */
const enable = (row: number) => ({ start: row, end: row, enable: true });

// Head and foot take two of the 10 rows, which leaves 8 cities: 8 + 8 + 8 + 1 makes four pages.
// The last is filled up with 7 empty rows and keeps its length of 10.
test('pages of rows have head and foot, and a foot that counts its page', async () => {
  await open({ type: 1, count: 10, tailFill: 1, repeatRowHead: enable(1), repeatRowFoot: enable(3) });
  expect([book.paging.current, book.paging.total]).toEqual([1, 4]);
  expect(textsOf(1)).toEqual(['City', ...rows.slice(0, 8).map(({ city }) => city), undefined]);
  expect(textsOf(0).at(-1)).toBe(8);
  book.paging.turnTo(4);
  expect(textsOf(1).filter(Boolean)).toEqual(['City', 'City 25']);
  expect([textsOf(0).at(-1), book.data.rows.len]).toEqual([1, 10]);
  for (const impossible of [0, 5, Number.NaN]) {
    book.paging.turnTo(impossible);
    expect(book.paging.current).toBe(1);
  }
});

// Only the foot repeats. The first page holds the head, 8 cities and the foot, the second 9 cities
// and the foot.
test.each([
  ['=COUNTA($page(B2))&" of "&COUNTA(B2)', ['8 of 25', '9 of 25']],
  ['="Page "&$CUR_PAGE()&" of "&COUNTA(B2)', ['Page 1 of 25', 'Page 2 of 25']],
  ['=$CUR_PAGE()&": "&COUNTA($page(B2))&" of "&COUNTA(B2)', ['1: 8 of 25', '2: 9 of 25']],
])('on the first two pages %s is %j', async (formula, expected) => {
  await open({ type: 1, count: 10, repeatRowFoot: enable(3) }, formula);
  const shown = [1, 2].map((page) => {
    book.paging.turnTo(page);
    const { data, sheet } = book;
    const row = data.rows.len - 1;
    // Page numbers are filled in when the cell is shown, so the stored result is not enough and
    // the values of the table are needed.
    return shownText(data, data.getCell(row, 0)!, row, 0, undefined, () => sheet.table.templateValues()).text;
  });
  expect(shown).toEqual(expected);
});

test('what is typed on a page is there again, and goes into files with all other rows', async () => {
  await open({ type: 1, count: 10 });
  book.data.setCellText(3, 2, 'Call first');
  book.paging.turnTo(3);
  expect(textsOf(2)).not.toContain('Call first');
  book.paging.turnTo(1);
  expect(textsOf(2)[3]).toBe('Call first');
  // No page is turned after this edit: getPrintPivotData itself has to take it back into the whole
  // sheet.
  book.data.setCellText(4, 2, 'Closed');
  const [whole] = book.paging.getPrintPivotData(book.datas);
  expect(whole!.rows.len).toBe(27);
  expect(textsOf(2, whole).slice(3, 5)).toEqual(['Call first', 'Closed']);
  expect(book.getSheetByName('cities')!.rows.len).toBe(27);
});

test('a formula that is typed over another one counts what it says', async () => {
  // A page of 50 has room for all 27 rows, so row 26 of the page is the total.
  await open({ type: 1, count: 50 });
  expect(textsOf(0).at(-1)).toBe(25);
  book.data.setCellText(26, 0, '=SUM(2,3)');
  // Paging listens to this event to take the edit back and load the page again, which gives the
  // new formula its result.
  book.sheet.trigger('cell-edited', null, 26, 0);
  expect(textsOf(0).at(-1)).toBe(5);
});

test.each(['Call first', '=1+1'])(
  '%s, still being typed when the page is turned or read anew, stays in its cell',
  async (typed) => {
    await open({ type: 1, count: 10 });
    // Leaves the editor open: no Enter is pressed, so turning the page has to finish the entry.
    const type = async () => {
      book.sheet.selectorSet(false, 3, 2);
      book.sheet.editorSet();
      await userEvent.keyboard(typed);
    };
    await type();
    // The editor is cleared before the pager takes the page back; the other way round the text
    // would miss the whole sheet.
    book.paging.turnTo(2);
    expect(textsOf(2)).not.toContain(typed);
    expect([book.sheet.editor.isFormulaEditing(), textsOf(2, book.getSheetByName('cities'))[3]]).toEqual([
      false,
      typed,
    ]);
    await type();
    await book.funRender();
    expect(book.sheet.editor.el.checkVisibility()).toBe(false);
    // Keys that come after the reload must not write the old entry into the new sheet. Column C
    // then holds nothing but its heading.
    await userEvent.keyboard('{Escape}{Enter}');
    expect([book.sheet.data, textsOf(2).filter(Boolean)]).toEqual([book.datas[0], ['Remark']]);
  },
);

// East is merged over rows 1 to 12 and the second page shows rows 5 to 9, all of them inside. On
// the page that is A1:A5, and its text has to be copied from the cell where the merge begins.
test('a merged cell goes on over the edge of a page, with its text', async () => {
  await open({ type: 1, count: 5 });
  book.paging.turnTo(2);
  expect(textsOf(0)[0]).toBe('East');
  expect(book.data.merges.names).toContain('A1:A5');
});

test('a page for each group prints as a sheet for each, without losing a row', async () => {
  await open({ type: 3, targetGroup: 'A2:C2' });
  const sheets = book.paging.getPrintPivotData(book.datas);
  expect([sheets.length, book.paging.total]).toEqual([2, 2]);
  expect(sheets.map(({ name }) => name)).toEqual(sheets.map((_, place) => `Cities-${place + 1}`));
  // The head goes with the first group and the total with the last: 13 + 14 rows.
  expect(sheets.reduce((count, { rows: { len } }) => count + len, 0)).toBe(27);
});

// The same repetition is set once for the screen and once for the paper, and has to give the same
// sheets. Each foot counts its own group, 12 and 13.
test.each<[string, SheetPaging, Record<string, ReturnType<typeof enable>>]>([
  ['pages of the screen', { type: 3, repeatRowHead: enable(1), repeatRowFoot: enable(3) }, {}],
  ['pages of paper', { type: 3 }, { repeatRowHead: enable(1), repeatRowFoot: enable(3) }],
])('each group has the head and the foot that stand on all %s', async (_, paging, repeat) => {
  await open({ ...paging, targetGroup: 'A2:C2' }, '=COUNTA($page(B2))', { repeat });
  const sheets = book.paging.getPrintPivotData(book.datas);
  expect(sheets.map((data) => [textsOf(0, data)[0], textsOf(0, data).at(-1)])).toEqual([
    ['Region', 12],
    ['Region', 13],
  ]);
  // Rows of the group itself are those of each group already.
  await open({ ...paging, targetGroup: 'A2:C2', repeatRowHead: enable(2), repeatRowFoot: enable(2) });
  // These are the lengths without any repetition, so no city was added twice.
  expect(book.paging.getPrintPivotData(book.datas).map(({ rows: { len } }) => len)).toEqual([13, 14]);
});

test('a sheet that nobody sees is printed by groups, too, and keeps the values of its own query', async () => {
  await open({ type: 3, targetGroup: 'A2:C2' });
  const records = await book.requestData([]);
  const asked = [{ name: 'region', value: 'East' }];
  // These sheets have never been in front and have no pager, so sheetsOnPaper makes one. The
  // parameters have to reach the sheet of each group.
  const hidden = new HiddenSheets([{ ...records[0]!, _sheetParams: asked }], book.options);
  const sheets = hidden.datas.flatMap((data) => sheetsOnPaper(data));
  expect(sheets.map((data) => templatesOf(book)(data).$PARAM)).toEqual([asked, asked]);
  hidden.destroy();
});

test('a report by paper shows the pages that are printed', async () => {
  await open({ type: 2 });
  expect(book.paging.total).toBe(1);
  // The picture of the page arrives some time after the report has opened, hence the polling.
  await expect.poll(() => stage.querySelector('img')?.naturalWidth ?? 0).toBeGreaterThan(1000);
  // Without this option checkVisibility ignores the CSS property `visibility`.
  expect(book.sheet.tableEl.el.checkVisibility({ visibilityProperty: true })).toBe(false);
});
