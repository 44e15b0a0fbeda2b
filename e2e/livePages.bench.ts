import type { Page } from 'playwright-core';
import { afterAll, beforeAll } from 'vitest';
import { createSampleServer } from '../sample-server/server';
import { figure } from './kit/bench';
import { Client } from './kit/Client';
import { longestTask } from './kit/pageBench';

const server = createSampleServer();
const client = new Client();
let page: Page;
beforeAll(async () => {
  await server.listen();
  page = await client.logIn(server);
}, 120_000);
afterAll(async () => {
  await client.close();
  await server.close();
});

const frame = () => page.frameLocator('iframe').frameLocator('iframe');
const timeOf = async (run: () => Promise<unknown>): Promise<string> => {
  const start = performance.now();
  await run();
  return `${Math.round(performance.now() - start)} ms`;
};

/** From the click to the last chart, a map. */
async function open(): Promise<string> {
  await page.evaluate(() => location.replace('#/workspace/analysis'));
  await page.getByPlaceholder('搜索分析').waitFor();
  return timeOf(async () => {
    await page.evaluate(() => location.replace('#/workspace/analysis?node=9041'));
    await frame().locator('[data-component-id=shops] canvas').first().waitFor();
  });
}

figure('a live page with seven components opens for the first time', { measure: open, goal: 'at most 1000 ms' });
figure('it opens again', { measure: open, goal: 'at most 500 ms' });
figure('its total follows a choice', {
  measure: () =>
    timeOf(async () => {
      await frame().getByRole('combobox').selectOption('华东');
      await frame().getByText('158.07万').waitFor();
    }),
  goal: 'at most 100 ms',
});

figure('three charts are drawn in an answer while it comes', {
  async measure() {
    await page.getByRole('button', { name: '新对话' }).first().click();
    await page.getByRole('button', { name: '画几张图' }).click();
    return longestTask(page, async () => {
      await page.keyboard.press('Enter');
      await page.getByText('需要的话').waitFor();
      await page.locator('.yqt-answer-chart').last().locator('canvas').waitFor();
    });
  },
  goal: 'no task above 50 ms',
});
