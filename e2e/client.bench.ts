import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll } from 'vitest';
import { bench, figure } from './kit/bench';
import { Client } from './kit/Client';

interface Started {
  close(): Promise<unknown>;
}

/** Settles with the first frame that shows such an element. */
const painted = (page: Page, selector: string) =>
  page.evaluate(`new Promise((done) => {
    const look = () => requestAnimationFrame(document.querySelector('${selector}') ? done : look);
    look();
  })`);

bench<Started>('cold start to the painted login window, beside the same browser with an empty one', {
  run: async () => {
    const client = new Client();
    await client.start();
    const login = await client.window('login', '/login');
    await painted(login, 'input');
    return client;
  },
  baseline: async () => {
    const browser = await chromium.launchPersistentContext('', { executablePath: process.env.CHROMIUM });
    const [page] = browser.pages();
    if (page) await painted(page, 'body');
    return browser;
  },
  after: (started) => started.close(),
  goal: 'at most twice as long',
  rounds: 5,
});

const client = new Client();
const largeFile = join(client.userDataDir, 'local-space', 'large.txt');
let page: Page;
beforeAll(async () => {
  await client.start();
  page = await client.window('login', '/login');
  mkdirSync(join(largeFile, '..'), { recursive: true });
  writeFileSync(largeFile, 'x'.repeat(5_000_000));
});
afterAll(() => client.close());

/** Calls the host from the page, one call after the other, and gives the median in milliseconds. */
async function medianOf(calls: number, call: string): Promise<string> {
  const median = await page.evaluate(`(async () => {
    const times = [];
    for (let i = 0; i < ${calls}; i++) {
      const start = performance.now();
      await ${call};
      times.push(performance.now() - start);
    }
    return times.sort((a, b) => a - b)[${calls} >> 1];
  })()`);
  return `${Number(median).toFixed(1)} ms`;
}

figure('a page asks the host and has its answer', {
  measure: () => medianOf(1000, 'DesktopBridge.platform.getOS()'),
  goal: 'at most 1 ms',
});
figure('a page reads a file of 5 MB', {
  measure: () => medianOf(15, `DesktopBridge.file.readFile(${JSON.stringify(largeFile)})`),
  goal: 'at most 60 ms',
});
