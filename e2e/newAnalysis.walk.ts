/*
 * Makes a spreadsheet as an author would, from the dialog in the main window to the values in the
 * finished report. create fills in the dialog and hands over the designer's window; the walk drags
 * two fields into neighbouring cells there and saves. Back in the main window it reads the cells
 * from window.reportInstance, which shows that the saved report was loaded with data.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Spreadsheet } from '../renderer/report/grid/workbook/Spreadsheet';
import type { Client } from './kit/Client';
import { button, saveByKey, walk } from './kit/walk';

/** Starts a report from data of the centre, and gives its designer. */
async function create(client: Client, main: Page, { entry, kind, path }: Record<'entry' | 'kind' | 'path', string>) {
  await main.getByRole('navigation').getByRole('button', { name: '我的分析' }).click();
  await main.getByRole('button', { name: '销售', exact: true }).click();
  await main.getByRole('button', { name: '新建分析' }).click();
  await main.getByRole('menuitem', { name: entry }).click();
  const dialog = main.getByRole('dialog');
  await dialog.getByLabel('名称').fill('大区订单');
  // An empty kind means that the dialog offers no choice to make for this entry.
  if (kind) await dialog.getByText(kind, { exact: true }).click();
  await dialog.getByText('销售订单', { exact: true }).first().click();
  await button(dialog, '确定').click();
  return client.window('child', path);
}

/** Back in the main window, where the new report is chosen already. */
const comeBack = (main: Page) => main.evaluate(() => window.dispatchEvent(new Event('focus')));

walk('a new spreadsheet gets two fields, and its author sees their values', async ({ client, server }) => {
  const main = await client.logIn(server);
  const designer = await create(client, main, { entry: '电子表格', kind: '', path: '/table-designer' });
  await designer.locator('.lm-report-data-name').first().click();
  // The place gives the column: the first field is dropped 50 pixels from the left edge, the
  // second 150, which takes columns to be about 100 pixels wide.
  for (const [place, name] of ['大区', '客户'].entries()) {
    const sheet = (await designer.locator('.lm-report-overlayer-content').boundingBox())!;
    await designer.locator('.lm-report-data-field', { hasText: name }).first().hover();
    await designer.mouse.down();
    await designer.mouse.move(sheet.x + place * 100 + 10, sheet.y + 3);
    // Comes in steps from a point already inside the sheet, so that it gets several move events
    // before the drop instead of a single jump.
    await designer.mouse.move(sheet.x + place * 100 + 50, sheet.y + 12, { steps: 3 });
    await designer.mouse.up();
  }
  await saveByKey(designer);
  await comeBack(main);
  await main.getByRole('heading', { name: '大区订单' }).waitFor();
  const firstRow = () =>
    main.evaluate(() => {
      const { data } = window.reportInstance as Spreadsheet;
      return [0, 1].map((column) => data.getCell(0, column)?.text);
    });
  // Until the report stands there, the evaluate may throw; the empty list then counts as "not yet"
  // and the poll goes on.
  await expect.poll(() => firstRow().catch(() => [])).toEqual(['华东', '客户1']);
});
