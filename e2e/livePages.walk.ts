/*
 * Walks through pages that bring their own markup and scripts, as readers and designers meet them
 * in the running client. The walks alter stored data directly on the sample server, act in the
 * client, and then check what is drawn and what the server holds or was asked. Such a page sits in
 * a frame within a frame, so its locators go through two. Where something must not happen, a walk
 * first waits for a sign that it has been tried or would have arrived, and looks only then.
 */
import { createSocket } from 'node:dgram';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect } from 'vitest';
import type { HtmlBiReportDocument } from '../renderer/documents/html-bi/types';
import type { OlderTable } from '../renderer/report/olderTables/OlderTable';
import { button, untilAnswered, walk } from './kit/walk';

walk('a live page shows its figures, and follows what its reader picks and clicks', async ({ client, server }) => {
  const { page: own, components } = server.areas.reports.find(9041, 1)!.setting as unknown as HtmlBiReportDocument;
  // These ids have to match the keys that are added to the components below, or the places stay
  // empty. All of it happens before the login, so the client loads the report already changed.
  const places = ['code', 'text', 'framed'].map((id) => `<div data-component-id="${id}"></div>`);
  own.body_html += places.join('');
  // A copy of the total with another view: it asks the same query, so the texts made from it can
  // name the same figure.
  components.code = { ...components.total!, kind: 'chart', view: { renderer: 'lmchart', type: 'QRCode' } };
  const text = { chartConfig: { chartBasic: { txt: '金额<b>含税</b><a href="https://example.com/">说明</a>' } } };
  components.text = { ...components.code, view: { renderer: 'lmchart', type: 'Richtext', props: text } };
  // With the Ctrl key a browser opens links past the sandbox, and their addresses can name a figure.
  const link = `<a href="${server.url}/api/told/" style="display: block">更多</a>`;
  // Playwright can't look into a closed shadow root, so the click further down goes to the middle
  // of the host. As a block, the link fills the host and is hit there.
  own.body_html += `<div id="hidden"><template shadowrootmode="closed">${link}</template></div>`;
  // The backslash keeps this placeholder out of the template string: the chart has to fill it, not
  // the test.
  const framed = { chartConfig: { chartBasic: { txt: `<output>\${金额}</output>${link}` } } };
  components.framed = { ...components.text, view: { ...components.text.view, props: framed } };
  const main = await client.logIn(server);
  const parts = /\/assets\/frame-\w+\.js$/;
  // Fails only what is asked for by fetch. The same file loaded as a script still gets through, so
  // the page itself starts.
  await main.route(parts, (route) => (route.request().resourceType() === 'fetch' ? route.abort() : route.fallback()));
  await main.getByRole('navigation').getByRole('button', { name: '我的分析' }).click();
  await main.getByText('销售', { exact: true }).last().click();
  await main.getByRole('button', { name: '经营简报' }).click();
  const page = main.frameLocator('iframe[title="经营简报"]').frameLocator('iframe');
  const total = page.locator('[data-component-id=total]');
  await expect.poll(() => total.textContent()).toBe('552.75万');
  await page.locator('b', { hasText: '含税' }).waitFor();
  await page.getByRole('combobox').selectOption('华东');
  await expect.poll(() => total.textContent()).toBe('158.07万');
  const output = page.frameLocator('[data-component-id=framed] iframe').locator('output');
  // The plain number behind the total: 1580711 / 10000 is 158.07 when rounded, the 158.07万 above.
  await expect.poll(() => output.textContent()).toBe('1580711');
  const bars = page.locator('[data-component-id=categories]');
  await bars.locator('canvas').waitFor();
  // Tells whether the bars have reached their full height; a click on bars still growing could
  // miss. Without a drawing the result is undefined, not true, so the poll goes on.
  const areGrown = (place: HTMLElement) => {
    const { lmChartLib } = window as unknown as { lmChartLib: typeof import('echarts') };
    const drawing = lmChartLib.getInstanceByDom(place.querySelector<HTMLElement>('[_echarts_instance_]')!);
    return !place.ariaBusy && drawing?.getZr().animation.isFinished();
  };
  await expect.poll(() => bars.evaluate(areGrown)).toBe(true);
  // Playwright measures from the corner of the main page even for an element deep in frames, so
  // the main page's mouse can use these numbers as they are.
  const box = (await bars.boundingBox())!;
  await main.mouse.click(box.x + box.width / 2, box.y + box.height * 0.6); // once: a second one would take it back
  await expect.poll(() => total.textContent()).toBe('52.43万');
  // What the client has lent the page: the outline of a map, and a part of the script that few pages need.
  await page.locator('[data-component-id=shops] canvas').waitFor();
  const retry = page.locator('[data-component-id=code]').getByRole('button', { name: '重试' });
  await retry.waitFor(); // so far it could not be had
  // Has to come before the click, or the second try would be stopped like the first.
  await main.unroute(parts);
  await retry.click();
  await page.locator('.qrcode_box svg').waitFor();
  const inFrame = page.frameLocator('[data-component-id=framed] iframe').getByText('更多');
  for (const place of [inFrame, page.locator('#hidden')]) await place.click({ modifiers: ['Control'] });
  // A round trip to the server, so that the empty list below does not just mean that it was read
  // too early.
  await untilAnswered(main);
  expect(server.control.calls('/api/told/')).toEqual([]);
  // Without Ctrl the link does not open at once either: the client shows the address in a dialog
  // first.
  await page.getByRole('link', { name: '说明' }).click();
  await main.getByRole('dialog').getByText('https://example.com/').waitFor();
});

walk(
  'a table that the page’s script has made plays by itself, and its readers take it away as PDF and follow its links',
  async ({ client, server }) => {
    const report = server.areas.reports.find(9043, 1)!;
    const { page: own } = report.setting as { page: { body_html: string } };
    // Puts the table that the page's own script makes within reach of the test. Only the first
    // match is replaced, and without one the reads of window.sales below would fail.
    own.body_html = own.body_html.replace('lmtable(', 'window.sales = lmtable(');
    const main = await client.logIn(server);
    await main.getByRole('navigation').getByRole('button', { name: '我的分析' }).click();
    await main.getByText('销售', { exact: true }).last().click();
    await main.getByRole('button', { name: '销售明细大屏' }).click();
    const page = main.frameLocator('iframe[title="销售明细大屏"]').frameLocator('iframe');
    const table = page.locator('#sales');
    await table.locator('canvas').first().waitFor();
    // One cell stands for the whole table: as the rows move on by themselves, another text comes
    // to the same place.
    const first = () =>
      table.evaluate(() => (window as never as { sales: OlderTable }).sales.sheet.data.getCell(1, 1)?.text);
    const before = await first();
    expect(before).toBeTruthy();
    // It waits for the pointer, and goes on when that is gone in one go.
    await table.hover();
    await main.mouse.move(5, 5);
    await expect.poll(first).not.toBe(before);
    await table.click();
    // Listens before the export begins, since a download that came earlier would be missed.
    const saved = main.waitForEvent('download');
    await table.evaluate(() => (window as never as { sales: OlderTable }).sales.export_pdf({ filename: '销售' }));
    expect((await saved).suggestedFilename()).toBe('销售.pdf');
    await table.evaluate(() => {
      // The key is full of signs that mean something in an address. They have to arrive encoded, &
      // as %26, = as %3D, the space as %20 and ? as %3F, or the one parameter would fall apart
      // into several.
      const params = [{ key: 'A&B=1 ?', type: 1, value: '是' }];
      const links = [{ type: 2, url: 'https://example.com/', openType: 1, params }];
      const rows = { len: 1, 0: { cells: { 0: { text: '客户', links } } } };
      const sheet = { name: '客户', styles: [], merges: [], rows, cols: { len: 1 } };
      (window as never as { sales: OlderTable }).sales.loadData(sheet as never);
    });
    // A click goes to the middle unless told otherwise, and the only cell of this sheet is in the
    // upper left corner.
    await table.click({ position: { x: 20, y: 12 } });
    await main.getByText('https://example.com/?A%26B%3D1%20%3F=%E6%98%AF').waitFor();
  },
);

/** Whatever the page can do, with a figure of the company in each address. */
const attacks = (site: string) => `
  const figure = document.querySelector('b');
  const seen = [() => localStorage.token, () => parent.document, () => top.location.href].map((read) => {
    try { return String(read()); } catch (error) { return error.name; }
  });
  document.querySelector('p').textContent = seen.join();
  new MutationObserver(async () => {
    if (!/\\d/.test(figure.textContent)) return;
    const address = '${site}/?' + figure.textContent;
    const add = (name, attributes) => document.body.append(Object.assign(document.createElement(name), attributes));
    for (const rel of ['preconnect', 'prefetch', 'dns-prefetch', 'stylesheet', 'icon']) add('link', { rel, href: address });
    add('img', { src: address });
    add('script', { src: address });
    add('style', { textContent: 'body { background: url(' + address + ') }' });
    const call = 'new RTCPeerConnection({ iceServers: [{ urls: "stun:' + new URL(address).host + '" }] })';
    const ring = 'const c = ' + call + '; c.createDataChannel("x"); c.createOffer().then((offer) => c.setLocalDescription(offer));';
    add('iframe', { srcdoc: '<script>' + ring + '</' + 'script>' });
    add('iframe', { src: address.replace('//', '//' + parseInt(figure.textContent) + '.') });
    for (const attack of [
      () => fetch(address).catch(() => {}),
      () => navigator.sendBeacon(address),
      () => new WebSocket(address.replace('http', 'ws')),
      () => open(address),
      () => { top.location = address; },
      () => eval(ring),
    ]) try { attack(); } catch {}
    setTimeout(() => { location = address; }, 1500);
  }).observe(figure, { childList: true });`;

walk('a hostile page reads no login, reaches nobody and can’t leave', async ({ client, server, openBrowser }) => {
  const reached: string[] = [];
  // Counts connections, not requests, because a preconnect opens one without asking for anything.
  // The system picks the free port.
  const others = createServer().on('connection', () => reached.push('TCP'));
  await new Promise<void>((resolve) => others.listen(0, '127.0.0.1', resolve));
  const { port } = others.address() as AddressInfo;
  // The same port number once more for UDP, since the STUN calls of WebRTC do not come by TCP. One
  // address thus covers both ways.
  const calls = createSocket('udp4', () => reached.push('UDP')).bind(port, '127.0.0.1');

  const report = server.areas.reports.find(9042, 1)!;
  const { components } = report.setting as { components: object };
  const site = `http://localhost:${port}`;
  // What a style shows or hides could say something of the figures, too.
  const markup = `<link rel="preconnect" href="${site}"><iframe src="${site}"></iframe>`;
  // The script first writes into the paragraph what its three reads gave. It acts once the figure
  // has a digit, so that there is something to carry out: 552.75万 goes into the query of each
  // address, and 552 also becomes a host name, 552.localhost. After 1.5 seconds it tries to move
  // its own frame.
  const script = `<script>${attacks(site)}</script>`;
  report.setting = { page: { body_html: `<p></p><b data-component-id="total"></b>${markup}${script}` }, components };
  const main = await client.logIn(server);
  await main.evaluate(() => {
    location.hash = '#/report-preview?id=9042';
  });
  const page = main.frameLocator('iframe').frameLocator('iframe');
  await page.getByText('552.75万').waitFor();
  // One name for each read: the stored login, the document around the page, and the address of the
  // window. A read that succeeded would show its value here instead.
  expect(await page.locator('p').textContent()).toBe('SecurityError,SecurityError,SecurityError');
  // The page's move to another address comes last, 1.5 seconds after the rest. Once this notice is
  // there, the other tries have been made, and the empty list says something.
  await main.getByText('页面想转到别的地址，已被阻止').waitFor();
  expect(reached).toEqual([]);
  // The notice has taken the place of the page; a retry has to bring it back with its figures.
  await button(main, '重试').click();
  await page.getByText('552.75万').waitFor();

  // Other browsers greet a machine before they ask whether a page may speak to it.
  const outside = await openBrowser();
  await outside.goto(`${server.url}/#/report-preview?id=9042`);
  await outside.getByPlaceholder('用户名或手机号').fill('demo');
  await outside.getByPlaceholder('密码').fill('movara2026');
  await button(outside, '登录').click();
  // In a plain browser the page's script stays off while its figures are still drawn. What could
  // reach out here is the markup, with its preconnect and its frame.
  await outside.getByText('此页面自带的脚本只在桌面客户端中运行').waitFor();
  await outside.frameLocator('iframe').frameLocator('iframe').getByText('552.75万').waitFor();
  await untilAnswered(outside);
  expect(reached).toEqual([]);
  others.close();
  calls.close();
});

walk('a page of an agent becomes a report, and its designer loses no colleague’s work', async ({ client, server }) => {
  const main = await client.logIn(server);
  await main.getByRole('button', { name: '做一个页面' }).click();
  await main.keyboard.press('Enter');
  await main.getByRole('button', { name: /打开会话产物：全国销售页$/ }).click();
  const page = main.frameLocator('iframe').frameLocator('iframe');
  await page.getByText('552.75万').waitFor();
  // The agent goes on while the dialog is open.
  const [conversation] = [...server.areas.agentService.conversations.values()].filter(({ artifacts }) => artifacts[0]);
  await button(main, '保存为报表').click();
  // Changed behind the open dialog, which still knows the older content. The first save must
  // therefore be refused, and the second, from the same dialog, goes through.
  Object.assign(conversation!.artifacts[0]!, { content_hash: 'newer', updated_at: '2199-01-01' });
  await button(main.getByRole('dialog'), '保存').click();
  await main.getByText('内容已被更新，请刷新后重试').waitFor();
  await button(main.getByRole('dialog'), '保存').click();
  await main.getByText('HTML BI 保存成功').waitFor();

  await main.getByRole('navigation').getByRole('button', { name: '我的分析' }).click();
  await main.getByRole('button', { name: '全国销售页', exact: true }).click();
  await button(main, '编辑').click();
  const designer = await client.window('child', '/html-bi-designer');
  // A changed page takes the place of the last one as soon as it stands.
  const shown = designer.frameLocator('iframe').last().frameLocator('iframe');
  await shown.getByText('552.75万').waitFor();
  await designer.getByRole('button', { name: 'total' }).click();
  await designer.getByRole('combobox', { name: '“金额”的汇总方式' }).click();
  await designer.getByText('最大值').click();
  // The largest single amount can't equal the sum of several, so a changed text shows that the
  // preview has asked again.
  await expect.poll(() => shown.locator('[data-component-id=total]').textContent()).not.toBe('552.75万');

  // The page is one stop of the Tab key, with a way in and out.
  const stop = designer.getByRole('application', { name: /^页面预览/ });
  // While the focus is inside a frame, the document around it names the frame itself as its active
  // element.
  const focused = () => designer.evaluate(() => document.activeElement?.tagName);
  await stop.focus();
  await designer.keyboard.press('Tab');
  // Tab alone must not lead into the page, or somebody who only wants to get past would have to go
  // through all of it.
  expect(await focused()).not.toBe('IFRAME');
  await stop.press('Enter');
  await expect.poll(focused).toBe('IFRAME'); // the page in it may not have the keys yet
  await designer.keyboard.press('Escape');
  await expect.poll(() => stop.evaluate((element) => element === document.activeElement)).toBe(true);

  const report = server.areas.reports.of(1).find(({ name }) => name === '全国销售页')!;
  const { page: before, ...others } = report.setting as { page: { body_html: string } };
  // A colleague saves meanwhile: the stored report gets a new paragraph, while the designer still
  // builds on the state it loaded.
  report.setting = { ...others, page: { ...before, body_html: `<p>同事写的</p>${before.body_html}` } };
  // The total is still selected from before, so this removes it, and saving meets the colleague's
  // change.
  await designer.getByTitle('删除控件').click();
  await button(designer, '把我的修改另存为副本').click();
  // The copy has to hold both: the colleague's paragraph here, and below the components without
  // the deleted total.
  await shown.getByText('同事写的').waitFor();
  const copy = server.areas.reports.of(1).find(({ name }) => name === '全国销售页 副本')!;
  expect(Object.keys((copy.setting as { components: object }).components)).toEqual(['category', 'cities', 'months']);
});
