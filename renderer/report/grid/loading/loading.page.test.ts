/*
 * Drives the whole report spreadsheet in a page, from template, datasets and query to the cells a
 * reader gets. The tests share one stage element and the `book` variable: each test assigns its
 * own book, and the hook after it takes that book down. Data comes through an onUpdateData
 * callback, which several tests answer from variables they change between two refreshes, so that
 * one book meets different answers in turn. Results are read either as the raw text of a cell,
 * where a formula is still a formula, or through the table's renderer, which gives the computed
 * value.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { customerBill } from '../../../../sample-server/data/reports/customerBill';
import { monthlySales } from '../../../../sample-server/data/reports/monthlySales';
import { webServices } from '../../../../sample-server/data/reports/webServices';
import type { QueryParam } from '../../../contracts/query';
import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type { ReportDataset, ReportDatasetEntry } from '../../../contracts/sheet';
import { setConfig } from '../../../widgets/base/config';
import { LmMessage } from '../../../widgets/message/LmMessage';
import { spreadsheet } from '../workbook/factory';
import { Spreadsheet } from '../workbook/Spreadsheet';

const stage = document.createElement('div');
// The size is set by hand because an empty div has no height of its own for a table to be laid out
// in.
stage.style.cssText = 'position: fixed; inset: 0; width: 1000px; height: 600px';
document.body.append(stage);

let book: Spreadsheet;
// Spies are put back here too, so that a console silenced by one test does not swallow the errors
// of the next, even when an assertion fails halfway.
afterEach(() => {
  book.destroy();
  LmMessage.destroy();
  vi.restoreAllMocks();
});

interface Setting {
  config: ReportV2Config;
  data: { dataConfig: ReportDatasetEntry[] };
}

/**
 * Tests choose product and amount, and the region if they need to; any other column is overridden
 * by spreading the row, as with 产品类别 or 客户 below.
 */
const order = (产品: string, 金额: number, 大区 = '华东') => ({
  大区,
  城市: '上海',
  产品类别: '用品',
  产品,
  金额,
  数量: 1,
  状态: 1,
});
const orders = (...rows: ReturnType<typeof order>[]): ReportDataset[] => [{ name: '销售订单', response_data: rows }];

/** What a sheet lists in a column, between its head and its totals. */
const listed = (sheet: number, column: number) => {
  const data = book.getSheetByName(book.datas[sheet]!.name)!;
  // Rows are picked by their o_r and not by position, so the list stays right when a query brings
  // more or fewer of them.
  return Array.from({ length: data.rows.len }, (_, row) => data.getCell(row, column))
    .filter((cell) => cell?.o_r === 2)
    .map((cell) => cell?.text);
};

/** Clicks an icon of a header in the sheet in front. */
const clickHeader = (column: number, kind: string) =>
  book.sheet.trigger('icon-click', book.sheet.data.getCell(1, column)!, 1, column, kind);

test('headers sort and filter their own sheet, also after the next query, and never more than the author allows', async () => {
  const { config, data } = structuredClone(monthlySales.setting) as Setting;
  // This is the author's own condition on the second sheet. Of the amounts 3, 1, 9 and 2 it leaves
  // out 笔 with its 9, which is why the sorted list below reads 3, 2, 1.
  const notPens = { column: '产品', type: 6, value: '笔', data_type: 3 as const };
  config.sheets[1]!.groups![0]!.filter = { logic: 1, params: [{ logic: 1, params: [notPens] }] };
  let rows = orders(order('纸', 3), order('夹', 1), order('笔', 9), order('尺', 2));
  book = spreadsheet(stage, { onUpdateData: async () => rows }, config, data.dataConfig);
  await book.refresh();
  // Kept from before the click, to show that sorting the second sheet leaves the first one as it
  // was.
  const first = listed(0, 4);
  book.selectSheet(1);
  clickHeader(4, 'desc');
  // Polled, because the click returns before the sheet has been sorted.
  await expect.poll(() => listed(1, 4)).toEqual([3, 2, 1]);
  expect([listed(0, 4), book.sheet.data.name]).toEqual([first, '产品']);

  const filter = { type: 1, data_type: 3 as const, logic: 2 };
  // The reader's choice is set directly on the book, under dataset and column. It names 笔, which
  // the author has excluded, and leaves out 夹; so only 纸 and 尺 remain, still in descending order
  // of 3 and 2.
  book.filterCell['销售订单.产品'] = {
    ...{ name: '销售订单.产品', data_type: '3', o_r: 2, o_c: 1, header_r: 1, header_c: 1 },
    _filter: [{ logic: 1, params: ['笔', '纸', '尺'].map((value) => ({ ...filter, column: '销售订单.产品', value })) }],
  };
  await book.funRender();
  expect(listed(1, 1)).toEqual(['纸', '尺']);
  // New rows under the same sort and filter: 尺 now leads with 7 before 纸 with 5, and 夹 stays
  // hidden until the choice is emptied below.
  rows = orders(order('尺', 7), order('纸', 5), order('夹', 1));
  await book.refresh();
  expect(listed(1, 1)).toEqual(['尺', '纸']);
  book.filterCell['销售订单.产品']!._filter = [];
  await book.funRender();
  expect(listed(1, 1)).toEqual(['尺', '纸', '夹']);
});

test('column filters of the query leave out rows, and other values ask the dataset', async () => {
  const { config, data } = monthlySales.setting as Setting;
  const asked: unknown[] = [];
  // Only names and values are kept of each question, so that the comparison below does not depend
  // on the other properties of a parameter.
  const onUpdateData = async (_: unknown, params: { name: string; value: unknown }[]) => {
    asked.push(params.map(({ name, value }) => [name, value]));
    // Both rows come back although only 家具 is wanted, so the page itself has to leave out 纸.
    return orders(order('纸', 3), { ...order('夹', 1), 产品类别: '家具' });
  };
  book = spreadsheet(stage, { onUpdateData }, config, data.dataConfig, { 年份: '2026' });
  await book.commitUpdate([
    { id: 1, name: '大区', type: 2, value: '华东' },
    { id: 2, name: '产品类别', type: 1, styleType: '2', valueType: 3, value: ['家具'] },
  ]);
  // 产品类别 must be absent here, since it is applied to the rows afterwards. 年份 was never committed;
  // it comes from the values given when the book was made.
  expect(asked.at(-1)).toEqual([
    ['大区', '华东'],
    ['年份', '2026'],
  ]);
  expect(listed(1, 1)).toEqual(['夹']);
});

test('rows come from where each dataset has them, and formulas know it by both of its names', async () => {
  // The first formula uses the oname 订单, while the answer for that dataset arrives under its name
  // ab12.
  const cells = ['订单', 'cd34', 'rows'].map((name, col) => ({ col, formula: `=SUM(GETFIELD("${name}","金额"))` }));
  const config = { version: '2.0', sheets: [{ name: '合计', rows: [{ index: 0, cells }] }] };
  const datasets = [
    { name: 'ab12', oname: '订单', id: 7, path: '7', type: 4, datasheetType: 2, response_data: [] },
    { name: 'cd34', id: 8, path: '8', type: 5, response_data: [] },
    { name: 'rows', type: 2, response_data: [{ 金额: 3 }, { 金额: 4 }] },
  ];
  // Each answer holds 1 and the id of its dataset, so a mix-up would show in the sums: 1 + 7 = 8
  // for ab12 and 1 + 8 = 9 for cd34. The dataset that brings its own rows gives 3 + 4 = 7 and must
  // not be asked for.
  const onUpdateData = vi.fn(async (asked: ReportDatasetEntry[]) =>
    asked.map(({ name, id }) => ({ name, response_data: { columns: ['金额'], data: [[1], [Number(id)]] } })),
  );
  book = spreadsheet(stage, { onUpdateData }, config, datasets);
  await book.refresh();
  expect(onUpdateData.mock.calls.at(-1)![0].map(({ name }) => name)).toEqual(['ab12', 'cd34']);
  const shown = (column: number) => {
    const cell = book.data.getCell(0, column)!;
    return book.sheet.table.fmtRender(cell.text, cell, [0, column], book.data);
  };
  expect(cells.map(({ col }) => Number(shown(col)))).toEqual([8, 9, 7]);
});

// The second run differs only by one more dataset, which is empty and repeats the name orders. The
// typed notes are still expected, so the first dataset of a name has to win.
test.each([
  ['the engine', []],
  ['the older engine', [{ name: 'orders', type: 1, response_data: [] }]],
])('what somebody has typed into the data is never computed by %s', async (_, others) => {
  // Each text would do harm if it were computed: the first would read 2, the second would fetch
  // 9000 from wages despite its leading space, and the last is a formula with an open quote.
  const typed = ['=1+1', ' =GETFIELD("wages","amount",1)', 'a=b', '="'];
  const binding = { source: 'orders', field: 'note', role: 'dimension' as const };
  const cells = [
    { col: 0, expandDown: true, binding },
    { col: 1, expandDown: true, formula: '=A1&"!"' },
  ];
  const config = {
    version: '2.0',
    sheets: [{ name: 'Notes', groups: [{ range: 'A1:B1' }], rows: [{ index: 0, cells }] }],
  };
  const orders = { name: 'orders', type: 1, response_data: typed.map((note) => ({ note })) };
  const wages = { name: 'wages', type: 1, response_data: [{ amount: 9000 }] };
  vi.spyOn(console, 'warn').mockReturnValue();
  book = spreadsheet(stage, {}, config, [orders, wages, ...others]);
  await book.refresh();
  const shown = (row: number, column: number) => {
    const cell = book.data.getCell(row, column)!;
    return book.sheet.table.fmtRender(cell.text, cell, [row, column], book.data);
  };
  const notes = typed.map((_, row) => [shown(row, 0), shown(row, 1)]);
  // The order of the rows is left open; what counts is that each text stands beside its own
  // formula.
  expect(notes).toEqual(expect.arrayContaining(typed.map((text) => [text, `${text}!`])));
});

// The large count checks that the place of a picture also holds when the cell above it expands to
// very many rows.
test.each([3, 100_000])('a picture over a cell goes where the cell goes, in a sheet of %i rows', async (count) => {
  const over = (url: string) => ({ waterMaskImageConfig: { url, layer: 2 } });
  const binding = { source: 'orders', field: 'city', role: 'dimension' as const };
  const rows = [
    { index: 0, cells: [{ col: 0, text: 'Bill', ...over('logo.png') }] },
    { index: 1, cells: [{ col: 0, expandDown: true, binding }] },
    { index: 2, cells: [{ col: 1, text: '', ...over('seal.png') }] },
  ];
  // The city names repeat after three, so without noAggregate equal ones could be merged and the
  // picture below would not move by the full count.
  const groups = [{ range: 'A2:A2', noAggregate: true }];
  const config = { version: '2.0', sheets: [{ name: 'Bill', groups, rows }] };
  const cities = Array.from({ length: count }, (_, row) => ({ city: `C${row % 3}` }));
  book = spreadsheet(stage, {}, config, [{ name: 'orders', type: 1, response_data: cities }]);
  await book.refresh();
  // Keys are row and column of the finished sheet. The logo stays at 0:0, while the seal moves
  // from template row 2 to count + 1, which is row 4 for three cities.
  const placed = Object.entries(book.data.waterMaskImageConfig).map(([place, { url }]) => [place, url]);
  expect(placed).toEqual([
    ['0:0', 'logo.png'],
    [`${count + 1}:1`, 'seal.png'],
  ]);
});

test('rows that do not come leave those of the same question, and never a total of nothing', async () => {
  const { config, data } = structuredClone(customerBill.setting) as Setting;
  let isLost = false;
  let isDenied = false;
  const rows = ['客户1', '客户2'].map((客户) => ({ ...order('纸', 3), 客户 }));
  // The flags are read at each call, so flipping one changes the answer to the next refresh only.
  const onUpdateData = async (): Promise<ReportDataset[]> => [
    { name: '销售订单', response_data: isLost ? [] : rows, isFailed: isLost },
    { name: '工资', response_data: [], isFailed: isDenied, isDenied },
  ];
  book = spreadsheet(stage, { onUpdateData }, config, data.dataConfig);
  const { id } = book.query.definitions[0]!;
  const ask = (name: string) => book.query.dialog!.form.setValue(id, name, 'reader');
  const shown = (row: number, column: number) => {
    const cell = book.data.getCell(row, column)!;
    return book.sheet.table.fmtRender(cell.text, cell, [row, column], book.data);
  };
  // Gives the customer that the drawn sheet names in its head. It waits for a frame and draws
  // first, so that the parameter is not read from an earlier drawing.
  const head = async () => {
    await new Promise(requestAnimationFrame);
    book.sheet.table.render();
    return book.sheet.table.fmtRender('$PARAM(客户)', {}, [0, 0]);
  };
  const log = vi.spyOn(console, 'error').mockReturnValue();
  // The very first query fails, so there are no earlier rows to fall back on: fixed text stays,
  // and amounts are unknown instead of 0.
  isLost = true;
  await book.refresh();
  expect([shown(0, 0), shown(3, 2), shown(4, 4)]).toEqual(['账单', '#N/A', '#N/A']);
  isLost = false;
  await book.refresh();
  ask('客户1');
  await book.refresh();
  ask('客户2');
  // 客户2 is chosen but not yet asked for. The head still names the customer whose rows are on show,
  // while the parameters already hold the next one.
  expect([await head(), book.getRuntimeParamsSync()[0]?.value]).toEqual(['客户1', '客户2']);
  isLost = true;
  await book.refresh();
  // The rows at hand answer 客户1, so they must not appear under the name of 客户2.
  expect([await head(), shown(4, 4)]).toEqual(['客户2', '#N/A']);
  isLost = false;
  await book.refresh();
  isLost = true;
  await book.refresh();
  // This time the same question was answered just before, so its rows stay and the amount is still
  // 3.
  expect([await head(), shown(4, 4)]).toEqual(['客户2', 3]);
  // Rows are still failing here, and were covered by the kept ones until now. A denial ends that,
  // even though it is another dataset that is denied.
  isDenied = true;
  await book.refresh();
  log.mockRestore();
  expect(shown(4, 4)).toBe('#N/A');
});

test('choices that failed to come are read again with the next query', async () => {
  const { config, data } = structuredClone(monthlySales.setting) as Setting;
  let isFailed = true;
  // The rows are there even while isFailed is set, so the flag alone has to keep them from being
  // offered as choices.
  const onUpdateData = async () => orders(order('纸', 3)).map((answer) => ({ ...answer, isFailed }));
  book = spreadsheet(stage, { onUpdateData }, config, data.dataConfig);
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const offered = () => book.query.definitions.map(({ id }) => book.query.getCurrentParamOptions(id).length);
  await book.refresh();
  expect(offered()).toContain(0);
  isFailed = false;
  await book.refresh();
  // Polled, because the choices may arrive after the refresh has ended.
  await expect.poll(offered).not.toContain(0);
  log.mockRestore();
});

test('each web service has its own rows, equal questions are sent once, and a refusal is told', async () => {
  setConfig({ language: 'zh' });
  const { config, data } = structuredClone(webServices.setting) as Setting;
  // Same settings under another name, so both datasets ask the same question and have to share one
  // answer.
  const twin = { ...data.dataConfig[0]!, name: '部门副本' };
  const sent: string[] = [];
  vi.spyOn(window, 'fetch').mockImplementation(async (address, options) => {
    const path = String(address).split('/s/public/api/')[1]!;
    sent.push(`${options?.method ?? 'GET'} ${path}`);
    if (path === '') return Response.json({ results: [] });
    if (path === '12') return Response.json({ detail: '访问密钥无效' }, { status: 401 });
    return Response.json({ columns: ['部门', '上级'], data: [['设计部', '产品中心']] });
  });
  vi.spyOn(console, 'error').mockReturnValue();
  book = spreadsheet(stage, { onUpdateData: async () => orders(order('纸', 3)) }, config, [...data.dataConfig, twin]);
  await book.refresh();
  // Sorted, since the order of sending does not matter. Each request appears once, although the
  // twin needs GET 103 as well.
  expect(sent.toSorted()).toEqual(['GET ', 'GET 103', 'POST 12']);
  expect(book.cacheDatas.map(({ name }) => name)).toEqual(['销售订单', '部门', '部门人数', '部门副本']);
  // One row with three sources side by side: a service that answered, the one refused with 401,
  // whose cell becomes a formula for an unknown value, and the ordinary dataset.
  expect([2].map((row) => [0, 3, 6].map((column) => book.data.getCell(row, column)?.text))).toEqual([
    ['设计部', '=NA()', '华东'],
  ]);
  expect(document.body.textContent).toContain('部门人数，访问密钥无效');
  setConfig({ language: undefined });
});

test('a report that waits for its reader shows its empty template, and only the buttons that he may use', async () => {
  const { config, data } = structuredClone(monthlySales.setting) as Setting;
  Object.assign((config.parameters as { panelStyles: object }).panelStyles, { initLoad: false });
  const onUpdateData = vi.fn(async () => orders(order('纸', 3)));
  const permissions = { export: false, print: false };
  book = spreadsheet(stage, { onUpdateData, permissions }, config, data.dataConfig);
  await book.open();
  // Calls marked as params are let through, because they read the choices for the query and not
  // the rows of the report.
  expect(onUpdateData.mock.calls.filter((call: unknown[]) => call[2] !== 'params')).toEqual([]);
  expect([book.data.getCell(1, 0)?.text, book.data.settings.mode]).toEqual(['大区', 'read']);
  expect(stage.querySelectorAll('.lm-report-toolbar button')).toHaveLength(4);
  // Else nobody could fill in what is required.
  expect(book.query.definitions.map(({ id }) => book.query.getCurrentParamOptions(id).length)).not.toContain(0);
  await book.refresh();
  expect(listed(0, 4)).toEqual([3]);
});

test('a dialog for the query opens by itself where its author wants that', async () => {
  const config = structuredClone((customerBill.setting as Setting).config);
  Object.assign((config.parameters as { panelStyles: object }).panelStyles, { defaultOpen: true });
  book = spreadsheet(stage, { onUpdateData: async () => orders(order('纸', 3)) }, config, []);
  await book.open();
  await expect.poll(() => document.querySelector('[role="dialog"]')?.textContent).toContain('客户');
});

test('behind a panel that is switched off counts what author and address have set, and no first choice', async () => {
  const config = structuredClone((customerBill.setting as Setting).config);
  // These point into the cloned config, so changing them changes the template for each book made
  // afterwards.
  const { panelStyles, paramsManagement } = config.parameters as {
    panelStyles: object;
    paramsManagement: { paramsConfig: QueryParam[] };
  };
  Object.assign(panelStyles, { isOpen: false });
  const [customer] = paramsManagement.paramsConfig;
  const asked = (more: Partial<QueryParam>, address: Record<string, unknown> = {}) => {
    // At the first call this is the book of the test before, already destroyed by the hook, or
    // undefined if this test runs alone.
    book?.destroy();
    // customDefaultValue is not reset, so 客户7 from the first call stays on the parameter; the
    // later cases show that it does not count with another defaultValue.
    Object.assign(customer!, { type: 1, defaultValue: 1, styleType: '1' }, more);
    book = spreadsheet(stage, { onUpdateData: async () => [] }, config, [], address);
    return book.getRuntimeParamsSync().map(({ value }) => value);
  };
  expect(asked({ defaultValue: 3, customDefaultValue: '客户7' })).toEqual(['客户7']);
  // This one is not held in `book`, so the hook cannot reach it and it is destroyed right below.
  const onPhone = new Spreadsheet(stage, {}, { browserType: 'phone', reportConfig: config });
  expect(onPhone.getRuntimeParamsSync()).toMatchObject([{ value: '客户7' }]);
  onPhone.destroy();
  expect([asked({ type: 2 }), asked({ type: 2, defaultValue: '', styleType: '2' })]).toEqual([['客户1'], []]);
  // The address gives 客户7 where the same parameter without it gives nothing, so the first choice
  // is not taken silently.
  expect([asked({}, { 客户: '客户7' }), asked({})]).toEqual([['客户7'], []]);
  // A batch still goes through the values of its parameters.
  expect(book!.query.definitions.map(({ name }) => name)).toContain('客户');
});
