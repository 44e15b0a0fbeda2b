import { type BrowserContextOptions, chromium, type Locator, type Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { createSampleServer, type SampleServer } from '../../sample-server/server';
import { findBrowser } from '../../scripts/lib/browser.mjs';
import { Client, makePatient } from './Client';

export { button } from './Client';

/** Ends when the page has taken in every answer that the server has sent so far. */
export const untilAnswered = (page: Page) =>
  page.evaluate(() => fetch('/media/').then(() => new Promise(requestAnimationFrame)));

/** Saves what a designer has open, once the last of its dialogs has gone; several may be closing at a time. */
export async function saveByKey(designer: Page): Promise<void> {
  await expect.poll(() => designer.getByRole('dialog').count()).toBe(0);
  await designer.keyboard.press('Control+s');
  await designer.getByText('保存成功').waitFor();
}

/** Sends a message to an agent once the answer before has ended: until then Enter leaves it in its field. */
export async function sendMessage(chat: Page | Locator, text: string): Promise<void> {
  const field = chat.getByRole('textbox', { name: '消息', exact: true });
  await field.fill(text);
  await chat.getByRole('button', { name: '发送', exact: true }).waitFor();
  await field.press('Enter');
}

interface Walk {
  /** Listens on a port of its own, with the company's sample data. */
  server: SampleServer;
  /** Not yet started: `await client.start()`. */
  client: Client;
  /** A page of a browser that knows nothing of the client, as people outside have it, or those with a phone. */
  openBrowser(options?: BrowserContextOptions): Promise<Page>;
}

/**
 * A test through the running client. Whatever happens in it, client and server are gone afterwards.
 *
 *   walk('…', async ({ client, server }) => {
 *     const main = await client.logIn(server);
 *     await button(main, '保存').click();
 */
export const walk = test.extend<Walk>({
  // biome-ignore lint/correctness/noEmptyPattern: the fixture's first argument names what it needs
  server: async ({}, use) => {
    const server = createSampleServer();
    await server.listen();
    await use(server);
    await server.close();
  },
  client: async ({ task }, use) => {
    const client = new Client();
    await use(client);
    if (task.result?.state === 'fail') console.log(client.log, await client.describe());
    await client.close();
  },
  // biome-ignore lint/correctness/noEmptyPattern: the fixture's first argument names what it needs
  openBrowser: async ({}, use) => {
    const browser = await chromium.launch({ executablePath: findBrowser() });
    await use(async (options) => {
      const page = await (await browser.newContext({ locale: 'zh-CN', ...options })).newPage();
      makePatient(page);
      return page;
    });
    await browser.close();
  },
});
