/*
 * Walks through what the desktop host does around the pages: opening and closing windows, writing
 * files, exporting PDFs and switching servers. Each walk receives a running client and a sample
 * server, logs in, and then acts through the bridge from within the page. Results are checked from
 * outside as well, by reading the files on disk, the client's log or the calls that reached the
 * server. A second small site plays the part of a foreign origin and of a slow picture.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { getDocument, OPS } from 'pdfjs-dist/legacy/build/pdf.mjs';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { createSampleServer } from '../sample-server/server';
import { walk } from './kit/walk';

const START_FILE = fileURLToPath(new URL('./kit/start.mjs', import.meta.url));

/** A site that is not the platform server: a page that greets its opener, and a picture that takes its time. */
async function openOtherSite() {
  const site = createServer((request, response) => {
    if (request.url === '/late.svg') {
      const picture =
        '<svg xmlns="http://www.w3.org/2000/svg" width="200" height="50"><text y="30">late picture</text></svg>';
      // The delay of a second and a half makes the picture arrive well after the document, so an
      // export that did not wait for it would lack its text.
      setTimeout(() => response.writeHead(200, { 'content-type': 'image/svg+xml' }).end(picture), 1500);
    } else {
      response.writeHead(200, { 'content-type': 'text/html' }).end('<script>opener.postMessage("hello", "*")</script>');
    }
  });
  // Port 0 lets the system choose a free port, which is known only once listening has begun; the
  // address is read after that.
  await new Promise<void>((resolve) => site.listen(0, '127.0.0.1', resolve));
  return { url: `http://127.0.0.1:${(site.address() as AddressInfo).port}`, close: () => site.close() };
}

walk('windows open where they belong, and a closed main window comes back as it was', async ({ client, server }) => {
  const site = await openOtherSite();
  const main = await client.logIn(server);
  await main.evaluate(() => {
    // The listener must be there before the login popup opens, since its page posts the greeting
    // as soon as it loads.
    addEventListener('message', ({ data }) => document.body.append(`${data}`));
    // The page writes its findings into its title, where they can be read from outside: first the
    // type of the bridge, then either the size of the storage or ' alone' if touching the storage
    // throws.
    const page = `<script>
      document.title = typeof DesktopBridge;
      try { document.title += localStorage.length } catch { document.title += ' alone' }
    </script>`;
    window.open('/client_settings?from=main', '_blank', 'width=900,height=700');
    window.open(URL.createObjectURL(new Blob([page], { type: 'text/html' })));
  });
  const child = await client.window('child', '/client_settings');
  await main.evaluate(
    (url) => window.open(`${url}/oauth?state=secret`, 'login', 'popup,width=500,height=400'),
    site.url,
  );
  await main.getByText('hello').waitFor();
  // Asks every open window in turn and gives the first that passes, or undefined, which lets a
  // poll try again.
  const find = async (test: (page: Page) => Promise<boolean> | boolean) => {
    for (const page of await client.windows()) if (await test(page)) return page;
    return undefined;
  };
  const popup = await find((page) => page.url().startsWith(site.url));
  expect(await popup?.evaluate(() => typeof window.DesktopBridge)).toBe('undefined');
  // This title means that the blob page had neither the bridge nor any storage within reach.
  await expect.poll(() => find(async (page) => (await page.title()) === 'undefined alone')).toBeTruthy();
  // The log must mention the popup but leave out the state value from its address.
  expect(client.log).toContain('[Window] allow oauth popup:');
  expect(client.log).not.toContain('secret');

  // The result is discarded with void so that the evaluation does not wait for an answer from a
  // page that is closing.
  await child.evaluate(() => void window.DesktopBridge?.window.close());
  await expect.poll(() => child.isClosed()).toBe(true);
  await main.evaluate(() => {
    // The typed text exists only in the live document. Finding it again later shows that the
    // window was kept, not loaded anew.
    document.body.append(Object.assign(document.createElement('input'), { id: 'typed', value: 'half a sentence' }));
    return window.DesktopBridge?.window.close();
  });
  // A second start with the same user data folder hands over to the running client and ends by
  // itself. The exit event gives code 0 and no signal.
  const secondStart = spawn(process.execPath, [START_FILE, '--headless', '--user-data-dir', client.userDataDir]);
  expect(await once(secondStart, 'exit')).toEqual([0, null]);
  expect(await main.locator('#typed').inputValue()).toBe('half a sentence');

  await main.evaluate(() => void window.DesktopBridge?.window.openLogin());
  await client.window('login', '/login');
  // Opening the login leaves it as the sole window, so the main window is gone by then.
  await expect.poll(async () => (await client.windows()).length).toBe(1);
  site.close();
});

walk(
  'files are written where the user said, and a document becomes a PDF with all that is in it',
  async ({ client, server }) => {
    const site = await openOtherSite();
    const folder = mkdtempSync(join(tmpdir(), 'movara-files-'));
    const main = await client.logIn(server);
    const [book, pdf] = [join(folder, '表格.xlsx'), join(folder, 'report.pdf')];
    // Prepared answers for the file dialogs, used up in order: the workbook path for the save
    // dialog, the PDF path for the first export, and an empty list, which counts as a cancelled
    // dialog, for the second.
    writeFileSync(join(client.userDataDir, 'dialogs.json'), JSON.stringify([[book], [pdf], []]));
    const refused = await main.evaluate(async (path) => {
      const files = window.DesktopBridge?.file;
      // The same path is refused before the user has chosen it and accepted afterwards, so it is
      // the dialog that grants the right to write.
      const refusal = await files?.writeFile(path, 'too early').catch((error: Error) => error.message);
      const chosen = await files?.showSaveDialog({ defaultPath: 'a.xlsx' });
      // Bytes 0 and 255 do not form valid UTF-8 text, so they come back intact only if the content
      // is decoded from base64 and written as binary.
      await files?.writeFile(chosen ?? '', { base64: btoa('\x00\xff') });
      return refusal;
    }, book);
    expect(refused).toBe('Invalid file path');
    expect([...readFileSync(book)]).toEqual([0, 255]);

    const space = join(client.userDataDir, 'local-space');
    // Not awaited here: the listener has to be waiting while the file is written below, and its
    // promise is collected after that.
    const change = main.evaluate(
      () => new Promise((resolve) => window.DesktopBridge?.localSpace.onTreeChanged(resolve)),
    );
    writeFileSync(join(space, 'notes.txt'), 'new');
    expect(await change).toEqual({ spacePath: space, directoryPath: space });
    const tree = await main.evaluate((path) => window.DesktopBridge?.localSpace.listTree(path), space);
    expect(tree?.children?.map(({ name }) => name)).toEqual(['notes.txt']);

    // The page is built to go wrong if printed carelessly. It is 1440px wide with text at its
    // right edge, its picture takes 1.5 seconds, its chart is drawn after one second, and its
    // attempt to read a local file must end in 'no files'.
    const html = `<body style="margin: 0; width: 1440px; text-align: right">right edge
    <img src="${site.url}/late.svg"><div id="chart" style="width: 600px; height: 300px"></div>
    <script>${readFileSync('node_modules/echarts/dist/echarts.min.js', 'utf8')}</script>
    <script>
      const draw = () => echarts.init(chart).setOption({ xAxis: {}, yAxis: {}, series: { type: 'line', data: [[1, 2], [2, 3]] } });
      setTimeout(draw, 1000);
      fetch('file:///etc/passwd').catch(() => document.body.append('no files'));
    </script>`;
    // An evaluation takes a single argument, so both values travel as one tuple and are spread
    // inside the page.
    const exportPdf = (text: string, title: string) =>
      main.evaluate((values) => window.DesktopBridge?.print.exportPdf(...values), [text, title] as const);
    // The title holds a slash, which can't be part of a file name; the export still succeeds and
    // reports the path chosen in the dialog.
    expect(await exportPdf(html, 'a/b')).toEqual({ success: true, filePath: pdf });
    const document = await getDocument({ data: new Uint8Array(readFileSync(pdf)) }).promise;
    const page = await document.getPage(1);
    const { items } = await page.getTextContent();
    const texts = items.flatMap((item) => ('str' in item ? [item] : []));
    // The pieces of text are joined first, as a PDF may split a line into several items. The
    // pattern also fixes their order on the page.
    expect(texts.map(({ str }) => str).join('')).toMatch(/right edge.*late picture.*no files/);
    const edge = texts.find(({ str }) => str.includes('edge'));
    // The view is a rectangle of two corners, so its third and fourth numbers are the width and
    // height when it starts at zero.
    const [, , width = 0, height = 0] = page.view;
    expect(width).toBeGreaterThan(height);
    // The fifth number of the transform is where the text starts from the left. Start plus width
    // must stay inside the page. If the text was not found, both fall back to the page width, and
    // twice the width fails the check.
    expect((edge?.transform[4] ?? width) + (edge?.width ?? width)).toBeLessThan(width);
    const { fnArray } = await page.getOperatorList();
    expect(fnArray.filter((kind) => kind === OPS.paintImageXObject).length).toBeGreaterThan(0); // the chart

    expect(await exportPdf('short', '')).toEqual({ success: false, canceled: true });
    // The cancelled export left nothing behind: the folder holds just the two files chosen
    // earlier.
    expect(readdirSync(folder).sort()).toEqual(['report.pdf', '表格.xlsx']);
    rmSync(folder, { recursive: true });
    site.close();
  },
);

walk(
  'a switch of server leads to its login; pictures come from the active one, and the token stays with its own',
  async ({ client, server }) => {
    const second = createSampleServer();
    await second.listen();
    server.areas.system.clientVersion = { version: '99.1.0', download_url: '', release_notes: '' };
    // Both servers offer a picture at the same path, but 11 and 22 pixels wide, so the measured
    // width tells which one answered.
    for (const [place, width] of [
      [server, 11],
      [second, 22],
    ] as const) {
      const content = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="5"/>`;
      place.areas.system.media.set('/media/a.svg', { type: 'image/svg+xml', content });
    }
    const main = await client.logIn(server);
    await main.getByText('99.1.0').waitFor();
    // The notice of the newer version has to appear again after a reload, not just after the first
    // login.
    await main.reload();
    await main.getByText('99.1.0').waitFor();
    // The name goes into the query to make each address distinct, so a cached picture can't answer
    // for the other server, and the request can be recognised among the server's calls.
    const pictureWidth = (page: Page, name: string) =>
      page.evaluate(async (src) => {
        const picture = Object.assign(new Image(), { src });
        await picture.decode();
        return picture.naturalWidth;
      }, `/media/a.svg?${name}=1`);
    expect(await pictureWidth(main, 'x')).toBe(11);
    // Exactly one request came, and its query holds nothing but the marker, so the token did not
    // travel in the address.
    expect(server.control.calls('/media/a.svg').map(({ query }) => query)).toEqual([{ x: '1' }]);

    const token = await main.evaluate(() => window.DesktopBridge?.auth.getToken());
    // Looks for the token as plain text in the files directly inside the user data folder. With no
    // token the search text would be empty and match every file, so the check below can't pass by
    // accident.
    const inClear = readdirSync(client.userDataDir, { withFileTypes: true })
      .filter((entry) => entry.isFile())
      .filter(({ name }) => readFileSync(join(client.userDataDir, name)).includes(token ?? ''));
    expect(inClear).toEqual([]);
    const after = await main.evaluate(async (url) => {
      const bridge = window.DesktopBridge;
      const entry = await bridge?.server.add({ name: 'Second', url });
      // The listener is registered before the switch, or the notice of the change could be missed.
      const told = new Promise((resolve) => bridge?.server.onChanged(({ name }) => resolve(name)));
      await bridge?.server.setActive(entry?.id ?? '');
      return { told: await told, token: await bridge?.auth.getToken() };
    }, second.url);
    // The second server has no token yet, and that of the first is not handed out in its place.
    expect(after).toEqual({ told: 'Second', token: undefined });
    const login = await client.window('login', '/login');
    await expect.poll(() => main.isClosed()).toBe(true);
    expect(await pictureWidth(login, 'y')).toBe(22);
    await second.close();
  },
);
