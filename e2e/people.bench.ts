import type { Page } from 'playwright-core';
import { afterAll, beforeAll } from 'vitest';
import { createSampleServer } from '../sample-server/server';
import { figure } from './kit/bench';
import { Client } from './kit/Client';

const server = createSampleServer({ people: 20_000 });
const client = new Client();
let page: Page;
beforeAll(async () => {
  await server.listen();
  page = await client.logIn(server, 'administrator');
  // What all pages of this kind have in common is loaded with the first one.
  await page.evaluate(() => {
    location.hash = '#/settings/sessions';
  });
  await page.locator('.yqt-grid').first().waitFor();
  await page.evaluate(`
    window.longest = 0;
    new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) window.longest = Math.max(window.longest, duration);
    }).observe({ entryTypes: ['longtask'] });
  `);
}, 60_000);
afterAll(async () => {
  await client.close();
  await server.close();
});

/** The longest that the page was busy at a stretch, from the click in the menu until its rows have stood for a second. */
async function open(address: string): Promise<string> {
  await page.evaluate((hash) => {
    Object.assign(window, { longest: 0 });
    location.hash = hash;
  }, address);
  await page.locator('.yqt-grid').first().waitFor();
  await page.waitForTimeout(1000); // the list of people comes later
  const longest = Number(await page.evaluate('window.longest'));
  return longest === 0 ? 'below 50 ms' : `${Math.round(longest)} ms`;
}

const goal = 'no task above 100 ms';
for (const name of ['users', 'announcements', 'audit-log'])
  figure(`the page ${name} opens among 20,000 people`, { measure: () => open(`#/settings/${name}`), goal });
