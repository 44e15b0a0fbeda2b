/*
 * Walks a reader's way through spreadsheet reports: opens them, types, filters, sorts, pages,
 * exports and prints, and compares the figures with fixed numbers of the sample data. Clicks
 * inside the grid go to coordinates computed from the sheet's own model, and values are read from
 * `window.reportInstance` inside the page. A report therefore has to be loaded before a cell is
 * measured or read, which is why opening one is followed by a wait for `_v2Config`. What reached
 * the server is judged by the calls its control recorded.
 */
import { Workbook } from '@cj-tech-master/excelts';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Spreadsheet } from '../renderer/report/grid/workbook/Spreadsheet';
import { button, walk } from './kit/walk';

async function openReport(main: Page, name: string): Promise<void> {
  await main.getByText(name).first().click();
  // The instance of the report opened before can still be in the window, so waiting for just any
  // instance would let the next step read the wrong one. The name tells them apart.
  await main.waitForFunction(
    (title) => (window.reportInstance as Spreadsheet | undefined)?._v2Config?.name === title,
    name,
  );
}

/** What a cell shows, without its format. */
const shown = (main: Page, sheet: number, row: number, column: number) =>
  main.evaluate(
    ([index, ri, ci]) => {
      // `datas` has one entry per sheet, so a cell of a sheet that is not in front can be read
      // without switching tabs.
      const { datas, sheet } = window.reportInstance as Spreadsheet;
      const cell = datas[index]!.getCell(ri, ci)!;
      // The result keeps its type: a computed cell can come back as a number, and the checks below
      // compare with 27, not '27'.
      return sheet.table.fmtRender(cell.text, cell, [ri, ci], datas[index]);
    },
    [sheet, row, column] as const,
  );

/** Where a cell stands in the window. */
const placeOf = (page: Page, row: number, column: number) =>
  page.evaluate(
    ([ri, ci]) => {
      const { sheet } = window.reportInstance as Spreadsheet;
      // A range that starts and ends on the same cell gives the rectangle of that one cell.
      const cell = sheet.data.getRect({ sri: ri, sci: ci, eri: ri, eci: ci });
      const corner = sheet.overlayerEl.el.getBoundingClientRect();
      const { width, height } = sheet.data.headers;
      // Cell offsets start behind the row and column headers, so the header size is added to the
      // corner. With a corner at x 100, headers 60 wide and a cell at 200, the left edge is 360.
      const [left, top] = [corner.x + width + cell.left, corner.y + height + cell.top];
      return { left, right: left + cell.width, middle: top + cell.height / 2 };
    },
    [row, column] as const,
  );

walk('a reader fills in an order form and sees totals over a whole dataset', async ({ client, server }) => {
  const main = await client.logIn(server);
  await main.getByRole('navigation').getByRole('button', { name: '我的分析' }).click();
  await main.getByText('报表', { exact: true }).first().dblclick();
  await openReport(main, '订货单');
  /** Types into a cell, and returns what it has then. */
  const type = async (row: number, column: number, text: string) => {
    const { left, middle } = await placeOf(main, row, column);
    await main.mouse.click(left + 8, middle);
    await main.keyboard.type(text);
    await main.keyboard.press('Enter');
    // The text is read back from the model because it may differ from what was typed: the sheet
    // can complete it or refuse it.
    return main.evaluate(([ri, ci]) => (window.reportInstance as Spreadsheet).data.getCell(ri, ci)?.text, [
      row,
      column,
    ] as const);
  };
  // Rows and columns count from zero here, while formulas use letters and rows from one: row 6,
  // column 5 is F7.
  const [quantity, price] = [5, 4];
  expect(await type(6, quantity, '25')).toBe('25');
  // The price cell does not take the input, so whatever it has afterwards is not '1'.
  expect(await type(6, price, '1')).not.toBe('1');
  // The closing bracket is left out on purpose; the editor adds it.
  expect(await type(7, quantity, '=SUM(F7,2')).toBe('=SUM(F7,2)');
  // 25 typed into F7 plus 2 makes 27, so this also proves that the formula saw the quantity
  // entered before.
  expect(await shown(main, 0, 7, quantity)).toBe(27);

  await button(main, '展开目录').click();
  await main.getByText('练习', { exact: true }).first().dblclick();
  await openReport(main, '订单汇总');
  expect([await shown(main, 0, 4, 2), await shown(main, 1, 1, 1)]).toEqual([1836397.2, 2754023]);
});

/** The cells of a column in the sheet in front, without empty ones. */
const columnOf = (page: Page, column: number) =>
  page.evaluate((ci) => {
    const { data } = (window.reportInstance as Spreadsheet).sheet;
    const cells = Array.from({ length: data.rows.len }, (_, row) => data.getCell(row, ci));
    // A computed result goes before the text, which for a formula would be the formula itself.
    // Null and undefined become an empty list that flatMap drops, so places in the result count
    // kept cells, not sheet rows.
    return cells.flatMap((cell) => cell?.cacheResult ?? cell?.text ?? []);
  }, column);

walk('a monthly report is asked, sorted, paged, exported, followed and printed', async ({ client, server }) => {
  const main = await client.logIn(server);
  await main.evaluate(() => location.replace('#/report-preview?id=9066'));
  // The total is the last but one of the kept cells; another filled cell below it would shift this
  // place.
  const total = async () => (await columnOf(main, 4)).at(-2);
  await main.waitForFunction(() => (window.reportInstance as Spreadsheet | undefined)?._v2Config);
  await button(main, '末页').click();
  expect(await total()).toBe(5_527_454);
  await main.getByRole('combobox').first().click();
  await main.getByRole('option', { name: '华东' }).click();
  // Closes the list of options before the query button is pressed.
  await main.keyboard.press('Escape');
  await main.getByRole('button', { name: '查询', exact: true }).click();
  await expect.poll(total).toBe(1_580_711);

  await main.getByRole('tab', { name: '产品' }).click();
  const amount = await placeOf(main, 1, 4);
  // The pointer enters the header cell first, then clicks 24 pixels from its right edge, where the
  // sort menu opens.
  await main.mouse.move(amount.left + 10, amount.middle);
  await main.mouse.click(amount.right - 24, amount.middle);
  await main.getByText('降序').click();
  // Slicing from 1 skips the header and leaves four amounts, each compared with the one before. 9,
  // 7, 7, 3 passes, since equal neighbours are allowed.
  await expect
    .poll(async () => (await columnOf(main, 4)).slice(1, 5))
    .toSatisfy((amounts: number[]) => amounts.every((value, place) => place === 0 || value <= amounts[place - 1]!));
  await button(main, '下一页').click();
  expect(await main.getByRole('textbox', { name: '页码' }).inputValue()).toBe('2');

  // The wait is set up before the click, or a quick download could be over before anyone listens.
  const download = main.waitForEvent('download');
  await button(main, '导出').click();
  await main.getByText('Excel', { exact: true }).click();
  const workbook = new Workbook();
  await workbook.xlsx.readFile(await (await download).path());
  const sheet = workbook.getWorksheet('产品')!;
  // The workbook counts from one, so column 5 here is column 4 of the grid. Empty cells are kept,
  // and the total is found by its row.
  const amounts = Array.from({ length: sheet.rowCount }, (_, row) => sheet.getCell(row + 1, 5).value);
  expect(amounts.at(-2)).toBe(1_580_711);

  await main.getByRole('tab', { name: '大区' }).click();
  const region = await placeOf(main, 2, 0);
  await main.mouse.click(region.left + 15, region.middle);
  // An empty string stands for a window that is not open yet, so the poll can go on until it is.
  const opened = async () => (await client.windows()).find((page) => page.url().includes('id=9001'))?.url() ?? '';
  await expect.poll(async () => decodeURIComponent(await opened())).toContain('大区=华东');

  await button(main, '打印').click();
  const log = () => server.control.calls('/api/yqt/op_log/').map(({ body }) => (body as { content: string }).content);
  await expect.poll(log).toContain('使用了打印操作');
});

walk(
  'a list of 100,000 orders is sorted beside the page, and has the total of its tables',
  async ({ client, server }) => {
    const main = await client.logIn(server);
    await main.evaluate(() => location.replace('#/report-preview?id=9065'));
    await main.waitForFunction(() => (window.reportInstance as Spreadsheet | undefined)?._v2Config);
    const number = await placeOf(main, 1, 0);
    await main.mouse.move(number.left + 10, number.middle);
    await main.mouse.click(number.right - 24, number.middle);
    await main.getByText('降序').click();
    // A missing cell gives NaN, which equals no order number, so the poll keeps trying.
    const order = (row: number) =>
      main.evaluate((ri) => Number((window.reportInstance as Spreadsheet).data.getCell(ri, 0)?.text), row);
    await expect.poll(() => order(2)).toBe(100_000);
    // Row 1 is the header, so 100,000 orders fill rows 2 to 100,001, and the last row has to hold
    // order 1.
    expect(await order(100_001)).toBe(1);
    // The list must have exactly one entry: no worker at all fails, and so does a second one.
    expect(main.workers().map((worker) => worker.url())).toEqual([expect.stringContaining('reportWorker')]);

    const [rows, columns] = await main.evaluate(() => {
      // The size is asked from the reader, because the total stands in the last row and column of
      // the second sheet.
      const { reader } = (window.reportInstance as Spreadsheet).datas[1]!;
      return [reader.rowCount, reader.colCount] as const;
    });
    expect(Number(await shown(main, 0, 0, 11))).toBe(await shown(main, 1, rows - 1, columns - 1));
  },
);

walk(
  'a report that only the older engine can expand is sorted, and printed for ten customers',
  async ({ client, server }) => {
    const main = await client.logIn(server);
    await main.evaluate(() => location.replace('#/report-preview?id=9070'));
    await main.waitForFunction(() => (window.reportInstance as Spreadsheet | undefined)?._v2Config);
    const amount = await placeOf(main, 1, 3);
    await main.mouse.move(amount.left + 10, amount.middle);
    await main.mouse.click(amount.right - 24, amount.middle);
    await main.getByText('降序').click();
    await expect
      .poll(async () => (await columnOf(main, 3)).slice(1, 9))
      .toSatisfy((amounts: number[]) => amounts.every((value, place) => place === 0 || value <= amounts[place - 1]!));

    await button(main, '打印').click();
    await main.getByText('批量打印').click();
    await main.locator('.lm-batch-dialog-modal').getByRole('combobox').click();
    const asked = () => server.control.calls('/api/yqt/datasheet/108/data/').length;
    // Counted before customers are chosen, since opening the report may already have asked for
    // this data. The difference then belongs to the printing.
    const before = asked();
    for (let place = 1; place <= 10; place++) {
      // Without the exact match, 客户1 would also find 客户10.
      await main.getByRole('option', { name: `客户${place}`, exact: true }).click();
    }
    await main.keyboard.press('Escape');
    await button(main, '确定').click();
    await expect.poll(() => asked() - before).toBe(10);
    // Counting does not wait, so the message is looked for after the dialog has gone.
    await main.locator('.lm-batch-dialog-modal').waitFor({ state: 'detached' });
    expect(await main.getByText('部分数据没有取到').count()).toBe(0);
  },
);

walk('every spreadsheet report of the demo opens', async ({ client, server }) => {
  const main = await client.logIn(server);
  const problems: string[] = [];
  main.on('pageerror', (error) => problems.push(String(error)));
  for (const id of [9061, 9062, 9063, 9064, 9065, 9066, 9067, 9068, 9069, 9070, 9071, 9072]) {
    await main.evaluate((report) => location.replace(`#/report-preview?id=${report}`), id);
    await main.waitForFunction((report) => {
      const book = window.reportInstance as Spreadsheet | undefined;
      // The address has to be that of the report asked for, and its content has to reach beyond
      // row index 5, so an empty grid does not count as opened.
      return location.hash.endsWith(String(report)) && book?._v2Config && book.data.contentRange().eri > 5;
    }, id);
  }
  // Checked after the last report, so one run lists the errors of all of them.
  expect(problems).toEqual([]);
});
