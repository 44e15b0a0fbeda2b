/*
 * Follows a change to a report from its designer to its readers, with the two open in separate
 * windows. A change counts once it is saved in the designer, the readers' page gets a focus event
 * and its report instance holds the new content. Cell texts are read from that instance, while
 * fields, dialogs and buttons are used as a person would. Both walks start from the same opened
 * report and change it through the designer.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Spreadsheet } from '../renderer/report/grid/workbook/Spreadsheet';
import type { SampleServer } from '../sample-server/server';
import type { Client } from './kit/Client';
import { button, saveByKey, walk } from './kit/walk';

const SOON = { timeout: 15_000 };

/** Takes a field of the list to a cell of the sheet in front: columns and rows are those in view, of the usual size. */
async function dragField(page: Page, name: string, column: number, row: number): Promise<void> {
  // Aims at the middle of a cell of 100 by 25 pixels: column 1 and row 7 lie 150 to the right of
  // the sheet's corner and 187 below it. A scrolled sheet or resized cells would make it miss.
  const sheet = (await page.locator('.lm-report-overlayer-content').boundingBox())!;
  const [x, y] = [sheet.x + column * 100 + 50, sheet.y + row * 25 + 12];
  await page.locator('.lm-report-data-field', { hasText: name }).first().hover(SOON);
  await page.mouse.down();
  // The pointer first stops short of the target and then arrives in three steps, so the page sees
  // a movement and not a single jump.
  await page.mouse.move(x - 40, y - 9);
  await page.mouse.move(x, y, { steps: 3 });
  await page.mouse.up();
}

const column = (page: Page, index: number) =>
  page.evaluate((ci) => {
    const { data } = window.reportInstance as Spreadsheet;
    // Empty cells are dropped, so a place in the result is not a row number.
    return Array.from({ length: data.rows.len }, (_, ri) => data.getCell(ri, ci)?.text).filter(Boolean);
  }, index);

/** What the page does when its user comes back from another window. */
const comeBack = (page: Page) => page.evaluate(() => window.dispatchEvent(new Event('focus')));

/** Opens a report as its readers see it, and beside it its designer. */
async function openReport(client: Client, server: SampleServer, name: string) {
  const main = await client.logIn(server);
  await main.getByRole('navigation').getByRole('button', { name: '我的分析' }).click();
  await main.getByText('练习', { exact: true }).last().click(SOON);
  await main.getByRole('button', { name }).click(SOON);
  // While the report still loads, reading its cells can throw; the empty list lets the poll go on
  // until the name turns up.
  await expect.poll(() => column(main, 0).catch(() => [])).toContain(name);
  await button(main, '编辑').click(SOON);
  return { main, designer: await client.window('child', '/table-designer') };
}

walk('a field that is dragged onto a report shows its values to readers', async ({ client, server }) => {
  const { main, designer } = await openReport(client, server, '订单汇总');
  await designer.locator('.lm-report-data-name').first().click(SOON);
  await dragField(designer, '客户', 1, 7);
  // Saving has to come before the return to the main page, which otherwise would have nothing new
  // to show.
  await saveByKey(designer);
  await comeBack(main);
  await expect.poll(() => column(main, 1)).toContain('客户1');
});

walk(
  'a template keeps what a report shows, and readers see the report that is made of it',
  async ({ client, server }) => {
    const { main, designer } = await openReport(client, server, '订单汇总');
    // Taken before the designer changes anything, to compare with the report made from the
    // template at the end.
    const rows = await column(main, 0);
    // A locator is looked up anew at each use, so this one serves every dialog in turn, with the
    // last in the page taken as the one in front.
    const dialog = designer.getByRole('dialog').last();
    // The label may have a blank between its two characters, so the pattern accepts both forms.
    const confirm = () => dialog.getByRole('button', { name: /^确\s?定$/ }).click(SOON);
    await button(designer, '水印').click(SOON);
    await dialog.getByRole('switch').first().click(SOON);
    await dialog.getByRole('textbox', { name: '文字' }).fill('仓库留存', SOON);
    await confirm();
    await button(designer, '导出模板').click(SOON);
    await dialog.getByRole('textbox', { name: '模板名称' }).fill('月度汇总', SOON);
    await dialog.getByRole('combobox', { name: '文件夹' }).fill('仓库', SOON);
    await confirm();
    await designer.getByText('已生成并保存').waitFor(SOON);
    // The report itself goes without: only the template brings the watermark back.
    await designer.keyboard.press('Control+z');
    await button(designer, '模板中心').click(SOON);
    const template = dialog.getByRole('article').filter({ hasText: '月度汇总' });
    await template.getByRole('button', { name: '预览并使用' }).click(SOON);
    await button(designer, '替换当前报表').click(SOON);
    await confirm();
    await saveByKey(designer);
    await comeBack(main);
    const watermark = () => main.evaluate(() => (window.reportInstance as Spreadsheet).data.waterMask);
    await expect.poll(watermark).toMatchObject({ open: 1, text: '仓库留存' });
    expect(await column(main, 0)).toEqual(rows);
  },
);
