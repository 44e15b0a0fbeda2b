/*
 * Drives the report designer in a real browser page: loads a small template, selects cells,
 * filters through the dialog and reads the result back from `getData`. Each test gets a fresh
 * `Design` on the shared stage, with the host's functions replaced by stubs. The last test needs
 * no page and checks the wording of conditions alone.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { ReportV2Config } from '../../../../contracts/reportTemplate';
import { setConfig } from '../../../../widgets/base/config';
import { Design } from '../../engine/Design';
import { createFilterDescribe } from './conditions';

const stage = document.createElement('div');
stage.style.cssText = 'position: fixed; inset: 0; width: 1300px; height: 700px';
let design: Design;

beforeEach(async () => {
  await page.viewport(1300, 700);
  // Buttons and messages are found by their Chinese texts below, so the language has to be fixed
  // first.
  setConfig({ language: 'zh' });
  document.body.append(stage);
  const readSheet = vi.fn(async () => ({}) as never);
  design = new Design(stage, {
    readSheet,
    readRows: vi.fn(),
    pickData: vi.fn(),
    editData: vi.fn(),
    askTarget: vi.fn(),
    serverAddress: (address) => address,
  });
});
afterEach(() => {
  design.destroy();
  stage.remove();
});

const orders = { name: 'kd07', oname: '订单', type: 1, response_data: [{ 城市: '上海', 金额: 100 }] };
const cell = (col: number, field: string) => ({
  col,
  binding: { source: 'kd07', field, role: 'detail' },
  expandDown: true,
});
/**
 * A2 and B2 are bound to the dataset, E2 is plain text away from them. `more` adds to the sheet,
 * such as groups.
 */
const template = (more: object = {}) =>
  ({
    version: '2.0',
    sheets: [
      { name: 'A', rows: [{ index: 1, cells: [cell(0, '城市'), cell(1, '金额'), { col: 4, text: 'x' }] }], ...more },
    ],
  }) as ReportV2Config;

/**
 * Setting the selector and telling about it are two calls; the helper makes both, in this order.
 */
const select = (ri: number, ci: number) => {
  const { sheet } = design.spreadSheet;
  sheet.selectorSet(false, ri, ci);
  sheet.triggerSelectEvent(ri, ci);
};
const filter = page.getByRole('button', { name: '数据过滤' });
const dialog = page.getByRole('dialog');
/**
 * Looked up at each call, because the dialog is opened anew within a test.
 */
const operand = () => dialog.element().querySelector('[data-cell=value] input')!;
const groups = () => design.getData().config.sheets[0]!.groups;

test('a filter on loose data makes a list of it, in one step; other cells have none', async () => {
  design.load(template(), [orders]);
  select(1, 4);
  await expect.element(filter).toBeDisabled();
  select(1, 1);
  await filter.click();
  await dialog.getByRole('button', { name: /确\s?定/ }).click();
  await expect.element(page.getByText('没有选择字段')).toBeVisible();
  await dialog.getByRole('combobox').first().click();
  await page.getByRole('option', { name: '订单.城市' }).click();
  await userEvent.fill(operand(), '上海');
  await dialog.getByRole('button', { name: /取\s?消/ }).click();
  expect([groups(), design.isChanged]).toEqual([[], false]);

  // The same input again after a cancel that left neither a group nor a change; this time it is
  // confirmed.
  await filter.click();
  await dialog.getByRole('combobox').first().click();
  await page.getByRole('option', { name: '订单.城市' }).click();
  await userEvent.fill(operand(), '上海');
  await dialog.getByRole('button', { name: /确\s?定/ }).click();
  const condition = { column: 'kd07.城市', value: '上海' };
  // Only B2 was selected, but the new group spans both bound cells.
  expect(groups()).toMatchObject([
    { range: 'A2:B2', noAggregate: true, filter: { params: [{ params: [condition] }] } },
  ]);
  // A single undo takes back the group together with its filter.
  design.spreadSheet.sheet.undo();
  expect(groups()).toEqual([]);
});

test('conditions that older clients stored as a bare list are edited, too', async () => {
  const condition = { column: 'kd07.金额', data_type: 2, type: 1, value: '7', logic: 1 };
  // Here `filter` is the list of condition groups itself, without the record and its `params`
  // around it.
  design.load(template({ groups: [{ range: 'A2:B2', filter: [{ logic: 1, params: [condition] }] }] }), [orders]);
  select(1, 0);
  await filter.click();
  await expect.element(dialog.getByRole('combobox').first()).toHaveTextContent('订单.金额');
  expect(operand()).toHaveValue('7');
});

test('conditions are told in words', () => {
  const condition = (column: string, type: number, value: string, data_type: number, logic = 1) =>
    ({ column, type, value, data_type, logic }) as never;
  // Logic 2 on the first condition gives the "or" before the second; logic 2 on the second group
  // gives the "or" before that group.
  const groups = [
    { logic: 1, params: [condition('a', 1, '5', 2, 2), condition('b', 1, '华东', 3)] },
    { logic: 2, params: [condition('c', 3, '7', 2)] },
  ] as never;
  expect(createFilterDescribe(groups, { a: '金额' })).toMatchInlineSnapshot(`
    "((字段：金额)  等于 5 or (字段：b)  等于 华东) 
     or ((字段：c)  大于 7)"
  `);
  expect(createFilterDescribe([])).toBe('');
});
