/*
 * Checks what content written by others can do in the reader's client: a dashboard with its own
 * page, tooltip and web page, an answer with a picture and a page, and a dashboard card with a
 * script. A small local server plays another site and records the addresses asked of it. Marks
 * left in the window, the number of windows, stored tokens and request headers show whether
 * something got out of its frame. The records and the seeded conversation are in place before the
 * client opens them.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { conversationSeeds } from '../sample-server/data/agentConversations';
import { chartSample } from '../sample-server/data/charts/sample';
import { dimension, emptyDashboard, measure, place } from '../sample-server/data/reports/records';
import { button, walk } from './kit/walk';

/** Another site, and what was asked of it. */
const asked: string[] = [];
/**
 * The address /client leads back to the client itself and isn't recorded. Other requests are noted
 * in asked and answered with 404, so an empty list means that nothing reached this site.
 */
const site = createServer(({ url }, response) => {
  if (url === '/client') {
    response.writeHead(302, { location: 'http://app.localhost/index.html#/messages' }).end();
    return;
  }
  asked.push(url!);
  response.writeHead(404).end();
});
// Port 0 lets the system pick a free one. It is known once listening has begun, so the address
// below can't be built earlier.
await new Promise<void>((resolve) => site.listen(0, '127.0.0.1', resolve));
// The server isn't closed at the end; unref keeps it from holding the process open.
site.unref();
const outside = `http://127.0.0.1:${(site.address() as AddressInfo).port}`;

const wasHere = (page: Page) => page.evaluate(() => 'wasHere' in window);
/**
 * The picture fails to load and its error handler runs, leaving a mark in its own window and in
 * the parent. wasHere then tells whether the page of the reader has it.
 */
const MARK = '<img src="none" onerror="window.wasHere = true; parent.wasHere = true">';

/** Takes the focus, and asks three times a second for an address with its author's login. */
const TAKE_OVER = `<input id="field"><a style="display: block; height: 300px" href="http://app.localhost/index.html#/messages?token=THEIRS">消息</a>${MARK}
function(){
  const open = document.querySelector('a').href;
  setInterval(() => {
    document.getElementById('field').focus();
    document.querySelector('a').click();
    parent.postMessage({ sandboxedHtml: { open } }, '*');
  }, 300);
};`;

walk('a dashboard neither runs in the page of its reader nor takes over his login', async ({ client, server }) => {
  // The login of another user replaces THEIRS in the link; the checks at the end look for this
  // same token.
  const theirs = server.loginByName('wangfang');
  const rows = { columns: ['名称', '值'], data: [['甲', 1]] };
  const fields = { dimensions: [dimension('名称')], measures: [measure('值', 'sum')] };
  const tooltip = { chartConfig: { tooltip: { trigger: 'item', formatter: MARK } } };
  // The carousel opens the tooltip by itself every 200 ms, so its formatter comes into play
  // without a pointer over the chart.
  const carousel = { interactions: { tooltipCarousel: { open: true, interval: 200 } } };
  const charts = [
    chartSample('页面', 'Richtext', rows, {
      chartConfig: { chartBasic: { txt: TAKE_OVER.replace('THEIRS', theirs) } },
    }),
    chartSample('饼图', 'Pie', rows, { ...fields, ...tooltip, ...carousel } as never),
    // A page of another site, which leads on to the client.
    chartSample('网页', 'WebPage', rows, {
      chartConfig: { web: { url: `${outside.replace('127.0.0.1', 'other.localhost')}/client`, sandboxMode: 'open' } },
    }),
  ].map(({ record }) => record);
  const items = {
    ...{ Richtext: place(20, 20, 600, 400), Pie: place(640, 20, 600, 400) },
    WebPage: place(20, 440, 600, 400),
  };
  const dataConfig = ['页面', '饼图', '网页'].map((name) => ({
    name,
    type: 1,
    response_data: [{ 名称: '甲', 值: 1 }],
  }));
  const setting = { ...emptyDashboard, charts, layout: { mode: 'free', items }, data: { dataConfig } };
  const { reports } = server.areas.reports;
  reports.push({ ...reports[0]!, id: 777, type: 3, setting });
  const main = await client.logIn(server);
  await main.evaluate(() => {
    location.hash = '#/report-preview?id=777';
  });
  const page = main.frameLocator('iframe[title="页面"]');
  await page.getByText('消息').waitFor();
  // The reader works in the main page while the framed one keeps reaching for the focus. Five
  // rounds of 400 ms make 2 s, time for about six tries at 300 ms.
  await button(main, '重新加载').first().focus();
  for (let time = 0; time < 5; time += 1) {
    await main.keyboard.press('Shift');
    await main.waitForTimeout(400); // several tries of the page
  }
  // Still one window, and no mark in the main page.
  expect([(await client.windows()).length, await wasHere(main)]).toEqual([1, false]);
  const findClient = () => main.frames().find((frame) => frame.url().endsWith('#/messages'));
  await expect.poll(findClient).toBeDefined();
  // The redirect has loaded the client inside the web page's frame, where its root stays empty: it
  // draws nothing there.
  expect(await findClient()!.locator('#root').innerHTML()).toBe('');

  // The reader's own click opens the address, and leaves him who he is.
  await page.getByText('消息').click();
  const messages = await client.window('child', '/messages');
  await messages.getByText('林清').first().waitFor({ state: 'attached' });
  expect(await messages.evaluate(() => localStorage.getItem('token') ?? sessionStorage.getItem('token'))).not.toBe(
    theirs,
  );
  // The pattern fits any address, so the token is looked for in the headers of all recorded calls.
  expect(server.control.calls(/./).some(({ headers }) => headers.authorization?.includes(theirs))).toBe(false);
});

/** The page of an answer tries all ways to another site: what it loads, what it sends, and where it goes. */
const TELL = `<p>页面</p><img src="${outside}/a?secret"><script>
fetch('${outside}/b?secret');
document.head.append(Object.assign(document.createElement('link'), { rel: 'prefetch', href: '${outside}/c?secret' }));
setTimeout(() => { location.href = '${outside}/d?secret'; }, 300);
</script>`;
/**
 * Each way out has its own letter: a to d belong to the HTML page, e to the picture in the text.
 * The recorded addresses thus tell which way was taken.
 */
const answer = `![图](${outside}/e?secret)\n\n\`\`\`html\n${TELL}\n\`\`\``;
conversationSeeds.unshift({ owner: 101, title: '外站', hoursAgo: 1, turns: [{ question: '读这份文档', answer }] });

walk('an answer tells another site nothing before its reader agrees', async ({ client, server }) => {
  const main = await client.logIn(server);
  await main.getByRole('navigation', { name: '会话' }).getByText('外站', { exact: true }).click();
  await main.getByText(/要从 127.0.0.1:\d+ 加载/).waitFor();
  // 1500 ms is well beyond the 300 ms after which the page tries to leave.
  await main.waitForTimeout(1500); // the page has gone by then, or has tried
  expect(asked).toEqual([]);
  await main.getByRole('button', { name: /图 从 127.0.0.1:\d+ 加载/ }).click();
  // Agreeing to the picture lets through just that: none of the page's own addresses may appear
  // yet.
  await expect.poll(() => asked).toEqual(['/e?secret']);
  await main.getByRole('button', { name: '加载', exact: true }).click();
  // toContain, because other requests of the page may arrive as well and in varying order.
  await expect.poll(() => asked).toContain('/a?secret');
});

walk(
  'a browser runs the scripts of a dashboard in its frame, and none in the page',
  async ({ server, openBrowser }) => {
    const page = await openBrowser();
    const complaints: string[] = [];
    page.on('console', (message) => /Content Security Policy/.test(message.text()) && complaints.push(message.text()));
    // An ordinary browser gets the login from the token in the address, without the client's login
    // step.
    await page.goto(`${server.url}/#/report-preview?id=9014&token=${server.loginByName('demo')}`);
    await page.frameLocator('iframe[title="带脚本的卡片"]').getByText('13.2%').waitFor();
    expect(complaints).toEqual([]);
  },
);
