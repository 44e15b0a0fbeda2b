/*
 * Works the button panel by clicks and keys in a browser page, inside a whole `Design` with faked
 * server answers, and compares what is shown with what the config stores.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fakeServer } from '../../../shell/ui/testUi';
import { setConfig } from '../../../widgets/base/config';
import { Design } from '../engine/Design';

const stage = document.createElement('div');
stage.style.cssText = 'position: fixed; inset: 0; width: 1300px; height: 900px';
let design: Design;

beforeEach(async () => {
  await page.viewport(1300, 900);
  setConfig({ language: 'zh' });
  // The panel draws only while it is visible, so the stage has to be in the page before the design
  // is made.
  document.body.append(stage);
  const options = { readSheet: vi.fn(), readRows: vi.fn(), pickData: vi.fn(), editData: vi.fn(), askTarget: vi.fn() };
  design = new Design(stage, { ...options, serverAddress: (address) => address });
});
afterEach(() => {
  design.destroy();
  stage.remove();
});

const stored = () => design.getData().config.toolbarButtonList;

test('one list of buttons serves all sheets, also that which an older report has with its first', async () => {
  fakeServer({
    'GET /api/yqt/etl_task/simple/': () => [
      { id: 4, name: '入库', mode: 2 },
      { id: 5, name: '自动', mode: 1 },
      { id: 7, name: '对账', mode: 0 },
    ],
    'GET /api/yqt/report/simplelist/': () => ({ results: [{ id: 9, name: '月报', type: 20 }] }),
  });
  // Nothing but type and id is set, so a default that slips into the stored list would be noticed.
  const buttons = [6, 7].map((type) => ({ type, id: type }));
  const sheets = [
    { name: 'A', rows: [], toolbarButtonList: buttons },
    { name: 'B', rows: [] },
  ];
  design.load({ version: '2.0', sheets }, []);
  // The list lay with the first sheet and is now read from the config itself.
  expect(stored()).toEqual(buttons);
  design.spreadSheet.selectSheet(1);
  await page.getByRole('tab', { name: '按钮' }).click();
  await page.getByRole('button', { name: '添加自定义按钮' }).click();
  const name = page.getByRole('textbox', { name: '名称' });
  await userEvent.fill(name, '');
  // Typed key by key, since each key writes the list and the field has to survive that.
  await userEvent.type(name, '入账');
  await page.getByRole('combobox', { name: '点击后' }).click();
  await page.getByRole('option', { name: '执行任务' }).click();
  await page.getByRole('combobox', { name: '任务' }).click();
  // Mode 1 keeps this task out of the choice, while modes 0 and 2 are offered.
  expect(page.getByRole('option', { name: '自动' }).elements()).toHaveLength(0);
  await page.getByRole('option', { name: '入库' }).click();
  await page.getByRole('option', { name: '对账' }).click();
  expect(stored()).toMatchObject([...buttons, { type: 8, text: '入账', eventType: 4, task: [4, 7] }]);

  // What nobody has set shows as readers have it, and is not stored by a look.
  await userEvent.keyboard('{Escape}');
  await page.getByRole('button', { name: '导出', exact: true }).click();
  await expect.element(page.getByRole('switch', { name: '导出隐藏行列' })).not.toBeChecked();
  // Opening the button filled the form with defaults, yet the stored button still has its two
  // settings.
  expect(stored()![1]).toEqual(buttons[1]);
  await page.getByRole('checkbox', { name: '打印', exact: true }).click();
  // Only the first button got a `show` of its own; a missing one counts as shown.
  expect(stored()!.map(({ show = true }) => show)).toEqual([false, true, true]);
});
