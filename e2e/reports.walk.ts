import { expect } from 'vitest';
import type { Spreadsheet } from '../renderer/report/grid/workbook/Spreadsheet';
import { walk } from './kit/walk';

walk('a reader opens an order form and fills in what its author has left open', async ({ client, server }) => {
  const main = await client.logIn(server);
  await main.getByRole('navigation').getByRole('button', { name: '我的分析' }).click();
  await main.getByText('报表', { exact: true }).first().dblclick();
  await main.getByText('订货单').first().click();
  await main.waitForFunction(() => (window.reportInstance as Spreadsheet | undefined)?._v2Config);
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
});
