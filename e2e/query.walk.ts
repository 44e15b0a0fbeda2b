/*
 * Drives a dashboard in a browser the way its readers do, through dropdowns, radio buttons, a
 * query dialog and an app mode, and compares the result with figures known for the sample data.
 * The figures come from the report instance on window, not from what is drawn. Answers arrive some
 * time after the click that asks for them, so most expectations poll. The steps share one page and
 * build on each other, so their order matters.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { LMDashboard } from '../renderer/dashboard/runtime/LMDashboard';
import { formatDate } from '../renderer/kernel/dates';
import { walk } from './kit/walk';

/** The orders that the table of the dashboard shows, and what they are worth. */
const orders = (page: Page) =>
  page.evaluate(() => {
    // The callback runs in the page: it can use nothing of this module's scope and has to hand
    // back plain data.
    const { df } = (window.reportInstance as LMDashboard).charts.orders!.dataHandler;
    const amounts = df!.column('金额')!.$data as number[];
    return [amounts.length, amounts.reduce((sum, amount) => sum + amount, 0)];
  });

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click();

async function choose(page: Page, list: string, option: string): Promise<void> {
  await page.getByRole('combobox', { name: list, exact: true }).click();
  await page.getByRole('option', { name: option, exact: true }).click();
}

/**
 * An address counts as open once another report instance has replaced the earlier one and its
 * orders have at least one row. Without that comparison the wait could end on the report being
 * left. An address whose orders stay empty runs into the timeout.
 */
async function open(page: Page, address: string): Promise<void> {
  const earlier = await page.evaluateHandle(() => window.reportInstance);
  await page.evaluate((hash) => {
    location.hash = hash;
  }, address);
  await page.waitForFunction((last) => {
    const { charts } = (window.reportInstance as LMDashboard | undefined) ?? {};
    return window.reportInstance !== last && (charts?.orders?.dataHandler.df?.size ?? 0) > 0;
  }, earlier);
}

walk('readers ask a dashboard for exactly these data', async ({ client, server }) => {
  const main = await client.logIn(server);

  await open(main, '#/report-preview?id=9022');
  await main
    .getByRole('combobox', { name: /下单日期/ })
    .first()
    .hover();
  await main.locator('.lm-range-picker-clear').click();
  await choose(main, '大区', '华东');
  await main.getByRole('radio', { name: '办公家具' }).click();
  await press(main, '查询');
  await expect.poll(() => orders(main).then(([, worth]) => worth)).toBe(524_311);

  // A city of the old region is chosen before the region changes; afterwards the list has to offer
  // the cities of 华南 alone.
  await choose(main, '城市', '上海');
  await choose(main, '大区', '华南');
  await main.getByRole('combobox', { name: '城市', exact: true }).click();
  await expect.poll(() => main.getByRole('option').allTextContents()).toEqual(['广州', '深圳', '厦门']);
  await main.keyboard.press('Escape');
  await main.getByRole('combobox', { name: '大区', exact: true }).hover();
  await main.locator('.lm-select-clear-icon:visible').click();
  await main.getByRole('radio', { name: '办公家具' }).click();
  await main.getByPlaceholder('最小值').fill('1001');
  await main.keyboard.press('Enter');
  await expect.poll(() => orders(main).then(([count]) => count)).toBe(584);

  // The address has the first word, the reader the last.
  const now = new Date();
  // The 15th exists in every month, and in January the month -1 rolls over to December of the year
  // before.
  const day = formatDate(new Date(now.getFullYear(), now.getMonth() - 1, 15), 'yyyy-MM-dd');
  await open(main, `#/report-preview?id=9023&下单日期=${day}`);
  await expect.poll(() => orders(main).then(([count]) => count)).toBe(33);
  await open(main, '#/report-preview?id=9023&大区=华南');
  await press(main, '查询');
  const dialog = main.getByRole('dialog').first();
  const ask = () => dialog.getByRole('button', { name: '查询' }).click();
  // These are the figures before a plan is applied. The poll below waits until they differ, which
  // shows that the answer has arrived.
  const all = await orders(main);
  await dialog.getByRole('button', { name: '三位重点客户' }).click();
  await ask();
  await expect.poll(() => orders(main)).not.toEqual(all);
  const saved = await orders(main);
  await press(main, '查询');
  // Set before the plan is stored, so that this request fails: an alert has to appear, and no
  // button for the new plan.
  server.control.next(/query_plan/, { status: 500 });
  await dialog.getByRole('button', { name: '保存' }).click();
  await main.getByRole('menuitem', { name: '另存为' }).click();
  await main.keyboard.type('重点');
  await main.keyboard.press('Enter');
  await main.getByRole('alert').first().waitFor();
  expect(await dialog.getByRole('button', { name: '重点', exact: true }).count()).toBe(0);
  await dialog.getByRole('button', { name: '深圳' }).click();
  await dialog.getByRole('button', { name: '三位重点客户' }).click();
  await ask();
  await expect.poll(() => orders(main)).toEqual(saved);

  await open(main, '#/pcAppShow?id=9022&mode=app');
  await press(main, '查询');
  await main.getByRole('button', { name: '大区', exact: true }).click();
  await main.getByRole('option', { name: '华东' }).click();
  await press(main, '提交');
  await expect
    .poll(() =>
      main.evaluate(() => {
        const { df } = (window.reportInstance as LMDashboard).charts.regions!.dataHandler;
        return df!.$data.map(([region]) => region);
      }),
    )
    .toEqual(['华东']);
});
