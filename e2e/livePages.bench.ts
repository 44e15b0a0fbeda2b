/*
 * Measures how long a reader waits for live pages and for an answer full of charts, with a real
 * client against the sample server in this process. The figures share one page, and their order
 * counts: the report that an open leaves on screen is the one whose total is then measured. Before
 * a timed query the server is handed its answer, so that its own work stays out of the number.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, vi } from 'vitest';
import { createSampleServer } from '../sample-server/server';
import { figure } from './kit/bench';
import { Client } from './kit/Client';
import { longestTask } from './kit/pageBench';

// Vitest moves this call above the imports, so the server is already built on the changed module.
vi.mock(import('../sample-server/agent/conversation'), async (original) => {
  const { finishWithCharts, ...others } = await original();
  // Goes round the given parts until there are ten: of three parts, places 0 to 9 take 0, 1, 2, 0
  // and so on, and end with 0 again.
  const ten = (parts: Parameters<typeof finishWithCharts>[2]) =>
    Array.from({ length: 10 }, (_, place) => parts[place % parts.length]!);
  return { ...others, finishWithCharts: (run, step, parts) => finishWithCharts(run, step, ten(parts)) };
});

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

/** What remains is the client's own time: the server has its next answer ready. */
async function answerAtOnce(filters: Record<string, object[]> = {}): Promise<void> {
  const path = '/api/yqt/html-bi-runtime/query-batch/';
  const { components } = server.areas.reports.find(9041, 1)!.setting as { components: object };
  // Components without filters still ask, with an empty list, because the batch has to answer for
  // the whole page.
  const queries = Object.keys(components).map((id) => ({ component_id: id, filters: filters[id] ?? [] }));
  const answer = await fetch(server.url + path, {
    method: 'POST',
    headers: { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' },
    body: JSON.stringify({ resource: { type: 'report', id: 9041 }, queries }),
  });
  // Queued only once the request above has its answer, or that request would use it up itself.
  server.control.next(path, { status: 200, body: await answer.json() });
}

const readable = (ms: number) => `${Math.round(ms)} ms`;

/** From the click to the last chart, a map. */
async function open(): Promise<string> {
  // Back to the list first: without a change of address the report would not open anew.
  await page.evaluate(() => location.replace('#/workspace/analysis'));
  await page.getByPlaceholder('搜索分析').waitFor();
  await answerAtOnce();
  const start = await page.evaluate(() => {
    location.replace('#/workspace/analysis?node=9041');
    // Each document counts from its own start. With the origin added, 1000 + 500 here and 1400 +
    // 900 in the chart's frame compare as 1500 and 2300, so 800 ms.
    return performance.timeOrigin + performance.now();
  });
  const map = frame().locator('[data-component-id=shops] canvas').first();
  return readable(
    (await map.evaluate(async () => {
      await new Promise(requestAnimationFrame);
      return performance.timeOrigin + performance.now();
    })) - start,
  );
}

figure('a live page with seven components opens for the first time', { measure: open, goal: 'at most 1000 ms' });
figure('it opens again', { measure: open, goal: 'at most 500 ms' });
figure('its total follows a choice', {
  async measure() {
    await answerAtOnce({ total: [{ field: '大区', operator: 'eq', value: '华东' }] });
    const time = await frame()
      .getByRole('combobox')
      .evaluate(async (element) => {
        const select = element as HTMLSelectElement;
        // Chosen by script inside the frame, so that no round trip of the driver counts. The loop
        // below looks once a frame, which makes the result exact to about one frame.
        select.value = [...select.options].find((option) => option.text === '华东')!.value;
        const start = performance.now();
        select.dispatchEvent(new Event('change'));
        while (!document.body.textContent.includes('158.07万')) await new Promise(requestAnimationFrame);
        return performance.now() - start;
      });
    return readable(time);
  },
  goal: 'at most 100 ms',
});

figure('an answer with ten charts comes and is read from its end', {
  async measure() {
    await page.getByRole('button', { name: '新对话' }).first().click();
    await page.getByRole('button', { name: '画几张图' }).click();
    return longestTask(page, async () => {
      await page.keyboard.press('Enter');
      const charts = page.locator('.yqt-answer-chart');
      await charts.nth(9).waitFor();
      for (const chart of (await charts.all()).reverse()) {
        await chart.scrollIntoViewIfNeeded();
        await chart.locator('canvas').first().waitFor();
      }
    });
  },
  goal: 'no task above 50 ms',
});
