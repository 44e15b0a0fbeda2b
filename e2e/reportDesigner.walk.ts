import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Spreadsheet } from '../renderer/report/grid/workbook/Spreadsheet';
import { button, walk } from './kit/walk';

const SOON = { timeout: 15_000 };

/** Takes a field of the list to a cell of the sheet in front: columns and rows are those in view, of the usual size. */
async function dragField(page: Page, name: string, column: number, row: number): Promise<void> {
  const sheet = (await page.locator('.lm-report-overlayer-content').boundingBox())!;
  const [x, y] = [sheet.x + column * 100 + 50, sheet.y + row * 25 + 12];
  await page.locator('.lm-report-data-field', { hasText: name }).first().hover(SOON);
  await page.mouse.down();
  await page.mouse.move(x - 40, y - 9);
  await page.mouse.move(x, y, { steps: 3 });
  await page.mouse.up();
}

const column = (page: Page, index: number) =>
  page.evaluate((ci) => {
    const { data } = window.reportInstance as Spreadsheet;
    return Array.from({ length: data.rows.len }, (_, ri) => data.getCell(ri, ci)?.text).filter(Boolean);
  }, index);

/** What the page does when its user comes back from another window. */
const comeBack = (page: Page) => page.evaluate(() => window.dispatchEvent(new Event('focus')));

walk('a field that is dragged onto a report shows its values to readers', async ({ client, server }) => {
  const main = await client.logIn(server);
  await main.getByRole('navigation').getByRole('button', { name: '我的分析' }).click();
  await main.getByText('报表', { exact: true }).last().click(SOON);
  await main.getByRole('button', { name: '订单汇总' }).click(SOON);
  await expect.poll(() => column(main, 0).catch(() => [])).toContain('订单汇总');
  await button(main, '编辑').click(SOON);
  const designer = await client.window('child', '/table-designer');
  await designer.locator('.lm-report-data-name').first().click(SOON);
  await dragField(designer, '客户', 1, 7);
  await designer.keyboard.press('Control+s');
  await designer.getByText('保存成功').waitFor(SOON);
  await comeBack(main);
  await expect.poll(() => column(main, 1)).toContain('客户1');
});
