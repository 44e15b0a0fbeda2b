/*
 * Three browser walks over the record lists of forms 701 and 703 on the sample server: correcting,
 * saving and approving a record, importing a workbook, and deleting and searching. Each one logs
 * in, reaches its list through open, works with the rows that rowsOf finds, and compares the page
 * with the server's records or with the calls it has received. Data that a walk needs is changed
 * on the server before the list is opened.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { ledgerWorkbook } from '../sample-server/data/forms/ledgerWorkbook';
import { button, untilAnswered, walk } from './kit/walk';

/**
 * Sets the address again on each poll until exactly one record list is on the page, because a
 * single change could be overwritten while the client is still starting.
 */
async function open(main: Page, path: string): Promise<void> {
  await button(main, '新对话').first().waitFor();
  // This function runs inside the page, so it can use nothing from the walk but its argument.
  const go = (to: string) => {
    if (!location.hash.endsWith(to)) location.hash = to;
  };
  // The client may still be on its way to its first page.
  const arrives = async () => {
    await main.evaluate(go, path);
    return main.locator('.yqt-records').count();
  };
  await expect.poll(arrives).toBe(1);
}

/**
 * A locator is looked up anew at each use, so the same call works after the list has changed. Rows
 * without a key are left out.
 */
const rowsOf = (main: Page) => main.locator('tbody tr[data-row-key]');

walk('a wrong price in row 30 is named and found, and only what was changed is saved', async ({ client, server }) => {
  const main = await client.logIn(server);
  const travel = server.areas.forms.find(701);
  const [record] = travel.all;
  // Forty rows of cost, of which index 29, the 30th, gets a price of 20000, above the limit of
  // 10000.
  const costs = Array.from({ length: 40 }, () => ({ kind: '交通', quantity: 1, price: 10, amount: 10 }));
  Object.assign(record!.data, { costs: costs.map((cost, row) => (row === 29 ? { ...cost, price: 20_000 } : cost)) });
  await open(main, '/workspace/form?node=701');
  await rowsOf(main).first().getByRole('button', { name: '编辑' }).click();
  const dialog = main.getByRole('dialog');
  await dialog.getByLabel('目的地').fill('杭州');
  await button(dialog, '保存').click();
  await main.getByText('单价应小于等于10000').first().waitFor();
  // The refused save must move the focus into the wrong price, far down the table. The keys
  // pressed next go to whatever has the focus, so this wait has to come first.
  await expect.poll(() => main.evaluate(() => (document.activeElement as HTMLInputElement).value)).toBe('20000.00');
  await main.keyboard.press('ControlOrMeta+a');
  await main.keyboard.type('20');
  await button(dialog, '保存').click();
  await main.getByText('保存成功').waitFor();
  // The fields that were not changed must be missing from the request. The total is sent too,
  // although the walk never types into it.
  const [save] = server.control.calls(/\/form\/701\/data\/\d+\/$/, 'PATCH');
  expect(Object.keys((save!.body as { data: object }).data).sort()).toEqual(['costs', 'place', 'total']);

  // A countersign of three: the others have approved it already.
  const { approvers } = travel.approval!;
  // Approves on the server for the other approvers and leaves out demo, whose approval is given
  // through the page and completes the countersign.
  for (const account of server.areas.accounts.peopleOf(1)) {
    if (account.username !== 'demo' && approvers.includes(account.id)) travel.approve(record!, account, 'approve');
  }
  await rowsOf(main).first().getByRole('button', { name: '审核' }).click();
  await main.getByText('审核成功').waitFor();

  await rowsOf(main).first().getByRole('button', { name: '编辑' }).click();
  await main.getByText('保存修改后，之前的审核作废，需要重新审核。').waitFor();
  // The dialog first shows the notice, and its own edit button has to be pressed before the field
  // is filled. Saving then puts the record back to 未审.
  await button(dialog, '编辑').click();
  await dialog.getByLabel('目的地').fill('宁波');
  await button(dialog, '保存').click();
  await rowsOf(main).first().getByText('未审').waitFor();
});

walk('a workbook of 300 devices is imported but for the five that are there already', async ({ client, server }) => {
  const main = await client.logIn(server);
  await open(main, '/workspace/form?node=703');
  await main.getByText('共 5000 条').waitFor();
  await main.getByRole('button', { name: '导入' }).click();
  const file = { name: '台账导入.xlsx', mimeType: '', buffer: ledgerWorkbook() };
  await main.locator('input[type=file]').setInputFiles(file);
  await button(main, '下一步').click();
  // The page has a button of the same name, so the search is limited to the dialog.
  await main.getByRole('dialog').getByRole('button', { name: '导入' }).click();
  await main.getByText('导入完成：成功 295 条，失败 5 条').waitFor();
  await main.getByText('第 33 行：设备编号“SB-00030”已存在').waitFor();
  await button(main, '完成').click();
  // 5000 devices and 295 new ones make 5295; the five that failed add nothing.
  await main.getByText('共 5295 条').waitFor();
  // The imported device stands at the front of the server's list, with its date and price together
  // in one purchase object.
  expect(server.areas.forms.find(703).all[0]!.data).toMatchObject({
    ...{ code: 'XZ-0300', state: 'repair', keeper: '109' },
    purchase: { date: '2025-10-27', price: 22_614.5 },
  });
});

walk(
  'records that are chosen on two pages go, and those of a slow search never come late',
  async ({ client, server }) => {
    const main = await client.logIn(server);
    await open(main, '/workspace/form?node=703');
    const devices = server.areas.forms.find(703);
    await rowsOf(main).first().getByRole('checkbox').check();
    await main.locator('.ant-pagination-item-2').click();
    // The first page starts at SB-05000 and holds 20 rows, so the second starts at SB-04980.
    // Waiting for that code keeps the next tick from landing on a row of the first page.
    await main.getByText('SB-04980').waitFor();
    await rowsOf(main).first().getByRole('checkbox').check();
    await main.getByText('已选择 2 条').waitFor();
    await main.locator('.yqt-batch-bar-visible').getByRole('button', { name: '删除' }).click();
    await main.getByRole('dialog').getByRole('button', { name: '删除' }).click();
    await main.getByText('共 4998 条').waitFor();
    const codes = devices.all.map(({ data }) => data.code);
    expect(codes).not.toContain('SB-05000');
    expect(codes).not.toContain('SB-04980');

    // The promise runs its function at once, so answer is the real resolve before anything calls
    // it.
    let answer = () => {};
    const until = new Promise<void>((resolve) => {
      answer = resolve;
    });
    // Holds the answer to the next request for records until answer is called, which makes the
    // first search the slow one.
    server.control.next('/api/yqt/form/703/data/', { until });
    const search = main.getByPlaceholder('搜索记录');
    await search.fill('SB-0400');
    // The first search must have reached the server before the text changes, or there would be no
    // slow request to come late.
    await expect.poll(() => server.control.calls('/api/yqt/form/703/data/').at(-1)?.query.search).toBe('SB-0400');
    await search.fill('SB-04007');
    await main.getByText('共 1 条').waitFor();
    // The late answer is for SB-0400, which fits ten codes from SB-04000 to SB-04009. If the page
    // took it, the single row of SB-04007 would be replaced.
    answer();
    // The count below is taken once and does not wait, so the late answer has to be in first.
    await untilAnswered(main);
    expect(await rowsOf(main).count()).toBe(1);
  },
);
