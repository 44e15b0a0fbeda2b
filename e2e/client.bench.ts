/*
 * Measures how fast the client starts and how fast its pages get answers from the host. The cold
 * start is compared with a bare browser, started in turn with the client, so that the difference
 * is the client's own share. The other two figures use one running client, which `beforeAll`
 * starts and provides with a file of 5,000,000 letters.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll } from 'vitest';
import { figure } from './kit/bench';
import { Client } from './kit/Client';

/**
 * Sorts the list in place and takes the middle: of 7 values, the one at index 3. An empty list
 * gives 0.
 */
const median = (values: number[]) => values.sort((one, other) => one - other)[values.length >> 1] ?? 0;

/** When the page was painted, as it says itself afterwards: a tool that watches it start slows it down. */
const paintTime = (page: Page) =>
  page.evaluate(() => {
    const [paint] = performance.getEntriesByName('first-contentful-paint');
    // The sum is wall-clock time and so comparable with `Date.now()`. Without a paint entry it is
    // NaN, which can't pass for a measurement.
    return performance.timeOrigin + (paint?.startTime ?? Number.NaN);
  });

async function startClient(): Promise<number> {
  const client = new Client();
  const start = Date.now();
  await client.start();
  // Leaves the start undisturbed until the page is looked up. The pause isn't counted, since the
  // paint time comes from the page itself.
  await wait(2000);
  const time = (await paintTime(await client.window('login', '/login'))) - start;
  await client.close();
  return time;
}

async function startBrowser(): Promise<number> {
  const start = Date.now();
  const browser = await chromium.launchPersistentContext('', { executablePath: process.env.CHROMIUM });
  // Resolves when the browser is about to draw a frame, which stands in for the first paint of an
  // empty window.
  await browser.pages()[0]?.evaluate(() => new Promise(requestAnimationFrame));
  const time = Date.now() - start;
  await browser.close();
  return time;
}

figure('cold start to the painted login window', {
  measure: async () => {
    const own: number[] = [];
    const empty: number[] = [];
    for (let round = 0; round < 7; round++) {
      own.push(await startClient());
      empty.push(await startBrowser());
    }
    const [time, least] = [median(own), median(empty)];
    const more = Math.round(time - least);
    return `${Math.round(time)} ms, ${more} ms more than the same browser with an empty window`;
  },
  goal: 'at most 300 ms more',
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
  // `call` is pasted in as source and timed by the page's own clock, so the way from the test to
  // the page isn't counted. Of 1000 sorted times, the one at index 500 is taken.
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
  // `JSON.stringify` turns the path into a quoted literal, with any backslashes escaped.
  measure: () => medianOf(15, `DesktopBridge.file.readFile(${JSON.stringify(largeFile)})`),
  goal: 'at most 60 ms',
});
