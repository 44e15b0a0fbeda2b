/*
 * Measures how long dashboards take to draw and how long the page is blocked while a big tree is
 * read, searched and scrolled. The setup fills the sample server before the login, then opens the
 * analyses once. The figures share that one page and build on the state the previous one leaves,
 * so their order matters.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll } from 'vitest';
import { createSampleServer } from '../sample-server/server';
import { figure } from './kit/bench';
import { Client } from './kit/Client';
import { longestTask, readableDraw, timeToDraw } from './kit/pageBench';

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
      // The spread is shallow: the 2000 copies (200 folders of 10) have their own id, name and
      // folder, but share the nested objects of the sample.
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

const timeToOpen = async (id: number) =>
  readableDraw(await timeToDraw(page, `#/workspace/analysis?node=${id}`, 'regions'));

figure('the first dashboard after its click', { measure: () => timeToOpen(9001), goal: 'at most 500 ms' });
figure('the next dashboard', { measure: () => timeToOpen(9003), goal: 'at most 300 ms' });

const goal = 'no task above 50 ms';
const search = () => page.getByPlaceholder('搜索分析');
figure('2000 reports in 200 folders are read and shown', {
  measure: () => longestTask(page, () => page.evaluate(() => location.replace('#/workspace/analysis'))),
  goal,
});
figure('2000 reports are searched while typing', {
  measure: () => longestTask(page, () => search().pressSequentially('报表 7', { delay: 60 })),
  goal,
});
figure('the tree scrolls', {
  async measure() {
    // The search before this left 报表 7 in the field, which would narrow the tree.
    await search().fill('');
    // Wheel events go to whatever is under the pointer, so it has to stand over the tree first.
    await folder().hover();
    return longestTask(page, async () => {
      for (let step = 0; step < 40; step++) await page.mouse.wheel(0, 200);
    });
  },
  goal,
});
