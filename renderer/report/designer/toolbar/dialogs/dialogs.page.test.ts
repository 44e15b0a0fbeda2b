/*
 * Works the toolbar's dialogs as a user would, in a real page, and checks what they leave in the
 * report. A test selects cells, opens a dialog by its title, confirms or cancels it, and then
 * reads the cells or the whole config; some also undo, reload or expand the stored report. The
 * stage element is shared, while each test gets a new `Design` that is destroyed afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { deliveryNote } from '../../../../../sample-server/data/reports/deliveryNote';
import type { ReportV2Config } from '../../../../contracts/reportTemplate';
import type { ReportDatasetEntry, SheetCell } from '../../../../contracts/sheet';
import { setConfig } from '../../../../widgets/base/config';
import { expandReport } from '../../../grid/loading/expandReport';
import { setElement } from '../../engine/commands';
import { Design } from '../../engine/Design';
import { dialogs } from '.';
import { formatDialogs } from './formats';

const stage = document.createElement('div');
stage.style.cssText = 'position: fixed; inset: 0; width: 1400px; height: 700px';
let design: Design;
const askTarget = vi.fn();

beforeEach(async () => {
  await page.viewport(1400, 700);
  // The tests find controls such as 确定 and 取消 by their Chinese text.
  setConfig({ language: 'zh' });
  document.body.append(stage);
  // Every read of a sheet fails, so no test can come to depend on an answer from a server.
  const readSheet = vi.fn(async () => Promise.reject(new Error('offline')));
  const serverAddress = (address: string) => address;
  design = new Design(stage, {
    readSheet,
    readRows: vi.fn(),
    pickData: vi.fn(),
    editData: vi.fn(),
    askTarget,
    serverAddress,
  });
  const { config, data } = deliveryNote.setting as {
    config: ReportV2Config;
    data: { dataConfig: ReportDatasetEntry[] };
  };
  // The imported report is one object for the whole module. Loading a copy of its config keeps the
  // edits of one test out of the next.
  design.load(structuredClone(config), data.dataConfig);
});
afterEach(() => {
  design.destroy();
  stage.remove();
});

/**
 * The first call sets the corner where the selection starts, the second extends it to `to`, and
 * the event then announces the end cell. Indexes count from zero: `select(3, 0, [3, 1])` is A4:B4.
 */
const select = (ri: number, ci: number, to = [ri, ci] as const) => {
  const { sheet } = design.spreadSheet;
  sheet.selectorSet(false, ri, ci);
  sheet.selectorSet(true, ...to);
  sheet.triggerSelectEvent(...to);
};
/**
 * A cell that does not exist reads as an empty object, so its fields are undefined and do not
 * throw.
 */
const cell = (ri: number, ci: number): SheetCell => design.spreadSheet.sheet.data.getCell(ri, ci) ?? {};
const undo = () => design.spreadSheet.sheet.undo();
/**
 * A copy, so that a snapshot taken before an edit cannot change along with the report.
 */
const stored = () => structuredClone(design.getData().config);

/**
 * Dialogs can lie on top of each other, as the style settings do over the conditional formats. The
 * last one in the document is the one being worked.
 */
const dialog = () => page.getByRole('dialog').last();
const press = (name: string | RegExp) => dialog().getByRole('button', { name }).click();
const open = (title: string) => void dialogs.find((entry) => entry.title === title)!.open(design);
/**
 * Closing takes a moment, so this polls until no dialog is left. A test that went on sooner could
 * find the old dialog with `dialog()`.
 */
const isClosed = () => expect.poll(() => page.getByRole('dialog').elements().length).toBe(0);
async function ok(): Promise<void> {
  // The pattern allows for a space between the two characters of the button's text.
  await press(/^确\s?定$/);
}

test('a dialog that is confirmed without a change leaves the report as it was', async () => {
  const before = stored();
  const confirm = async (show: (host: Design) => unknown) => {
    show(design);
    // An entry may open no dialog, and then there is nothing to confirm.
    if (page.getByRole('dialog').elements().length === 0) return;
    await ok();
    await isClosed();
  };
  select(3, 3);
  // A filter needs a field first, and templates are used by buttons of their own.
  const others = ['数据过滤', '模板中心'];
  for (const { title, open: show } of dialogs) if (!others.includes(title)) await confirm(show);
  for (const show of Object.values(formatDialogs)) await confirm(show);
  // These two dialogs ran above on D4 already. D2 and A4 give them other content to start from; A4
  // has three stored links, so its list is not empty.
  select(1, 3);
  await confirm(dialogs.find(({ title }) => title === '插入图片')!.open);
  select(3, 0);
  await confirm(dialogs.find(({ title }) => title === '超级链接')!.open);
  // The flag is checked besides the config because an edit that writes equal values would show
  // only there.
  expect([design.isChanged, stored()]).toEqual([false, before]);
});

test('links and conditional formats are edited in a copy; cancel forgets it, and OK is one step', async () => {
  select(3, 3);
  const { warn } = cell(3, 3);
  open('条件格式');
  const rule = (name: string) => dialog().getByRole('button', { name, exact: true });
  const change = async () => {
    await rule('条件2').click();
    await dialog().getByRole('radio', { name: '整行' }).click();
    await dialog().getByTitle('删除').nth(0).click();
    // Removing the first rule moves 条件2 from the second place to the first. It has to stay the
    // current one, or the style change below would land on another rule.
    await expect.element(rule('条件2')).toHaveAttribute('aria-current', 'true');
  };
  await change();
  await press(/^取\s?消$/);
  await isClosed();
  // Compared by identity: after a cancel the cell must still hold the very same array, not just an
  // equal one. After the undo further down, equal content is enough.
  expect(cell(3, 3).warn).toBe(warn);
  open('条件格式');
  await change();
  await press('样式设置');
  await dialog().getByRole('checkbox', { name: '小数位' }).click();
  // This OK belongs to the style settings, and the next one to the conditional formats below them.
  await ok();
  await expect.element(dialog().getByText('文字颜色：#52c41a； 小数位：默认；')).toBeVisible();
  await ok();
  await isClosed();
  expect(cell(3, 3).warn).toMatchObject([
    { name: '条件2', act_on: 2, stylesConfig: { color: '#52c41a', format: { decimal: 0 } } },
    { name: '条件3' },
  ]);
  // One step has to bring back the deleted rule, the scope and the style together.
  undo();
  expect(cell(3, 3).warn).toEqual(warn);

  select(3, 0, [3, 1]);
  open('超级链接');
  await expect.element(dialog().getByText('超级链接【A4-B4】')).toBeVisible();
  // A4 starts with three links. The first is deleted, the next one edited and a new one added,
  // which makes three again.
  await dialog().getByTitle('删除').nth(0).click();
  await dialog().getByTitle('编辑').nth(0).click();
  await userEvent.fill(dialog().getByRole('textbox', { name: '网址' }), 'shop.cn:8080/a');
  await ok();
  askTarget.mockResolvedValueOnce({ reportId: 9, reportName: '月报', openType: 1, params: [] });
  await press('报表穿透');
  await expect.element(dialog().getByText('月报')).toBeVisible();
  await ok();
  await isClosed();
  // Read from B4, which had no links of its own. It shows that the list, taken from A4, is written
  // to the other selected cell too.
  expect(cell(3, 1).links).toMatchObject([
    { type: 2, url: 'https://shop.cn:8080/a' },
    { reportId: 9063, event: 'penetrate' },
    { reportId: 9, event: 'penetrate', linkType: 1 },
  ]);
  undo();
  expect([cell(3, 0).links?.length, cell(3, 1).links]).toEqual([3, undefined]);
});

test('a total is marked by its own value, also on a sheet without any dataset', async () => {
  const total = [
    { col: 0, text: '合计' },
    { col: 1, formula: '=60*2' },
  ] as const;
  // The formula gives 120, which is above the limit of 100 entered below, so the expanded cell
  // must come out bold. With no datasets, the condition can only be about the cell itself, B1.
  design.load({ version: '2.0', sheets: [{ name: 'Sheet', rows: [{ index: 0, cells: [...total] }] }] }, []);
  select(0, 1);
  open('条件格式');
  await press('添加条件');
  await expect.element(dialog().getByText('B1', { exact: true })).toBeVisible();
  await dialog().getByText('equals').click();
  await page.getByRole('option', { name: 'greater than', exact: true }).click();
  await userEvent.fill(dialog().getByRole('spinbutton'), '100');
  // Three dialogs are confirmed in turn: the condition, the style, and at last the conditional
  // formats that hold both.
  await ok();
  await press('样式设置');
  await dialog().getByRole('checkbox', { name: '文字加粗' }).click();
  await ok();
  await ok();
  await isClosed();
  const { records } = await expandReport(stored(), []);
  const { rows: found, styles } = records[0]!;
  expect(styles[found[0]!.cells[1]!.styleRef!]).toMatchObject({ font: { bold: true } });
});

test('where a picture comes from is stored with its cell', async () => {
  select(1, 4);
  // The picture dialog writes settings only and does not make the cell a picture, so the test does
  // that first.
  design.edit((data) => setElement(data, data.selector.range, '图片'));
  formatDialogs.图片!(design);
  await dialog().getByRole('radio', { name: '单元格数据' }).click();
  await ok();
  await isClosed();
  // Loading the stored config again proves that the choice is part of the report and not just of
  // the open designer.
  design.load(stored(), []);
  select(1, 4);
  formatDialogs.图片!(design);
  await expect.element(dialog().getByRole('radio', { name: '单元格数据' })).toBeChecked();
  await press(/^取\s?消$/);
  await isClosed();
});

test('of many cells only what was changed is written', async () => {
  const binding = (ci: number) => cell(3, ci).binding;
  const before = [0, 1, 2, 3].map(binding);
  select(3, 0, [3, 3]);
  open('表格设置');
  await dialog().getByRole('radio', { name: '自动换行' }).click();
  await ok();
  await isClosed();
  // Wrapping was set on four cells at once. Each must have it and still have its own binding, not
  // that of the first cell.
  expect([0, 1, 2, 3].map((ci) => [cell(3, ci).wrapType, binding(ci)])).toEqual(before.map((own) => [2, own]));

  open('表格设置');
  await dialog().getByRole('radio', { name: '汇总' }).click();
  await ok();
  await isClosed();
  // One choice for the whole selection, yet the outcome differs by cell: `max` for the first two
  // and `sum` for the others.
  expect([0, 1, 2, 3].map((ci) => binding(ci)?.aggregate)).toEqual(['max', 'max', 'sum', 'sum']);
});

/**
 * The first two columns are dimensions and the third a measure, which gives the tree layout
 * something to group by.
 */
const cells = ['region', 'city', 'amount'].map((field, col) => ({
  ...{ col, expandDown: true },
  binding: { source: 'orders', field, role: col < 2 ? ('dimension' as const) : ('measure' as const) },
}));
const rows = [
  { region: 'North', city: 'Ash', amount: 1 },
  { region: 'North', city: 'Elm', amount: 2 },
  { region: 'South', city: 'Oak', amount: 3 },
];

test('each sheet has its own layout, also where a report has columns and a tree', async () => {
  const sheet = { dataSources: [{ name: 'orders' }], groups: [{ range: 'A1:C1' }], rows: [{ index: 0, cells }] };
  const sheets = ['Plain', 'Columns', 'Tree'].map((name) => ({ name, ...sheet }));
  const datasets = [{ name: 'orders', type: 1, response_data: rows }];
  design.load({ version: '2.0', sheets }, datasets);
  const before = stored();
  const style = async (place: number, name: string) => {
    design.spreadSheet.selectSheet(place);
    open('表样设置');
    await dialog().getByRole('radio', { name }).click();
    await ok();
    await isClosed();
  };
  // Names the layout of each expanded sheet by what it produced: `columnsPaging` on the record, or
  // a `tree` on the first cell of its first row.
  const shown = async () => {
    const { records } = await expandReport(stored(), datasets);
    return records.map(({ columnsPaging, rows: found }) => {
      const first = found[0]!.cells[0];
      return columnsPaging ? 'columns' : first?.tree ? 'tree' : 'plain';
    });
  };
  await style(1, '分栏报表');
  await style(2, '树形报表');
  // While one sheet has columns and another a tree, the report as a whole has no `viewReportType`.
  // Once the tree is the only special layout left, it is 2.
  expect([stored().viewReportType, await shown()]).toEqual([undefined, ['plain', 'columns', 'tree']]);
  await style(1, '普通报表');
  expect([stored().viewReportType, await shown()]).toEqual([2, ['plain', 'plain', 'tree']]);
  // Three layouts were confirmed, so three undo steps must lead back to the exact starting config.
  for (let step = 0; step < 3; step++) undo();
  expect(stored()).toEqual(before);
});

test('a page layout only asks for what suits its style and pages', async () => {
  open('表样设置');
  // Joins the labels of the visible rows into one string, so that a single pattern can rule out
  // several labels at once.
  const labels = () =>
    [...document.querySelectorAll<HTMLElement>('.lm-report-modal .lm-report-settings-row:not([hidden])')]
      .map((row) => row.querySelector('.lm-report-settings-label')!.textContent)
      .join(' ');
  const choose = async (name: string) => {
    await dialog().getByRole('combobox', { name: '分页方式' }).click();
    await page.getByRole('option', { name }).click();
  };
  const always = ['报表样式', '显示页签'];
  // Checks the labels that must be there, including those shown for each style, and returns the
  // text so that the caller can go on to check what must be missing.
  const has = (...expected: string[]) => {
    const found = labels();
    for (const label of [...always, ...expected]) expect(found).toContain(label);
    return found;
  };
  expect(has('树形分组', '每页行数', '末页补足空行', '重复标题行', '冻结行数', '页面保护')).not.toContain('展开图标');
  await choose('不分页');
  expect(has('展开图标', '图标样式', '冻结行数', '显示行号列标')).not.toContain('重复标题行');
  await choose('按纸张分页');
  expect(has('末页补足空行', '重复标题行')).not.toMatch(/每页行数|冻结行数|页面保护/);
  await choose('按分组分页');
  expect(has('分页分组', '重复结尾行')).not.toMatch(/末页补足空行|冻结行数/);
  await dialog().getByRole('radio', { name: '分栏报表' }).click();
  // The columns style drops the choice of paging itself, so this step comes after all the paging
  // choices.
  expect(has('分栏分组', '排列方式', '栏数', '重复标题行')).not.toMatch(/分页方式|树形分组|冻结行数/);
  await press(/^取\s?消$/);
  await isClosed();
  expect(design.isChanged).toBe(false);
});
