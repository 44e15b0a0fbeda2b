/*
 * Follows a figure from the author's mouse to the reader's file. It is dragged into a sentence of
 * a document, saved with text typed behind it, and then looked for in the stored report and in the
 * exported Word file.
 */
import { readFile } from 'node:fs/promises';
import { strFromU8, unzipSync } from 'fflate';
import { expect } from 'vitest';
import { button, walk } from './kit/walk';

walk(
  'an author drags a figure into a document, saves it while writing, and readers take it away as a file',
  async ({ client, server }) => {
    const main = await client.logIn(server);
    await main.getByRole('navigation').getByRole('button', { name: '我的分析' }).click();
    await main.getByText('销售', { exact: true }).last().click();
    await main.getByRole('button', { name: '客户临时分析' }).click();
    await button(main, '编辑').click();
    const designer = await client.window('child', '/ad-hoc-designer');
    await designer.getByRole('tab', { name: '月度经营分析' }).click();
    const line = designer.locator('.yqt-document p').first();
    await line.getByText('552.75万').waitFor();

    // A collapsed range has no width, so its rectangle gives the exact spot between two letters;
    // half its height is added to aim at the middle of the line.
    const place = await line.evaluate((paragraph) => {
      const range = document.createRange();
      range.setStart(paragraph.firstChild!, 2); // behind "订单"
      const { x, y, height } = range.getBoundingClientRect();
      return { x, y: y + height / 2 };
    });
    await designer.getByRole('button', { name: '数量' }).hover();
    await designer.mouse.down();
    // Approaches from 30 pixels to the right in small steps, so that the page gets a series of
    // moves as from a real drag.
    await designer.mouse.move(place.x + 30, place.y, { steps: 4 });
    await designer.mouse.move(place.x, place.y, { steps: 4 });
    await designer.mouse.up();
    await expect.poll(() => line.innerText()).toMatch(/^订单\d+总额为 552.75万/);
    // Typed without a click first: the caret must already stand behind the dropped figure.
    await designer.keyboard.type('件，');
    await designer.keyboard.press('Control+s');
    const stored = () => JSON.stringify(server.areas.reports.find(9031, 1)!.setting);
    // The setting is JSON text, hence the escaped quotes. It must hold the name of the field and
    // not the number shown, so that the figure can be computed anew.
    await expect.poll(stored).toMatch(/data-doc-field=\\"数量\\"[^>]*>数量<\/span>件，总额为/);

    await main.reload();
    await main.getByRole('tab', { name: '月度经营分析' }).click();
    // Listens before the click, as a quick download could otherwise be missed.
    const saved = main.waitForEvent('download');
    await main.getByRole('button', { name: '导出 Word' }).click();
    const file = await saved;
    expect(file.suggestedFilename()).toBe('月度经营分析.docx');
    const parts = unzipSync(await readFile(await file.path()));
    // Word may split a sentence over several elements; without the tags it reads as one text
    // again.
    const text = strFromU8(parts['word/document.xml']!).replace(/<[^>]*>/g, '');
    expect(text).toMatch(/订单\d+件，总额为 552.75万.*☑ 核对华南的应收账款/);
    // Both charts, and the photograph.
    expect(Object.keys(parts).filter((name) => name.startsWith('word/media/'))).toHaveLength(3);
  },
);
