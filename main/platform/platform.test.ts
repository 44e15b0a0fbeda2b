/*
 * The tests drive a real browser, started through `startPlatform`, against a small HTTP server on
 * the loopback address. Scripts go into the pages as text through `run`, and the tests compare
 * what the pages, that server and the platform's handlers have seen. They share one platform, one
 * server, the `routes` table and the lists `opens` and `popups`, so a test that reads a list by
 * index or needs a clean start empties it first or relies on the tests before it. Routes that a
 * test adds stay for the later ones. The order counts too: the test that kills the browser has to
 * start it again for those that follow.
 */
import { execFileSync, spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import http, { type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { UploadProgress } from '../../bridge/records';
import { findBrowser } from '../../scripts/lib/browser.mjs';
import { POLICY_FILE, pagePolicy } from '../../scripts/lib/pagePolicy.mjs';
import { type ClientWindow, type OpenRequest, type Platform, startPlatform } from '.';

/**
 * The path of this folder is also the mark by which the last tests find their browser in the list
 * of processes, as it stands in the browser's arguments.
 */
const folder = mkdtempSync(join(tmpdir(), 'platform-test-'));
/**
 * Filled from two sides: by the pages, through the request `window:open`, and by the platform,
 * through `onOpen`.
 */
const opens: OpenRequest[] = [];
const popups: ClientWindow[] = [];
let platform: Platform;
let server: http.Server;
/**
 * Known only once the server listens. The server's callback reads it per request, so it may be
 * created earlier.
 */
let site: string;

/** What the platform server answers, by path. */
const routes: Record<string, (request: IncomingMessage, response: ServerResponse) => void> = {
  '/login': (_request, response) => {
    // `seen` becomes a global of the page, which `run` can read later. With neither the bridge nor
    // the host's function there, it is "undefinedundefined".
    response
      .setHeader('content-type', 'text/html')
      .end('<script>seen = typeof DesktopBridge + typeof __toHost</script>');
  },
};

const requests: Record<string, (...args: never[]) => unknown> = {
  'cache:set': (_key: string, value: unknown) => value,
  'auth:setToken': (...args) => args.map((value) => typeof value),
  'server:remove': () => Promise.reject(new Error('Server not found')),
  'window:open': (address: string, features: string) => void opens.push({ address, features }),
};

// The pages must be on disk and the server must listen before the platform starts and its handlers
// hand out `site`.
beforeAll(async () => {
  const pages = join(folder, 'pages');
  mkdirSync(pages);
  // The policy below is made from this same text, so both uses must keep sharing the constant. The
  // script stands before the visible content and notes whether the bridge was there by then.
  const html = '<title>client</title><script>seen = typeof DesktopBridge</script><p>Hello';
  writeFileSync(join(pages, 'index.html'), html);
  writeFileSync(join(pages, POLICY_FILE), pagePolicy([html]));
  server = http.createServer((request, response) => {
    // `request.url` is only a path, so `site` serves as its base. The query is dropped:
    // "/index.html?frame" would be looked up as "/index.html".
    const answer = routes[new URL(request.url!, site).pathname];
    if (answer) answer(request, response);
    else response.writeHead(404).end();
  });
  // Port 0 lets the system choose a free one, which the next line reads back.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  site = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  platform = (await start())!;
  platform.setHandlers({
    // "one" is the only server known here; it is the name in the "/server/one/..." addresses that
    // the pages fetch.
    getServerAddress: (id = 'one') => (id === 'one' ? site : undefined),
    onRequest: (_sender, channel, args) => requests[channel]?.(...(args as never[])),
    // Each request is noted, whatever the answer. Only addresses that end in "/login" may become a
    // popup; "/refused", "/phishing" and "/report" are denied.
    onOpen: (request) => {
      opens.push(request);
      return request.address.endsWith('/login') ? 'popup' : 'deny';
    },
    onPopup: (popup) => popups.push(popup),
  });
});

afterAll(async () => {
  // The browser has to end before its data folder is removed. `platform` is unset if the setup
  // failed early, hence the `?.`.
  await platform?.stop();
  // `close` alone would wait for open connections, and routes such as "/never" leave a request
  // without an answer.
  server.close().closeAllConnections();
  rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
});

/**
 * Called without arguments it uses the folder of the shared platform, which the test of a second
 * start depends on. Tests that need a client of their own pass another folder. The pages are the
 * same for all.
 */
const start = (userDataDir = join(folder, 'data'), remoteDebuggingPort?: number) =>
  startPlatform({
    remoteDebuggingPort,
    userDataDir,
    browserPath: findBrowser() ?? '',
    headless: true,
    pages: { directory: join(folder, 'pages') },
    log: () => {},
  });

/**
 * The width of 7 is how the tests recognise this picture: a `naturalWidth` of 7 proves that it was
 * fetched and decoded.
 */
function sendPicture(_request: IncomingMessage, response: ServerResponse): void {
  const picture = '<svg xmlns="http://www.w3.org/2000/svg" width="7" height="7"/>';
  response.setHeader('content-type', 'image/svg+xml').end(picture);
}

async function openWindow(address = '/index.html'): Promise<ClientWindow> {
  const window = platform.createWindow({ width: 800, height: 600, argument: '--yqt-window=child' });
  await window.load(address);
  return window;
}

test('a page has the bridge before its first script, also after a reload', async () => {
  const window = await openWindow();
  // The last entry shows that the page script has taken the host's function away before the page
  // could reach it.
  const look = () => window.run('[seen, DesktopBridge.window.kind, typeof __toHost]');
  expect(await look()).toEqual(['object', 'child', 'undefined']);
  // Listens before the reload begins, so that the event cannot be missed.
  const loaded = new Promise((resolve) => window.on('loaded', resolve));
  await window.reload();
  await loaded;
  expect(await look()).toEqual(['object', 'child', 'undefined']);
});

test('requests and messages arrive whole and in order, however large', async () => {
  const window = await openWindow();
  // The arguments travel as an object with its length, here { 0: 'token', length: 2 }. JSON leaves
  // the undefined one out, and the length brings it back as undefined.
  expect(await window.run(`DesktopBridge.auth.setToken('token', undefined)`)).toEqual(['string', 'undefined']);
  expect(await window.run(`DesktopBridge.server.remove('x').catch((error) => error.message)`)).toBe('Server not found');
  // An expression that the page evaluates, not the text itself. It yields 2,000,001 characters,
  // which is over LARGE_MESSAGE, so the request takes the way by the loopback server. A decoder
  // that did not keep the mark would make the answer one character shorter.
  const text = `'\\ufeff' + '中'.repeat(2_000_000)`; // with the mark that text files may begin with
  expect(await window.run(`DesktopBridge.cache.set('key', ${text}).then((answer) => answer === ${text})`)).toBe(true);

  // The closing 0 gives the script a plain number as its value, in place of what the subscription
  // returns.
  await window.run('got = []; DesktopBridge.agent.onUserEvent((event) => got.push(event.length)); 0');
  // The long message has to be fetched by the page while the short one comes directly. Without the
  // chain of promises in `receive`'s caller the short one would overtake it, and `got` would begin
  // with 1.
  window.send('agent:userEvent', 'x'.repeat(3_000_000));
  window.send('agent:userEvent', 'x');
  await vi.waitFor(async () => expect(await window.run('got')).toEqual([3_000_000, 1]));
});

test('no bridge for a frame in a page, another site or the popup of one', async () => {
  const window = await openWindow();
  // The frame shows a page of the client's own origin, so the test can look into it. It gets no
  // bridge just because it is not the top window.
  const inFrame = `new Promise((resolve) => {
    const frame = document.createElement('iframe');
    frame.onload = () => resolve([typeof frame.contentWindow.DesktopBridge, typeof frame.contentWindow.__toHost]);
    frame.src = '/index.html?frame';
    document.body.append(frame);
  })`;
  expect(await window.run(inFrame)).toEqual(['undefined', 'undefined']);

  // Another site together with the "popup" feature is the one case in which the page script calls
  // the browser's own `window.open`. That keeps `opener`, which is checked below.
  await window.run(`popup = window.open('${site}/login', '', 'popup,width=300,height=200'); 0`);
  await vi.waitFor(async () => expect(await popups[0]?.run('seen')).toBe('undefinedundefined'));
  expect(await popups[0]?.run('opener !== null')).toBe(true);

  const outside = await openWindow(`${site}/login`);
  expect(await outside.run('seen')).toBe('undefinedundefined');
  // A page that has found out how the host speaks to pages still hears nothing.
  await outside.run('heard = 0; __fromHost = () => heard++');
  // Sent to a window that shows another site, where the page has defined a function under the name
  // that the host calls.
  outside.send('agent:userEvent', 'secret');
  expect(await outside.run('heard')).toBe(0);
});

test('new windows are the business of the host', async () => {
  const window = await openWindow();
  // Emptied in place, as the handlers hold on to this same array.
  opens.length = 0;
  // Three ways to the host: a click on a link with a target and a "mailto:" address go through the
  // page script as `window:open`, while the popup of another site opens natively and reaches
  // `onOpen`, which denies it.
  await window.run(`
    document.body.innerHTML = '<a href="/table-designer?id=1" target="_blank">x</a>';
    document.querySelector('a').click();
    window.open('mailto:a@b.c');
    window.open('${site}/refused', '', 'popup');
    0`);
  // Sorted on both sides, since the requests take different ways and may arrive in another order.
  const expected = ['http://app.localhost/table-designer?id=1', 'mailto:a@b.c', `${site}/refused`];
  await vi.waitFor(() => expect(opens.map(({ address }) => address).sort()).toEqual(expected.sort()));
  const count = platform.getWindows().length;
  routes['/media/a.svg'] = sendPicture;

  // Only its page can read a "blob:" address, and may give it up at once. It is shown apart from the client's own pages.
  await window.run(`
    localStorage.secret = 'secret';
    const report = \`<h1>Report</h1><img src="/media/a.svg"><script>
      const tried = (look) => { try { return look() } catch (error) { return error.name } };
      leave = () => [tried(() => document.cookie = 'x=1; domain=app.localhost'), tried(() => localStorage.secret)];
    <\\/script>\`;
    const address = URL.createObjectURL(new Blob([report], { type: 'text/html' }));
    window.open(address);
    URL.revokeObjectURL(address);`);
  // The page script stores the body at the loopback server before it sends `window:open`. Once the
  // address is in `opens`, the window below can therefore load it, though the page has revoked it.
  // The script's `fetch` begins within `window.open`, thus before the revocation.
  await vi.waitFor(() => expect(opens.at(-1)?.address).toMatch(/^blob:/));
  const shown = await openWindow(opens.at(-1)?.address);
  const seen = `[document.querySelector('h1').textContent, typeof DesktopBridge, ...leave()]`;
  // `leave` reports the name of the error for each attempt: neither setting a cookie for the
  // client's domain nor reading its storage works from the report.
  expect(await shown.run(seen)).toEqual(['Report', 'undefined', 'SecurityError', 'SecurityError']);
  expect(await shown.run('document.images[0].decode().then(() => document.images[0].naturalWidth)')).toBe(7);
  // The one window more is that of `openWindow`; the page's `window.open` has made none itself.
  expect(platform.getWindows()).toHaveLength(count + 1);
});

test('no other site takes the place of a page of the client', async () => {
  const window = await openWindow();
  popups.length = 0;
  opens.length = 0;
  // `typed` lives in the document's memory, so reading it back later proves that the page was
  // neither left nor loaded again.
  await window.run(`typed = 'half a sentence'; window.open('${site}/login', '', 'popup,width=300,height=200'); 0`);
  await vi.waitFor(async () => expect(await popups[0]?.run('seen')).toBeTruthy());
  await popups[0]?.run(`opener.location = '${site}/phishing'; 0`);
  await vi.waitFor(() => expect(opens.at(-1)?.address).toBe(`${site}/phishing`));
  for (const address of [
    ...['http://app.localhost/', 'http://app.localhost/window/1', 'http://bridge.app.localhost/1'],
    ...['about:blank', 'about:srcdoc', 'data:text/html,x', 'filesystem:http://app.localhost/temporary/x'],
  ]) {
    await popups[0]?.run(`opener.location = '${address}'; 0`);
    // A refused navigation gives no event to wait for, so the test allows it some time to do harm
    // before it looks.
    await wait(200);
    expect(await window.run('typed')).toBe('half a sentence');
  }
  // The page's own way to another site ends the same: the host gets the address and the page
  // stays.
  await window.run(`location.href = '${site}/report'; 0`);
  await vi.waitFor(() => expect(opens.at(-1)?.address).toBe(`${site}/report`));
  expect(await window.run('[typed, location.pathname]')).toEqual(['half a sentence', '/index.html']);
});

test('a site that leads a loading page of the client away is closed, and the page is back', async () => {
  const window = await openWindow();
  popups.length = 0;
  await window.run(`window.open('${site}/login', '', 'popup,width=300,height=200'); 0`);
  await vi.waitFor(async () => expect(await popups[0]?.run('seen')).toBeTruthy());
  // The browser asks nobody before it leaves a page that has not been used yet.
  writeFileSync(join(folder, 'pages/slow.html'), '<p>Hello<img src="/server/one/never">');
  // The picture never comes, so the page goes on loading while the popup leads it away.
  routes['/never'] = () => {};
  // The load is broken off on purpose. Its promise may reject, and unhandled that would fail the
  // test run.
  window.load('/slow.html#/at').catch(() => {});
  const isBack = () => expect(window.getAddress()).toBe('http://app.localhost/slow.html#/at');
  await vi.waitFor(isBack);
  // The popup is closed because of this very script, so its answer may never arrive.
  await popups[0]?.run(`opener.location = 'about:blank'; 0`).catch(() => {});
  await vi.waitFor(() => expect(popups[0]?.isDestroyed()).toBe(true));
  await vi.waitFor(isBack);
  await vi.waitFor(async () => expect(await window.run('document.body.innerText')).toBe('Hello'));
});

test('a page that is not there fails to load', async () => {
  // Made without `openWindow`, as the listener for failures must be there before the load starts.
  const window = platform.createWindow({ width: 800, height: 600 });
  const failures: string[] = [];
  window.on('loadFailed', ({ code, address }) => failures.push(`${code} ${address}`));
  await expect(window.load('/missing.html')).rejects.toThrow('ERR_EMPTY_RESPONSE');
  expect(failures).toEqual(['-324 http://app.localhost/missing.html']);
});

test('each load shows a fresh page, also when only the route differs, or nothing', async () => {
  const window = await openWindow();
  expect(await window.run('history.length')).toBe(1); // the empty page that a window begins with is forgotten
  // Going to the same address or to another hash would normally keep the document. `old` is a
  // global of the old one, so it is undefined only in a fresh page. "/login" comes twice to cover
  // the unchanged address.
  for (const route of ['/login', '/login', '/table-designer?id=1', '/']) {
    await window.run('old = true');
    await window.load(`/index.html#${route}`);
    expect(await window.run('[typeof old, location.hash]')).toEqual(['undefined', `#${route}`]);
  }
});

test('the proxy streams, and cuts the server off when the page leaves', async () => {
  const window = await openWindow();
  let stream: ServerResponse | undefined;
  routes['/api/events'] = (request, response) => {
    // The token passes the proxy, but no cookie does, although the page fetches with `credentials:
    // 'include'`.
    expect([request.headers.authorization, request.headers.cookie]).toEqual(['token t', undefined]);
    stream = response;
    response.writeHead(200, { 'content-type': 'text/event-stream' }).write('data: 1\n\n');
  };
  // On a host name of its own a stream takes none of the connections that the pages share.
  const read = await window.run(`
    fetch('http://s1.app.localhost/server/one/api/events', { credentials: 'include', headers: { authorization: 'token t' } })
      .then((reply) => (reader = reply.body.pipeThrough(new TextDecoderStream()).getReader()).read())
      .then(({ value }) => value)`);
  expect(read).toBe('data: 1\n\n');
  // Written only after the page has read the first piece. A proxy that collected the whole reply
  // would never have delivered that, as the reply has no end. The page keeps `reader` as a global
  // for the second script.
  stream?.write('data: 2\n\n');
  expect(await window.run('reader.read().then(({ value }) => value)')).toBe('data: 2\n\n');
  // There is nothing to compare: if the server's side stays open, the test fails by running out of
  // time.
  const cut = new Promise((resolve) => stream?.on('close', resolve));
  await window.destroy();
  await cut;
});

test('a page hears how much of its upload the server has taken, however fast the host did', async () => {
  const window = await openWindow();
  const total = 64_000_000; // more than lies in the buffers of two connections
  const told: UploadProgress[] = [];
  const end = platform.on('upload', (progress) => told.push(progress));
  const arrived = new Promise<IncomingMessage>((resolve) => {
    // The route hands the request over without reading its body. The upload stalls until `resume`
    // below, and the server answers only at the end of the body.
    routes['/files'] = (request, response) => {
      request.on('end', () => response.end('kept'));
      resolve(request);
    };
  });
  // Not awaited yet, since the answer cannot come before the test lets the server read.
  const answer = window.run(`
    fetch('/server/one/files', { method: 'POST', headers: { 'x-upload-id': 'u' }, body: new Uint8Array(${total}) })
      .then((reply) => reply.text())`);
  const request = await arrived;
  expect(request.headers['x-upload-id']).toBeUndefined();
  await vi.waitFor(() => expect(told.length).toBeGreaterThan(0));
  // The host may long have the whole body, yet the figure stays below the total while the server
  // does not read.
  expect(told.at(-1)!.sent).toBeLessThan(total);
  request.resume();
  expect(await answer).toBe('kept');
  end();
  expect(told.at(-1)).toEqual({ id: 'u', sent: total, total });
});

// Besides plain HTML these are types that name no format, and no type at all. A browser may then
// judge by the content, which begins like HTML, so the page must be kept apart in these cases too.
test.each([['text/html'], ['charset=utf-8'], ['*/*'], [undefined]])(
  "a server's page of type %s runs apart from the client's own, with its pictures",
  async (type) => {
    const window = await openWindow();
    const asked: string[] = [];
    routes['/report.html'] = (_request, response) => {
      if (type) response.setHeader('content-type', type);
      response.end(`<!doctype html><img src="picture.svg"><script>
      let found = typeof DesktopBridge;
      try { found += localStorage.length } catch { found += ' refused' }
      parent.postMessage(found, '*');
    </script>`);
    };
    routes['/picture.svg'] = (request, response) => {
      asked.push(request.url!);
      response.setHeader('content-type', 'image/svg+xml').end('<svg xmlns="http://www.w3.org/2000/svg"/>');
    };
    const found = await window.run(`new Promise((resolve) => {
    addEventListener('message', (event) => resolve(event.data));
    const frame = document.createElement('iframe');
    frame.src = '/server/one/report.html';
    document.body.append(frame);
  })`);
    // The bridge is undefined, and reading `localStorage` threw, which adds " refused".
    expect(found).toBe('undefined refused');
    // The relative address resolves to "/server/one/picture.svg" and reaches the server without
    // the prefix, exactly once.
    await vi.waitFor(() => expect(asked).toEqual(['/picture.svg']));
  },
);

test('a file name in Chinese arrives as the server sent it', async () => {
  const window = await openWindow();
  // Each UTF-8 byte becomes one character: the two Chinese characters take three bytes each and so
  // six characters. The page must read this same string, not a decoded one.
  const sent = Buffer.from('attachment; filename=报表.xlsx').toString('latin1'); // headers are bytes
  routes['/export'] = (_request, response) => {
    response.writeHead(200, { 'content-disposition': sent }).end(Buffer.from('x'));
  };
  const ask = `fetch('/server/one/export').then((reply) => reply.headers.get('content-disposition'))`;
  expect(await window.run(ask)).toBe(sent);
});

test('a redirect to another host takes no token along', async () => {
  const window = await openWindow();
  const seen: unknown[] = [];
  // A second server on a port of its own notes the token of each request that reaches it.
  const other = http.createServer((request, response) => {
    seen.push(request.headers.authorization);
    response.end('file');
  });
  await new Promise<void>((resolve) => other.listen(0, '127.0.0.1', resolve));
  const address = `http://127.0.0.1:${(other.address() as AddressInfo).port}/file`;
  routes['/download'] = (_request, response) => response.writeHead(302, { location: address }).end();
  // Leads first to a path on the same server and only from there to the other one, so the token
  // has to be dropped at the second step.
  routes['/moved'] = (_request, response) => response.writeHead(302, { location: '/download' }).end();
  // A 307 repeats the method and the body, so following it would give the password to the other
  // server.
  routes['/login-moved'] = (_request, response) => response.writeHead(307, { location: address }).end();
  const ask = (path: string, method: string, body?: string) => {
    const options = JSON.stringify({ method, body, headers: { authorization: 'token t' } });
    return window.run(`fetch('/server/one${path}', ${options}).then((reply) => reply.text(), () => 'refused')`);
  };
  expect(await ask('/moved', 'GET')).toBe('file');
  expect(await ask('/login-moved', 'POST', 'password')).toBe('refused');
  // One entry, without a token: the GET has arrived bare, and the POST has not arrived at all.
  expect(seen).toEqual([undefined]);
  other.close();
});

test('a request that breaks off reaches the server once, and looks like a failed connection', async () => {
  const window = await openWindow();
  let arrived = 0;
  // Takes the whole request, counts it, and then drops the connection without an answer.
  routes['/save'] = (request, response) => request.resume().on('end', () => response.destroy(void arrived++));
  await window.run(`fetch('/server/one/login').then((reply) => reply.text())`); // leaves a connection to be used again
  // Yields a status if any reply comes, such as an error page of a proxy, and the error's name if
  // the connection fails. `fetch` reports the latter as a TypeError.
  const save = `fetch('/server/one/save', { method: 'POST', body: 'x' }).then((reply) => reply.status, (error) => error.name)`;
  expect(await window.run(save)).toBe('TypeError');
  // A second try on a fresh connection would save twice, so the count must stay at 1.
  expect(arrived).toBe(1);
});

test('a document is printed as it looks when its page says so, and reaches no file', async () => {
  routes['/media/a.svg'] = sendPicture;
  const page = await platform.openHiddenPage(
    `<img src="/media/a.svg"><canvas width="1440" height="600"></canvas><script>
      draw = () => document.querySelector('canvas').getContext('2d').fillRect(0, 0, 900, 500);
      print(); // as documents do that were made for a browser
    </script>`,
    { width: 1440, height: 900 },
  );
  await page.loaded;
  expect(await page.run(`fetch('file:///etc/hostname').catch(() => 'refused')`)).toBe('refused');
  expect(await page.run('[innerWidth, innerHeight, document.images[0].naturalWidth]')).toEqual([1440, 900, 7]);
  // Sizes are in inches. On its side the sheet is 11.69 wide; less two margins of 0.4 that leaves
  // 10.89, or 1045 CSS pixels at 96 to the inch. The scale of about 0.73 fits the page's 1440
  // pixels into them.
  const paper = { paperWidth: 8.27, paperHeight: 11.69, landscape: true, margin: 0.4, scale: 1045 / 1440 };
  const empty = (await page.printToPdf(paper)).toString('latin1');
  await page.run('draw()');
  const drawn = (await page.printToPdf(paper)).toString('latin1');
  await page.close();
  // In points, 72 to the inch, 11.69 gives 841.68 and 8.27 gives 595.44. The larger number comes
  // first because the sheet is landscape.
  expect(drawn).toMatch(/MediaBox \[0 0 841\.\d+ 59\d/);
  // The rectangle was drawn between the two prints, so a larger file shows that each print takes
  // the page as it is at that moment.
  expect(drawn.length).toBeGreaterThan(empty.length);
});

test('a client that starts removes what a killed one has left of a PDF export, and nothing of a running one', async () => {
  // `spawnSync` returns when the process has ended, which gives the number of a process that no
  // longer runs.
  const { pid: ended = 0 } = spawnSync(process.execPath, ['-e', '']);
  // The process number in the name tells whose folder it is: one belongs to the ended process, the
  // other to this test, which still runs.
  const [left, used] = [ended, process.pid].map((pid) => mkdtempSync(join(tmpdir(), `yqt_pdf_export_${pid}_`)));
  const again = await start(join(folder, 'profiles'));
  // Polled, because the removal need not be finished when the start is.
  await expect.poll(() => existsSync(left!)).toBe(false);
  expect(existsSync(used!)).toBe(true);
  rmSync(used!, { recursive: true });
  await again!.stop();
});

test('cookies that somebody has left for the client are gone after a restart', async () => {
  // Each call is a full life of a client, from start to stop, in the same data folder, so what
  // lasts between calls lasts on disk.
  const ask = async (script: string) => {
    const again = await start(join(folder, 'cookies'));
    const window = again!.createWindow({ width: 800, height: 600 });
    await window.load('/index.html');
    const answer = await window.run(script);
    await again!.stop();
    return answer;
  };
  // With `max-age` the cookie would outlive a browser session, so its absence later is not just
  // the usual end of session cookies.
  const leave = (name: string) => `document.cookie = '${name}=1; domain=app.localhost; max-age=9999'`;
  expect(await ask(`${leave('a')}; ${leave('b')}; document.cookie`)).toBe('a=1; b=1');
  expect(await ask('document.cookie')).toBe('');
});

test('a second start for the same folder brings the first client forward, and is none itself', async () => {
  const asked = new Promise<void>((resolve) => platform.on('activate', resolve));
  // The same default folder as the running platform, so the start yields no client but sets off
  // `activate` in the first one.
  expect(await start()).toBeUndefined();
  await asked;
});

test('a browser that ends by itself is noticed and can be started again', async () => {
  const window = await openWindow();
  const closed = new Promise<void>((resolve) => window.on('closed', resolve));
  const gone = new Promise<void>((resolve) => platform.on('browserGone', resolve));
  const processes = execFileSync('ps', ['-eo', 'pid=,args=', '-ww'], { encoding: 'utf8' }).split('\n');
  // The browser's helper processes carry "--type=" in their arguments; the one without it is the
  // main process.
  const browser = processes.find((line) => line.includes(folder) && !line.includes('--type='));
  process.kill(Number.parseInt(browser ?? '', 10), 'SIGKILL');
  await Promise.all([closed, gone]);
  // The test after this one looks for a running browser, so it relies on this restart.
  await platform.restartBrowser();
  expect(await (await openWindow()).run('seen')).toBe('object');
});

test.skipIf(process.platform === 'win32')(
  'Ctrl+C in a terminal is for the client alone, which then ends its browser',
  () => {
    // Ctrl+C signals the terminal's foreground process group. A browser whose group number equals
    // its own process number leads a separate group and is not reached by it.
    const groups = execFileSync('ps', ['-eo', 'pgid=,pid=,args=', '-ww'], { encoding: 'utf8' })
      .split('\n')
      .filter((line) => line.includes(folder) && !line.includes('--type='))
      .map((line) => line.trim().split(/\s+/));
    // Without this check an empty list would let the loop pass with nothing compared.
    expect(groups.length).toBeGreaterThan(0);
    for (const [group, pid] of groups) expect(group).toBe(pid);
  },
);

test('a port for browser tools that somebody else has is told, in place of a client without it', async () => {
  // The test's own server holds this port, so it is certainly taken.
  const { port } = server.address() as AddressInfo;
  await expect(start(join(folder, 'other'), port)).rejects.toThrow(/remote-debugging-port .*EADDRINUSE/);
});
