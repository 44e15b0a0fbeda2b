import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Spreadsheet } from '../renderer/report/grid/workbook/Spreadsheet';
import { walk } from './kit/walk';

async function openReport(main: Page, name: string): Promise<void> {
  await main.getByText(name).first().click();
  await main.waitForFunction(
    (title) => (window.reportInstance as Spreadsheet | undefined)?._v2Config?.name === title,
    name,
  );
}

/** What a cell shows, without its format. */
const shown = (main: Page, sheet: number, row: number, column: number) =>
  main.evaluate(
    ([index, ri, ci]) => {
      const { datas, sheet } = window.reportInstance as Spreadsheet;
      const cell = datas[index]!.getCell(ri, ci)!;
      return sheet.table.fmtRender(cell.text, cell, [ri, ci], datas[index]);
    },
    [sheet, row, column] as const,
  );

walk('a reader fills in an order form and sees totals over a whole dataset', async ({ client, server }) => {
  const main = await client.logIn(server);
  await main.getByRole('navigation').getByRole('button', { name: '我的分析' }).click();
  await main.getByText('报表', { exact: true }).first().dblclick();
  await openReport(main, '订货单');
  /** Types into a cell, and returns what it has then. */
  const type = async (row: number, column: number, text: string) => {
    const { x, y } = await main.evaluate(
      ([ri, ci]) => {
        const { sheet, rootEl } = window.reportInstance as Spreadsheet;
        const { data } = sheet;
        const cell = data.getRect({ sri: ri, sci: ci, eri: ri, eci: ci });
        const corner = rootEl.getBoundingClientRect();
        return { x: corner.x + data.headers.width + cell.left + 8, y: corner.y + data.headers.height + cell.top + 8 };
      },
      [row, column] as const,
    );
    await main.mouse.click(x, y);
    await main.keyboard.type(text);
    await main.keyboard.press('Enter');
    return main.evaluate(([ri, ci]) => (window.reportInstance as Spreadsheet).data.getCell(ri, ci)?.text, [
      row,
      column,
    ] as const);
  };
  const [quantity, price] = [5, 4];
  expect(await type(6, quantity, '25')).toBe('25');
  expect(await type(6, price, '1')).not.toBe('1');
  expect(await type(7, quantity, '=SUM(F7,2')).toBe('=SUM(F7,2)');
  expect(await shown(main, 0, 7, quantity)).toBe(27);

  await openReport(main, '订单汇总');
  expect([await shown(main, 0, 4, 2), await shown(main, 1, 1, 1)]).toEqual([1836397.2, 2754023]);
});
