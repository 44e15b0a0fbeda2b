/*
 * Opens workbooks from templates in a real page and checks what a reader meets: rows, write
 * protection, query parameters, messages and the question before filled-in cells are lost. The
 * tests share one stage and the variable `book`, which each of them must set, since the cleanup
 * destroys whatever it holds. Most go through `open`, then wait for `refresh` before they look at
 * the cells.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { orderForm } from '../../../../sample-server/data/reports/orderForm';
import { salesByRegion } from '../../../../sample-server/data/reports/salesByRegion';
import type { ReportDataset, ReportDatasetEntry } from '../../../contracts/sheet';
import { setConfig } from '../../../widgets/base/config';
import { LmMessage } from '../../../widgets/message/LmMessage';
import { spreadsheet } from './factory';
import { Spreadsheet } from './Spreadsheet';

/**
 * A fixed place and size, so that the layout doesn't depend on what else the page holds.
 */
const stage = document.createElement('div');
stage.style.cssText = 'position: fixed; left: 0; top: 0; width: 900px; height: 400px';
document.body.append(stage);

let book: Spreadsheet;
// The tests look for messages and buttons by their Chinese text.
beforeEach(() => setConfig({ language: 'zh' }));
afterEach(() => {
  book.destroy();
  LmMessage.destroy();
});

interface Setting {
  config: unknown;
  data: { dataConfig: ReportDatasetEntry[] };
}

/**
 * Sets the shared `book`. The functions that it returns look at the workbook and the stage anew at
 * each call, so they can be used before and after a refresh.
 */
function open({ setting }: { setting: unknown }, onUpdateData?: () => Promise<ReportDataset[]>) {
  const { config, data } = setting as Setting;
  book = spreadsheet(stage, { showPreviewToolbar: false, onUpdateData }, config, data.dataConfig);
  return {
    cities: () => [2, 3].map((row) => book.data.getCell(row, 1)?.text),
    status: () => stage.querySelector('[role="status"]'),
  };
}

/**
 * One row for each city; they differ in nothing else, so the cities tell which answer is shown.
 */
const sales = (...cities: string[]): ReportDataset[] => [
  { name: 'orders', response_data: cities.map((city) => ({ region: 'North', city, quantity: 2, amount: 10 })) },
];

test.each(salesByRegion)(
  '"$name" shows the rows that were asked for last, however late others come',
  async (report) => {
    // Keeps the `resolve` of each request, so that the test decides in which order they are
    // answered.
    const answers: ((rows: ReportDataset[]) => void)[] = [];
    const { cities } = open(report, () => new Promise((resolve) => answers.push(resolve)));
    const late = book.refresh();
    const last = book.refresh();
    // Both requests must be under way before one is answered, or `answers[1]` might not exist yet.
    await vi.waitFor(() => expect(answers).toHaveLength(2));
    answers[1]!(sales('Ash', 'Birch'));
    await last;
    expect(cities()).toEqual(['Ash', 'Birch']);
    // The first request is answered after the second. Its promise still settles, but Cedar and Elm
    // must not replace Ash and Birch.
    answers[0]!(sales('Cedar', 'Elm'));
    await late;
    expect(cities()).toEqual(['Ash', 'Birch']);
    expect(book.data.settings.mode).toBe('read');
  },
);

test('a report with locked cells opens to be filled in', async () => {
  open(orderForm);
  await book.refresh();
  expect(book.data.settings.mode).toBe('edit');
});

// Each case gives the protection of the sheet, `editable` for the cells of columns 0 and 1, and
// whether each can be written. With the protection at 1, a cell without `editable` is locked, as
// is one with `false`; at 0 it is open.
test.each([
  [0, [undefined, true], [true, true]],
  [1, [undefined, true], [false, true]],
  [1, [false, undefined], [false, true]],
])(
  'with the protection at %j, readers may change cells that are open or locked (%j): %j',
  async (flag, own, expected) => {
    // Where `editable` is undefined the field is left out altogether, since spreading `false` adds
    // nothing.
    const cells = own.map((editable, col) => ({ col, text: 'x', ...(editable !== undefined && { editable }) }));
    const sheet = { rows: [{ index: 0, cells }], pageProtection: flag };
    const config = { version: '2.0', sheets: ['A', 'B'].map((name) => ({ name, ...sheet })) };
    open({ setting: { config, data: { dataConfig: [] } } });
    await book.refresh();
    // Both sheets have the same cells and protection, so a rule that reached only the sheet in
    // front would fail here.
    for (const data of book.datas) {
      expect([0, 1].map((ci) => data.canWrite({ sri: 0, sci: ci, eri: 0, eci: ci }))).toEqual(expected);
    }
  },
);

const query = {
  panelStyles: { isOpen: true, queryStyle: '1' },
  paramsManagement: { paramsConfig: [{ id: 1, name: '大区', type: 1, linkColumn: 'region', styleType: '5' }] },
};
const today = { name: 'A', rows: [{ index: 0, cells: [{ col: 0, text: 'x' }] }] };
const older = { name: 'A', SheetData: { cellConfig: [{ row: 0, column: 0, value: 'x' }] } };

// The same query in four places: `parameters`, `paramsConfig` beside sheets of either form, and
// `paramsConfig` within the `SheetData` of the first sheet, where the template is a bare list.
test.each([
  ['today', { version: '2.0', parameters: query, sheets: [today] }],
  ['yesterday', { version: '2.0', paramsConfig: query, sheets: [today] }],
  ['the designer', { version: '2.0', paramsConfig: query, sheets: [older] }],
  ['long ago', [{ ...older, SheetData: { ...older.SheetData, paramsConfig: query } }]],
])('a template of %s has its query', (_, config) => {
  open({ setting: { config, data: { dataConfig: [] } } });
  expect(book.query.definitions.map(({ name }) => name)).toEqual(['大区']);
  expect(book.panelParams).toBeDefined();
});

test('a template that nobody can read is told, and the sheet is free again', async () => {
  const { status } = open({ setting: { config: { nothing: 'known' }, data: { dataConfig: [] } } });
  const log = vi.spyOn(console, 'error').mockReturnValue();
  // The refresh must resolve although the template can't be read; the failure shows in the log and
  // in a message instead.
  await book.refresh();
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
  expect(document.body.textContent).toContain('报表加载失败');
  expect(status()).toHaveProperty('style.display', 'none');
});

test.each(['phone', 'pc'] as const)(
  'whoever asks anew on a %s is asked before what he has filled in goes',
  async (browserType) => {
    const { config } = orderForm.setting as Setting;
    const customer = { id: 1, name: '客户', type: 1, linkColumn: '客户', styleType: '1' };
    const parameters = {
      panelStyles: { isOpen: true, queryStyle: '1' },
      paramsManagement: { paramsConfig: [customer] },
    };
    // A copy, because `orderForm` is shared with other tests.
    const reportConfig = { ...(config as object), parameters };
    book = new Spreadsheet(stage, { showPreviewToolbar: false }, { browserType, reportConfig });
    await book.refresh();
    // The first 20 rows of 10 columns, row by row: place 57 is row 5, column 7.
    const places = Array.from({ length: 200 }, (_, place) => [Math.trunc(place / 10), place % 10] as const);
    const [ri, ci] = places.find(([row, col]) => book.data.canWrite({ sri: row, sci: col, eri: row, eci: col }))!;
    const text = () => book.data.getCellTextOrDefault(ri, ci);
    const before = text();
    // A button that still asks takes no click.
    const again = '.lmparams-mobile_button, [class*="_confirm"] button:not([class*="-btn-loading"])';
    // While no button matches, the click throws and `waitFor` tries again.
    const refresh = () => vi.waitFor(() => stage.querySelector<HTMLElement>(again)!.click());
    // Finds the button by its whole text, and tries again until the question is open and has it.
    const answer = (name: string) =>
      vi.waitFor(() => {
        const buttons = document.querySelectorAll<HTMLElement>('.lm-modal-open .lm-modal-confirm button');
        [...buttons].find(({ textContent }) => textContent === name)!.click();
      });
    // A column width is a change too, but nothing that was filled in, so the refresh after it must
    // not ask.
    book.data.changeData(() => book.data.cols.setWidth(0, 140));
    await refresh();
    await book.refresh();
    expect(document.querySelector('.lm-modal-open .lm-modal-confirm')).toBeNull(); // nothing would be lost
    // From here on there is something to lose: the first refresh is cancelled and keeps 42, the
    // second is confirmed and brings the earlier text back.
    book.sheet.dataSetCellText('42', 'finished', ri, ci);
    await refresh();
    await answer('取消');
    expect(text()).toBe('42');
    await refresh();
    await answer('刷新');
    // The click on the button doesn't wait for the refresh that it starts, so the text is polled.
    await expect.poll(text).toBe(before);
  },
);

test('whoever filters what he has filled in is asked once he is done with the filter', async () => {
  const { config, data } = salesByRegion[0]!.setting as Setting;
  const row = { region: 'East', city: 'Rome', quantity: 3, amount: 30 };
  const onUpdateData = async () => [{ name: 'orders', response_data: [row] }];
  book = spreadsheet(stage, { mode: 'edit', onUpdateData }, config, data.dataConfig);
  await book.refresh();
  // Fills in a cell below the header first, so that the filter has something to put at risk.
  book.sheet.dataSetCellText('42', 'finished', 2, 3);
  book.sheet.trigger('icon-click', book.data.getCell(1, 1)!, 1, 1, 'filter');
  await userEvent.keyboard('Oslo{Enter}');
  // Looked up at each call, since the dialog appears only some time after Enter.
  const question = () => document.querySelector('.lm-modal-open .lm-modal-confirm');
  await expect.poll(() => question()?.textContent).toContain('已填写的内容将丢失');
  // While the question is open, nothing has been reloaded yet.
  expect(book.data.getCellTextOrDefault(2, 3)).toBe('42');
  question()!.querySelector('button')!.click();
  expect(book.isHeaderInUse(1, 1)).toBe(false);
});
