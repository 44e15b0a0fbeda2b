import type { Page } from 'playwright-core';
import { afterAll, beforeAll } from 'vitest';
import { createSampleServer } from '../sample-server/server';
import { figure } from './kit/bench';
import { Client } from './kit/Client';

const FOLDERS = 200;
const IN_EACH = 10;

const server = createSampleServer();
const client = new Client();
let page: Page;
const folder = () => page.locator('.yqt-tree').getByText('销售', { exact: true });
beforeAll(async () => {
  await server.listen();
  const records = server.areas.reports;
  const sample = records.find(9001, 1)!;
  for (let number = 0; number < FOLDERS; number++) {
    const { id } = records.addFolder(`归档 ${number}`, 1, 1);
    for (let place = 0; place < IN_EACH; place++) {
      records.reports.push({ ...sample, id: records.newId(), name: `报表 ${number}-${place}`, folder: id });
    }
  }
  page = await client.logIn(server);
  await page.getByRole('navigation').getByRole('button', { name: '我的分析' }).click();
  await folder().waitFor();
}, 120_000);
afterAll(async () => {
  await client.close();
  await server.close();
});

/** From a click until the bars are drawn, without the time that the server took. */
async function timeToOpen(id: number): Promise<string> {
  const time = await page.evaluate(async (report) => {
    const frame = () => new Promise(requestAnimationFrame);
    performance.clearResourceTimings();
    const before = window.reportInstance;
    const start = performance.now();
    location.hash = `#/workspace/analysis?node=${report}`;
    const isDrawn = () => {
      const running = window.reportInstance as { charts?: Record<string, { chart?: { getWidth?(): number } }> };
      return running !== before && running?.charts?.regions?.chart?.getWidth?.();
    };
    while (!isDrawn()) await frame();
    await frame();
    const end = performance.now();
    const asked = performance
      .getEntriesByType('resource')
      .filter(({ name }) => /\/(report|datasheet)\/\d+\//.test(name))
      .map(({ startTime, duration }) => [startTime, startTime + duration] as const)
      .sort(([one], [other]) => one - other);
    let waited = 0;
    let until = start;
    for (const [from, to] of asked) {
      waited += Math.max(0, Math.min(to, end) - Math.max(from, until));
      until = Math.max(until, to);
    }
    return { all: end - start, waited };
  }, id);
  return `${Math.round(time.all - time.waited)} ms, and ${Math.round(time.waited)} ms of the server`;
}

figure('the first dashboard after its click', { measure: () => timeToOpen(9001), goal: 'at most 500 ms' });
figure('the next dashboard', { measure: () => timeToOpen(9003), goal: 'at most 300 ms' });

/** The longest that the page was busy at a stretch while something was done. */
async function longestTask(act: () => Promise<unknown>): Promise<string> {
  await page.evaluate(() => {
    const tasks: number[] = [];
    new PerformanceObserver((list) => tasks.push(...list.getEntries().map(({ duration }) => duration))).observe({
      entryTypes: ['longtask'],
    });
    Object.assign(window, { tasks });
  });
  await act();
  await page.waitForTimeout(300);
  const longest = await page.evaluate(() => Math.max(0, ...(window as unknown as { tasks: number[] }).tasks));
  return longest === 0 ? 'below 50 ms' : `${Math.round(longest)} ms`;
}

const goal = 'no task above 50 ms';
const search = () => page.getByPlaceholder('搜索分析');
figure('2000 reports in 200 folders are read and shown', {
  measure: () => longestTask(() => page.evaluate(() => location.replace('#/workspace/analysis'))),
  goal,
});
figure('2000 reports are searched while typing', {
  measure: () => longestTask(() => search().pressSequentially('报表 7', { delay: 60 })),
  goal,
});
figure('the tree scrolls', {
  async measure() {
    await search().fill('');
    await folder().hover();
    return longestTask(async () => {
      for (let step = 0; step < 40; step++) await page.mouse.wheel(0, 200);
    });
  },
  goal,
});
