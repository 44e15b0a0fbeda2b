import type { Locator, Page } from 'playwright-core';
import { test } from 'vitest';
import { createSampleServer, type SampleServer } from '../../sample-server/server';
import { Client } from './Client';

interface Walk {
  /** Listens on a port of its own, with the company's sample data. */
  server: SampleServer;
  /** Not yet started: `await client.start()`. */
  client: Client;
}

/**
 * A test through the running client. Whatever happens in it, client and server are gone afterwards.
 *
 *   walk('…', async ({ client, server }) => {
 *     await client.start('--server', server.url);
 *     const login = await client.window('login');
 *     await button(login, '登录').click();
 */
export const walk = test.extend<Walk>({
  // biome-ignore lint/correctness/noEmptyPattern: the fixture's first argument names what it needs
  server: async ({}, use) => {
    const server = createSampleServer();
    await server.listen();
    await use(server);
    await server.close();
  },
  client: async ({ onTestFailed }, use) => {
    const client = new Client();
    onTestFailed(() => console.log(client.log));
    await use(client);
    await client.close();
  },
});

/** A button by its text. Those with two Chinese characters and no icon are drawn with a space between them. */
export function button(area: Page | Locator, text: string): Locator {
  return area.getByRole('button', { name: text.length === 2 ? new RegExp([...text].join('\\s?')) : text });
}
