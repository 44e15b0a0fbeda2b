/*
 * Makes one unsaved change in each of three designers, kills the client with no chance to store
 * anything more, and checks that a new start still shows the changes as unsaved. The keys of
 * CHANGES serve twice, as addresses to open and, after the restart, as the designers to look at
 * again. In between, the walk has to wait until the disk holds an entry for each, as a kill before
 * that would lose what is still in memory.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Client } from './kit/Client';
import { button, walk } from './kit/walk';

/** By the address of a designer, a first change in it. */
const CHANGES: Record<string, (designer: Page) => Promise<unknown>> = {
  async '/chart-designer?id=9001'(designer) {
    await designer.getByTitle('各大区销售额', { exact: true }).click();
    await designer.keyboard.press('ArrowRight');
  },
  async '/table-designer?id=9063'(designer) {
    await designer.getByRole('textbox', { name: '内容', exact: true }).fill('华东');
    await designer.keyboard.press('Tab');
  },
  '/ad-hoc-designer?id=9031': (designer) => button(designer, '新建仪表盘').click(),
};

async function openDesigner(client: Client, main: Page, address: string): Promise<Page> {
  // The void keeps evaluate from trying to hand the opened window back to the test.
  await main.evaluate((path) => void window.open(path, '_blank'), address);
  // The window is found by its path alone: '/chart-designer?id=9001' is looked for as
  // '/chart-designer'.
  return client.window('child', address.split('?')[0]);
}

/** What a page stores reaches the disk some seconds later. */
function isOnDisk({ userDataDir }: Client, text: string): boolean {
  // The raw bytes of the files are searched, whichever of them the database has put the entry
  // into.
  const folder = join(userDataDir, 'browser', 'Default', 'Local Storage', 'leveldb');
  const content = readdirSync(folder).map((name) => readFileSync(join(folder, name)));
  return content.some((file) => file.includes(text));
}

walk('a killed client takes at most a minute of work along', async ({ client, server }) => {
  const main = await client.logIn(server);
  for (const [address, change] of Object.entries(CHANGES)) {
    const designer = await openDesigner(client, main, address);
    await change(designer);
    await designer.getByText('有未保存的修改').waitFor();
    // As each minute.
    await designer.evaluate(() => {
      // The property on the document itself hides the getter of its prototype, so listeners read a
      // hidden page while the window is in fact still shown.
      Object.defineProperty(document, 'hidden', { value: true });
      document.dispatchEvent(new Event('visibilitychange'));
    });
  }
  for (const place of ['dashboard 9001', 'report 9063', 'analysis 9031'])
    await expect.poll(() => isOnDisk(client, place)).toBe(true);
  // SIGKILL can't be caught, so these processes get no last moment to write anything.
  for (const pid of client.browserProcesses()) process.kill(pid, 'SIGKILL');
  await client.kill();

  await client.start('--server', server.url);
  const again = await client.window('main');
  for (const address of Object.keys(CHANGES)) {
    const designer = await openDesigner(client, again, address);
    // Nothing has been changed since the restart, so the mark can come only from what was stored.
    await designer.getByText('有未保存的修改').waitFor();
  }
});
