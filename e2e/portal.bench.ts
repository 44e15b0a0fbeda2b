/*
 * Measures the portal with a large catalogue in the client, and the way to the first dashboard in
 * the browser of a phone. beforeAll fills the sample server through its own interface before the
 * client logs in. Most figures share one page and rely on their order: the first opens the tree in
 * which the next two search and drop, and the memory figure works in the portal that the tab
 * figure has opened. The phone gets a browser context of its own.
 */
import { type Browser, chromium, devices, type Page } from 'playwright-core';
import { afterAll, beforeAll } from 'vitest';
import { createSampleServer } from '../sample-server/server';
import { findBrowser } from '../scripts/lib/browser.mjs';
import { figure } from './kit/bench';
import { Client } from './kit/Client';
import { heapSize, longestTask, readableDraw, timeToDraw } from './kit/pageBench';

/**
 * 200 folders of 10 make the 2000 entries that the first figure speaks of. With the folders
 * themselves that is 2200 requests one after another, hence the long time limit of beforeAll.
 */
const FOLDERS = 200;
const IN_EACH = 10;

const server = createSampleServer();
const client = new Client();
let page: Page;
let browser: Browser;

const headers = () => ({
  authorization: `token ${server.loginByName('demo')}`,
  'content-type': 'application/json',
});
async function add(path: string, record: object): Promise<number> {
  const request = { method: 'POST', headers: headers(), body: JSON.stringify(record) };
  const answer = await fetch(`${server.url}/api/yqt/portal/${path}`, request);
  return ((await answer.json()) as { id: number }).id;
}

beforeAll(async () => {
  await server.listen();
  for (let number = 0; number < FOLDERS; number++) {
    const folder = await add('folder/', { name: `归档 ${number}` });
    // All entries point to the same report; the size of the catalogue is what matters here, not
    // its contents.
    const shown = { type: 1, pc_src: 9003, folder, pc_show: true, mobile_show: true };
    for (let place = 0; place < IN_EACH; place++) await add('', { ...shown, name: `报表 ${number}-${place}` });
  }
  page = await client.logIn(server);
  await page.evaluate(() => localStorage.setItem('list_beside_reports', 'shown'));
  browser = await chromium.launch({ executablePath: findBrowser() });
}, 180_000);
afterAll(async () => {
  await browser.close();
  await client.close();
  await server.close();
});

/**
 * Functions, because page is assigned in beforeAll, after this line has run.
 */
const tree = () => page.locator('.yqt-tree');
const row = (name: string) => tree().getByText(name, { exact: true });

const smooth = 'no task above 50 ms';
figure('a catalogue of 2000 entries is read and shown', {
  goal: smooth,
  measure: () =>
    longestTask(page, async () => {
      await page.evaluate(() => location.replace('#/dataspace/portal'));
      await row('经营分析').waitFor();
    }),
});
figure('it is searched while typing', {
  goal: smooth,
  async measure() {
    const search = page.getByPlaceholder('搜索');
    // Typed key by key with pauses, so that the search has to keep up at every stroke. 110 of the
    // added names contain the text: those of folder 7 and of 70 to 79.
    const time = await longestTask(page, () => search.pressSequentially('报表 7', { delay: 60 }));
    // Outside the measured time, and needed by the next figure, which drags between rows of the
    // whole tree.
    await search.fill('');
    return time;
  },
});
figure('it takes a drop', {
  goal: smooth,
  async measure() {
    await row('办公').waitFor();
    return longestTask(page, () => row('公司网站').dragTo(row('办公')));
  },
});

const open = async (name: string) => {
  await row(name).click();
  await page.getByRole('tab', { name, selected: true }).waitFor();
};
figure('back to a tab that is alive', {
  goal: 'at most 50 ms, without a request',
  async measure() {
    await page.evaluate(() => location.replace('#/portal/contents'));
    await open('经营驾驶舱');
    await open('区域销售分析');
    // Lets late requests of the two tabs end, so that those counted afterwards belong to the
    // switch.
    await page.waitForTimeout(3000);
    const asked = server.control.calls().length;
    // Runs wholly inside the page, so the time holds no round trips between test and browser.
    const time = await page.evaluate(async () => {
      const tab = [...document.querySelectorAll<HTMLElement>('[role=tab]')].find(
        (one) => one.textContent === '经营驾驶舱',
      )!;
      const start = performance.now();
      tab.click();
      while (!document.querySelector('[aria-label=经营驾驶舱][data-active]')) await new Promise(requestAnimationFrame);
      // One more frame, so that the panel has had its chance to be painted.
      await new Promise(requestAnimationFrame);
      return performance.now() - start;
    });
    // Requests may start after the panel is shown; they count as well.
    await page.waitForTimeout(500);
    return `${Math.round(time)} ms and ${server.control.calls().length - asked} requests`;
  },
});
figure('memory after ten tabs were opened and closed', {
  goal: 'at most 10 % above the start',
  async measure() {
    const closeAll = async () => {
      const buttons = page.getByRole('tablist').getByRole('button', { name: /^关闭/ });
      while ((await buttons.count()) > 0) await buttons.first().click(); // others come out of the list behind them
      await page.waitForTimeout(1000);
    };
    const round = async () => {
      for (let number = 0; number < 10; number++) {
        await open(`报表 0-${number}`);
        await page.waitForTimeout(700);
      }
      await closeAll();
    };
    // Leaves exactly the ten entries from 0-0 to 0-9 that a round opens.
    await page.getByPlaceholder('搜索内容').fill('报表 0-');
    await round(); // brings what stays, such as code
    const before = await heapSize(page);
    await round();
    const after = await heapSize(page);
    // The second round is compared with the state after the first: from 50 MB to 52.5 MB, say,
    // would be 5 %. Anything loaded just once is already in the base.
    return `${after.toFixed(1)} MB, ${Math.round((after / before - 1) * 100)} % above the ${before.toFixed(1)} MB before`;
  },
});

figure('the portal of a phone up to its first dashboard, the processor slowed four times', {
  goal: 'at most 1500 ms',
  async measure() {
    const phone = await (await browser.newContext({ ...devices['iPhone 14'], locale: 'zh-CN' })).newPage();
    await phone.goto(server.url);
    await phone.getByPlaceholder('用户名').fill('demo');
    await phone.getByPlaceholder('密码').fill('movara2026');
    await phone.getByRole('button', { name: '登录' }).click();
    await phone.getByRole('link', { name: '历史对话' }).click();
    // Starts afresh on a page without a dashboard, so that nothing drawn after the login is still
    // in memory.
    await phone.reload();
    await phone.getByRole('heading', { name: '历史对话' }).waitFor();
    const session = await phone.context().newCDPSession(phone);
    // Slowed down only now, so that login and reload don't take four times as long. The setting
    // goes through a CDP session, which Chromium offers.
    await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
    return readableDraw(await timeToDraw(phone, '#/mobile/portal?entry=301', 'regions'));
  },
});
