/*
 * Measures how long the page is blocked while a list of 5000 messages scrolls. The setup starts
 * the sample server, logs in and rewrites the message request so that the whole list arrives as
 * one page; both figures then scroll that page through longestTask. They share the page, and the
 * scroll position is not set back between them.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll } from 'vitest';
import { createSampleServer } from '../sample-server/server';
import { figure } from './kit/bench';
import { Client } from './kit/Client';

const server = createSampleServer();
const client = new Client();
let page: Page;
beforeAll(async () => {
  await server.listen();
  page = await client.logIn(server);
  // All 5000 messages as one page of the list.
  await page.route('**/api/yqt/message/?**', (route) => {
    // Asks for 5000 rows and drops the filter on unread messages, so that read ones come too. The
    // route has to be in place before the list is opened.
    const address = new URL(route.request().url());
    address.searchParams.set('count', '5000');
    address.searchParams.delete('is_read');
    return route.continue({ url: address.href });
  });
  await page.getByRole('button', { name: '消息' }).click();
  await page.locator('[data-row-key]').first().waitFor();
}, 60_000);
afterAll(async () => {
  await client.close();
  await server.close();
});

/** Scrolls by so many px in each of 100 frames, and gives the longest that the page was busy at a stretch. */
async function longestTask(step: number): Promise<string> {
  // Sent as a string with the step written into it. The pause of 100 ms before disconnecting lets
  // the observer deliver its last entries.
  const longest = await page.evaluate(`(async () => {
    const list = document.querySelector('.yqt-grid');
    let longest = 0;
    const tasks = new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) longest = Math.max(longest, duration);
    });
    tasks.observe({ entryTypes: ['longtask'] });
    for (let frame = 0; frame < 100; frame++) {
      list.scrollTop += ${step};
      await new Promise(requestAnimationFrame);
    }
    await new Promise((done) => setTimeout(done, 100));
    tasks.disconnect();
    return longest;
  })()`);
  // Browsers report a long task only from 50 ms on, so 0 means that none was seen, not that
  // nothing ran.
  return longest === 0 ? 'below 50 ms' : `${Math.round(Number(longest))} ms`;
}

const goal = 'no task above 50 ms';
// 100 frames of 120 px cover 12,000 px; the second figure covers 150,000 px, with new rows in each
// frame.
figure('a list of 5000 rows scrolls', { measure: () => longestTask(120), goal });
figure('a list of 5000 rows scrolls by a screen in each frame', { measure: () => longestTask(1500), goal });
