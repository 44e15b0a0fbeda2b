/*
 * Runs the whole designer in a real browser page, with mocked reading and picking of data, and
 * checks what users see against what is stored. A new `Design` is put on a fixed stage before each
 * test and destroyed after it, so tests share only the stage and the mocks. Most of them load a
 * small template, act through the page or directly on the sheet, and then compare cells, panels or
 * the stored config. Controls are found by their Chinese names, so the language is set first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { reports } from '../../../../sample-server/data/reports';
import type { DataAssetTable } from '../../../contracts/data';
import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type { ReportDatasetEntry } from '../../../contracts/sheet';
import { parseCell } from '../../../kernel/cells/addresses';
import { newWorkbook, workbookFile } from '../../../platform/workbook';
import { setConfig } from '../../../widgets/base/config';
import { shownText } from '../../grid/cells/cellText';
import { HiddenSheets } from '../../output/entries';
import { expandConfig } from '../../template/upgrade';
import { toggleGroupTree } from '../dialogs/groupTree';
import { openTableSettings } from '../toolbar/dialogs/table';
import { Design } from './Design';

const stage = document.createElement('div');
// The fixed size keeps the layout the same from run to run, which tests with pointer positions
// depend on.
stage.style.cssText = 'position: fixed; inset: 0; width: 1300px; height: 700px';

/**
 * A data sheet with a single number field, as `readSheet` answers it.
 */
const sheetOf = (id: number, name: string) =>
  ({ id, name, type: 1, columns: [{ o_name: 'f', name: '金额', data_type: 2, valid: true }] }) as DataAssetTable;

let design: Design;
const pickData = vi.fn();
/**
 * Answers at once with a sheet of the id that was asked; one test swaps this for an answer that it
 * holds back.
 */
const readSheet = vi.fn(async (id: unknown) => sheetOf(Number(id), '订单'));

beforeEach(async () => {
  await page.viewport(1300, 700);
  setConfig({ language: 'zh' });
  document.body.append(stage);
  design = new Design(stage, {
    readSheet,
    readRows: vi.fn(),
    pickData,
    editData: vi.fn(),
    askTarget: vi.fn(),
    serverAddress: (address) => address,
  });
});
afterEach(() => {
  design.destroy();
  stage.remove();
});

const orders: ReportDatasetEntry = {
  ...{ name: 'kd07', oname: '订单', type: 1 },
  response_data: [{ 城市: '上海', 金额: 100 }],
};

/**
 * `more` is spread last, so a test can replace the rows of the only sheet, or add groups, merges
 * and a frozen area.
 */
const template = (more: Partial<ReportV2Config['sheets'][number]> = {}): ReportV2Config => ({
  version: '2.0',
  sheets: [{ name: 'A', rows: [{ index: 0, cells: [{ col: 0, text: 'x' }] }], ...more }],
});

const spreadsheets = reports.filter(({ type }) => type === 20);
test.each(spreadsheets)('"$name" is stored as it was opened', ({ setting }) => {
  const { config, data } = setting as { config: unknown; data: { dataConfig: ReportDatasetEntry[] } };
  const store = (from: unknown) => {
    design.load(from, data.dataConfig);
    expect(design.isChanged).toBe(false);
    // A copy, so that loading the next report can't alter the result that is compared later.
    return structuredClone(design.getData().config);
  };
  const first = store(config);
  // Compares the second storing with the first, not with the sample: the first may bring an older
  // form up to date, and from then on nothing may change.
  expect(store(first)).toEqual(first);
});

// Covers the way from a pointer position to a cell under zoom, scrolling, frozen rows and merges
// at once.
test('a field goes to the cell under the pointer, whatever is frozen, enlarged or merged there, or with Enter to the selected one', async () => {
  design.load(template({ freeze: 'A3', merges: ['B6:C7'] }), [orders]);
  const { spreadSheet } = design;
  spreadSheet.applyZoom(1.5);
  spreadSheet.sheet.verticalScrollbar.move({ top: 50 });
  await userEvent.click(page.getByRole('button', { name: 'kd07 【订单】' }));
  const field = page.getByText('金额').element().closest('li')!;
  const overlay = spreadSheet.sheet.overlayerEl.el;
  const box = spreadSheet.sheet.overlayerCEl.el.getBoundingClientRect();
  // Positions are given in sheet pixels and multiplied by the zoom of 1.5, so `drop(150, 30)`
  // lands 225 and 45 screen pixels from the corner of the overlay.
  const drop = (x: number, y: number) => {
    const at = { clientX: box.left + x * 1.5, clientY: box.top + y * 1.5, bubbles: true, cancelable: true };
    field.dispatchEvent(new DragEvent('dragstart', { bubbles: true, dataTransfer: new DataTransfer() }));
    // The pointer last hovered 150 pixels further right, so this passes only if the position of
    // the drop itself decides.
    overlay.dispatchEvent(new DragEvent('dragover', { ...at, clientX: at.clientX + 150 }));
    overlay.dispatchEvent(new DragEvent('drop', at));
    return design.selected()?.name;
  };
  // A height of 30 is still in the two frozen rows and gives B2. At 60 the scrolling by 50 counts,
  // which gives B5. The point at 250, 90 lies in the merge B6:C7, whose first cell takes the
  // field.
  expect([drop(150, 30), drop(150, 60), drop(250, 90)]).toEqual(['B2', 'B5', 'B6']);
  const binding = { source: 'kd07', field: '金额', role: 'detail', fieldType: 'number' };
  // Row 5 and column 1 are B6, counted from zero; `merge: [1, 1]` says that it covers one more row
  // and one more column, and must survive the drop.
  expect(spreadSheet.data.getCell(5, 1)).toMatchObject({ text: 'kd07.金额', binding, merge: [1, 1], expandDown: true });
  spreadSheet.sheet.undo();
  expect(spreadSheet.data.getCell(5, 1)?.binding).toBeUndefined();
  spreadSheet.addSheet(); // which is in front then
  spreadSheet.sheet.selectorSet(false, 1, 2);
  field.focus();
  await userEvent.keyboard('{Enter}');
  // Checked on `sheet.data`, the sheet in front, because the field must go to C2 of the added
  // sheet and not to the first one.
  expect(spreadSheet.sheet.data.getCell(1, 2)).toMatchObject({ text: 'kd07.金额', binding });
});

test('datasets that are picked again keep their codes, and a slow refresh brings back none that went', async () => {
  design.load(template(), [
    { name: 'kd07', oname: '订单', id: 108, path: '108', type: 4, source: 'table', columns: [] },
  ]);
  const fieldsOf = () =>
    design.report.datasets.map(({ name, columns }) => [name, columns?.map((column) => column.name)]);
  // Loading starts a refresh that nobody waits for, so the columns arrive a little later.
  await vi.waitFor(() => expect(fieldsOf()).toEqual([['kd07', ['金额']]]));
  // Learning the fields of a dataset is no edit by the user, so the report still counts as
  // unchanged.
  expect(design.isChanged).toBe(false);

  design.pickSheets();
  // The mock never opens a picker; the test takes the callback that it was given and plays the
  // user's choice itself.
  const [known, submit] = pickData.mock.lastCall!;
  expect(known).toBe(design.report.datasets);
  const picked = { type: 5, fields: [], params: [] };
  await submit([
    { ...picked, id: 108, name: 'kd07', oname: '订单', source: 'table' },
    { ...picked, id: 118, name: 'ab12', oname: '订单', source: 'datasheet' },
  ]);
  // Dataset 108 is known by its id and keeps both its code and its type 4, although it was picked
  // with type 5. The new one is read at once and so has columns.
  expect(design.report.datasets).toMatchObject([
    { name: 'kd07', type: 4, id: 108 },
    { name: 'ab12', type: 4, id: 118, path: '118', columns: [{ name: '金额', data_type: 2 }] },
  ]);

  let answer = (_: DataAssetTable) => {};
  // Each request puts its own resolver into `answer`, so after a refresh of two datasets the
  // variable belongs to the second, 118.
  readSheet.mockImplementation(() => new Promise((resolve) => (answer = resolve)));
  // The requests go out before the first wait inside `refreshDatasets`, so `answer` is already set
  // when it is called below.
  const refreshed = design.refreshDatasets();
  design.removeDataset(design.report.datasets[1]!);
  answer(sheetOf(118, '订单'));
  readSheet.mockImplementation(async (id) => sheetOf(Number(id), '订单'));
  await design.refreshDatasets();
  // Not awaited, because its request for dataset 108 is never answered and the promise stays open.
  void refreshed;
  expect(design.report.datasets.map(({ name }) => name)).toEqual(['kd07']);
});

test('toolbar, panel and formula bar show the selected cell, and write to it', async () => {
  const binding = { source: 'kd07', field: '金额', role: 'measure', aggregate: 'avg', fieldType: 'number' } as const;
  const rows = [{ index: 1, cells: [{ col: 1, binding, expandDown: true }] }];
  design.load(template({ rows, groups: [{ range: 'B2:C2' }] }), [orders]);
  const { sheet } = design.spreadSheet;
  // Moves the selection and then announces it, as toolbar and panels follow the event.
  const select = (ri: number, ci: number) => {
    sheet.selectorSet(false, ri, ci);
    sheet.triggerSelectEvent(ri, ci);
  };
  select(1, 1);
  const panel = page.getByRole('region', { name: '设置面板' });
  await expect.element(panel.getByRole('heading')).toHaveTextContent('单元格 B2');
  await expect.element(panel.getByRole('combobox', { name: '聚合' })).toHaveTextContent('平均值');
  await expect.element(panel.getByText('订单.金额')).toBeVisible();
  const bar = page.getByRole('textbox', { name: '单元格内容' });
  // The bar shows a bound cell by the code of its dataset, while the panel above shows the display
  // name.
  await expect.element(bar).toHaveValue('kd07.金额');

  select(4, 0);
  await userEvent.fill(panel.getByRole('textbox', { name: '内容' }), 'Total');
  await expect.element(bar).toHaveValue('Total');
  await userEvent.fill(panel.getByRole('textbox', { name: '添加前缀' }), 'In all ');
  // Content and prefix were typed into different fields and are separate steps: one undo takes the
  // prefix away and leaves `Total`.
  sheet.undo();
  await expect.element(panel.getByRole('textbox', { name: '添加前缀' })).toHaveValue('');
  await expect.element(bar).toHaveValue('Total');
});

// Choosing the dataset and then the field must end in the same cell as a drop, with `expandDown`
// set.
test('a field that is chosen in the panel lists its rows, as one that is dropped does', async () => {
  design.load(template(), [orders]);
  const { sheet } = design.spreadSheet;
  sheet.selectorSet(false, 2, 0);
  sheet.triggerSelectEvent(2, 0);
  const panel = page.getByRole('region', { name: '设置面板' });
  for (const [list, choice] of [
    ['数据集', '订单'],
    ['字段', '金额'],
  ] as const) {
    await panel.getByRole('combobox', { name: list }).click();
    await page.getByRole('option', { name: choice }).click();
  }
  expect(sheet.data.getCell(2, 0)).toMatchObject({ binding: { source: 'kd07', field: '金额' }, expandDown: true });
});

/**
 * A cell for a template row that is bound to `kd07`; 金额 is the only field here that counts as a
 * number.
 */
const bound = (col: number, field: string, role: 'detail' | 'dimension' | 'measure') => ({
  col,
  expandDown: true,
  binding: { source: 'kd07', field, role, fieldType: field === '金额' ? ('number' as const) : ('text' as const) },
});
/**
 * Reads the groups as they would be stored, not as the sheet holds them, so that the way through
 * `getData` is covered too.
 */
const storedGroups = () => (design.getData().config as ReportV2Config).sheets[0]!.groups ?? [];

// The last column is the expected `group.type`: 1 where a measure stands beside a dimension, 2
// where both cells are details.
test.each([
  ['of a total beside its groups adds up', 'dimension', 'measure', 1],
  ['of a list lists', 'detail', 'detail', 2],
] as const)('the first area %s', async (_, first, second, type) => {
  const cells = [bound(0, '城市', first), bound(1, '金额', second)];
  design.load(template({ rows: [{ index: 1, cells }] }), [orders]);
  const { sheet } = design.spreadSheet;
  sheet.selectorSet(false, 1, 0);
  // With `true` the selection is extended rather than moved, so it covers A2 to B2.
  sheet.selectorSet(true, 1, 1);
  const panel = page.getByRole('region', { name: '设置面板' });
  await panel.getByRole('tab', { name: '分组' }).click();
  await panel.getByRole('button', { name: '添加选区' }).click();
  expect(sheet.data.dataGroupConfig.map(({ group }) => [group.type, group.manger[0]?.label])).toEqual([
    [type, 'A2-B2'],
  ]);
});

// No area is chosen here: adding the order alone must create one over both cells of the list,
// A2:B2, and keep the order with it.
test('an order for a list without an area of its own is stored with the area of the list', async () => {
  const cells = [bound(0, '城市', 'detail'), bound(1, '金额', 'detail')];
  design.load(template({ rows: [{ index: 1, cells }] }), [orders]);
  const panel = page.getByRole('region', { name: '设置面板' });
  await panel.getByRole('tab', { name: '分组' }).click();
  await panel.getByText('数据排序').click();
  await panel.getByRole('button', { name: '添加排序' }).click();
  await expect.poll(storedGroups).toMatchObject([{ range: 'A2:B2', sort: expect.anything() }]);
});

// The columns are the name, what is added to the template, the text that the panel must show, and
// the number of aggregate lists on offer. The last two cases differ only in the range: B2:C2 ends
// in the row of the sum and offers none, whereas B2:C4 goes on below it and offers one.
test.each([
  ['outside groups says that it lists every row, and offers no aggregate', {}, /逐行列出/, 0],
  ['within a group names that', { groups: [{ range: 'B2:C2' }] }, /B2-C2/, 1],
  ['of a list has none either', { groups: [{ range: 'B2:C2', noAggregate: true }] }, /B2-C2/, 0],
  [
    'of a list that closes its groups has its subtotals',
    { groups: [{ range: 'B2:C4', noAggregate: true }] },
    /B2-C4/,
    1,
  ],
])('a sum %s', async (_, more, text, aggregates) => {
  const binding = { source: 'kd07', field: '金额', role: 'measure', aggregate: 'sum', fieldType: 'number' } as const;
  design.load(template({ rows: [{ index: 1, cells: [{ col: 1, binding, expandDown: true }] }], ...more }), [orders]);
  design.spreadSheet.sheet.selectorSet(false, 1, 1);
  design.spreadSheet.sheet.triggerSelectEvent(1, 1);
  const panel = page.getByRole('region', { name: '设置面板' });
  await expect.element(panel.getByText(text)).toBeVisible();
  // Counts rather than looks for a visible list, so that panel and dialog can be held to the same
  // number, zero included.
  const choices = (place: typeof panel) => place.getByRole('combobox', { name: '聚合' }).elements().length;
  expect(choices(panel)).toBe(aggregates);
  openTableSettings(design);
  const dialog = page.getByRole('dialog');
  expect(choices(dialog)).toBe(aggregates);
  // A cell that stands once always adds up.
  await dialog.getByRole('radio', { name: '不扩展' }).click();
  expect(choices(dialog)).toBe(1);
  // The pattern allows a space between the two characters of the label.
  await dialog.getByRole('button', { name: /^取\s?消$/ }).click();
  await expect.element(dialog).not.toBeInTheDocument();
});

test('the button for copied looks tells whether the next cell takes one', async () => {
  design.load(template(), []);
  const paint = page.getByTitle('格式刷');
  await paint.click();
  await expect.element(paint).toHaveAttribute('aria-pressed', 'true');
  await userEvent.keyboard('{Escape}');
  await expect.element(paint).toHaveAttribute('aria-pressed', 'false');
});

// The draft refers to another sheet, so the user has to be able to go there without ending it.
test('a formula that was begun in the bar is written into its own cell, whatever is looked at meanwhile', async () => {
  design.load({ ...template(), sheets: [...template().sheets, { name: 'B', rows: [] }] }, [orders]);
  const { spreadSheet } = design;
  const bar = page.getByRole('textbox', { name: '单元格内容' });
  const texts = () => spreadSheet.datas.map((data) => data.getCell(0, 0)?.text);
  await userEvent.click(bar);
  await userEvent.fill(bar, '=B!A1');
  // Going to sheet B in the middle of the formula must leave the draft in the bar, which the next
  // line checks.
  spreadSheet.selectSheet(1);
  await expect.element(bar).toHaveValue('=B!A1');
  await userEvent.type(bar, '+1{Enter}');
  // The formula lands in A1 of sheet A, A1 of sheet B stays empty, and sheet A comes to the front
  // again.
  await vi.waitFor(() => expect([texts(), spreadSheet.sheet.data.name]).toEqual([['=B!A1+1', undefined], 'A']));

  // The draft goes on in the cell, and comes back.
  spreadSheet.sheet.selectorSet(false, 0, 0);
  await userEvent.click(bar);
  await userEvent.fill(bar, '=SUM(1');
  // Opens the editor in the cell, which has to take over the unfinished text from the bar; what is
  // typed there is appended to it.
  spreadSheet.sheet.editorSet();
  await userEvent.keyboard(',2');
  await userEvent.click(bar);
  await expect.element(bar).toHaveValue('=SUM(1,2');
  await userEvent.keyboard('{Escape}');
  // Escape drops the draft, so the bar returns to the formula that was written in the first half.
  await expect.element(bar).toHaveValue('=B!A1+1');
});

test('another report in its place is one step, with its datasets', async () => {
  design.load(template(), [orders]);
  const before = design.getData();
  // An edit before the replacement, so that the undo can be seen to stop there and not go back to
  // the loaded report.
  design.spreadSheet.sheet.data.setCellText(3, 0, 'typed');
  const typed = design.getData();
  const proposal: ReportV2Config = { version: '2.0', sheets: ['B', 'C'].map((name) => ({ name, rows: [] })) };
  design.replace(proposal, []);
  const names = () => design.getData().config.sheets.map(({ name }) => name);
  // The datasets go with the report that they belonged to: the list that was passed is empty, and
  // so is the new one.
  expect([names(), design.report.datasets, design.isChanged]).toEqual([['B', 'C'], [], true]);
  design.spreadSheet.sheet.undo();
  expect(design.getData()).toEqual(typed);
  design.spreadSheet.sheet.undo();
  // Two steps back lead to the loaded state itself, which is why the report counts as unchanged
  // again.
  expect([design.getData(), design.isChanged]).toEqual([before, false]);
  design.spreadSheet.sheet.redo();
  // The first redo brings back the typed text, the second the replacement.
  design.spreadSheet.sheet.redo();
  expect(names()).toEqual(['B', 'C']);
});

// Two edits in a row: a rename that cells and formulas must follow, and a change of dataset that
// must leave role and aggregate alone.
test('cells follow a dataset to another name, and do what they did with the rows of another one', async () => {
  const binding = { source: '手工', field: '金额', role: 'measure' as const, aggregate: 'avg' };
  const cells = [
    { col: 0, binding },
    { col: 1, formula: '=SUM(GETFIELD("手工","金额"))' },
  ];
  const typed: ReportDatasetEntry = { name: '手工', type: 1, response_data: [{ 金额: 1 }] };
  design.load(template({ rows: [{ index: 0, cells }] }), [typed, { ...typed, name: '预算' }]);
  await page.getByTitle('更多').first().click();
  await page.getByRole('menuitem', { name: '编辑' }).click();
  await userEvent.fill(page.getByRole('dialog').getByRole('textbox', { name: '名称' }), '实际');
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /^确\s?定$/ })
    .click();
  const { spreadSheet } = design;
  const shown = () => [0, 1].map((ci) => spreadSheet.data.getCell(0, ci)?.text);
  // The name is exchanged in the binding and also inside the text of the `GETFIELD` formula.
  await expect.poll(shown).toEqual(['实际.金额', '=SUM(GETFIELD("实际","金额"))']);

  const panel = page.getByRole('region', { name: '设置面板' });
  await panel.getByRole('combobox', { name: '数据集' }).click();
  await page.getByRole('option', { name: '预算' }).click();
  await expect.poll(() => spreadSheet.data.getCell(0, 0)?.binding).toMatchObject({ ...binding, source: '预算' });
  spreadSheet.sheet.undo();
  // One undo for the change of dataset and one for the rename, which shows that renaming is a
  // single step although it touches several cells.
  spreadSheet.sheet.undo();
  expect([shown()[0], design.isChanged]).toEqual(['手工.金额', false]);
});

test('the open list of data groups follows another language, and a dialog from before it ends with the designer', async () => {
  design.load(template({ groups: [{ range: 'B2:C2' }] }), [orders]);
  toggleGroupTree(design);
  // The tree gives the area's group its title in the language of the page, so heading and title
  // both have to change later.
  await expect.element(page.getByRole('region', { name: '分组管理' })).toHaveTextContent(/^分组管理.*分组1/);
  // Opened before the language changes, to have a dialog that is older than the rebuilt panels.
  design.pickServices();
  await expect.element(page.getByRole('dialog')).toBeVisible();
  setConfig({ language: 'en' });
  design.speakAnew();
  // The pattern excludes Chinese characters before and after `Group1`, so a label that was left
  // untranslated fails the test.
  await expect
    .element(page.getByRole('region', { name: 'Data groups' }))
    .toHaveTextContent(/^[^一-鿿]*Group1[^一-鿿]*$/);
  await expect.element(page.getByRole('dialog')).toBeVisible();
  // The dialog outlives the rebuilding of the panels but not the designer.
  design.destroy();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('an imported workbook is stored with its merges, formats, names and hidden sheets, and computes as before', async () => {
  const book = await newWorkbook();
  const budget = book.addWorksheet('Budget');
  // Row 1 is taken by the merge, so the rows that are added next begin at row 2.
  budget.mergeCells('A1:C1');
  budget.getCell('A1').value = 2026;
  budget.addRows([
    ['Rent', 1200, { formula: 'B2*Rate' }],
    ['Food', 800, { formula: 'SUM(B:B)' }],
  ]);
  for (const [name, numFmt] of [
    ['B2', '#,##0.00'],
    ['C2', '0.0%'],
  ] as const)
    budget.getCell(name).numFmt = numFmt;
  budget.addRows([
    [
      42,
      46_148,
      { formula: 'SUM(D4:E4)' },
      new Date(Date.UTC(1899, 11, 30, 8, 30)),
      new Date(Date.UTC(1899, 11, 31, 6)),
    ],
  ]);
  // `entries()` counts from 0 and the columns of the workbook from 1, hence the shift.
  for (const [column, numFmt] of ['00000', 'aaaa', '[h]:mm', 'h:mm', '[h]:mm'].entries())
    budget.getCell(4, column + 1).numFmt = numFmt;
  // The rate stands on a hidden sheet and is reached only through the name `Rate`, so C2 fails if
  // either of them is lost.
  book.addWorksheet('Rates', { state: 'hidden' }).getCell('B1').value = 0.05;
  book.definedNames.add('Rates!$B$1', 'Rate');
  design.load(template(), []);
  await design.importWorkbook(await workbookFile(book));
  const { config } = design.getData();
  // The first sheet is the one from the template; the imported sheets are added behind it.
  const [, first, second] = config.sheets;
  expect([first!.merges, second!.hide]).toEqual([['A1:C1'], true]);
  // Computes from the stored config alone, without the open designer, so that nothing can come
  // from what is still in memory.
  const sheets = new HiddenSheets(expandConfig(config, []), {});
  const data = sheets.getSheetByName('Budget')!;
  const shown = ['B2', 'C2', 'C3', 'A4', 'B4', 'C4', 'D4'].map((name) => {
    const { row, col } = parseCell(name)!;
    const cell = data.getCell(row, col)!;
    return shownText(data, cell, row, col, data.styles[cell.styleRef!]!.format, () => ({}) as never).text;
  });
  // C2 is 1200 × 0.05 = 60, shown as 6000.0%. C4 adds 8:30 to one day and 6 hours, 8.5 + 30 = 38.5
  // hours, which must not wrap around at 24.
  expect(shown).toEqual(['1,200.00', '6000.0%', '2000', '00042', '星期三', '38:30:00', '8:30']);
  sheets.destroy();
});
