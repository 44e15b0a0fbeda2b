import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import http from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { findBrowser } from '../../scripts/lib/browser.mjs';
import { type ClientWindow, type OpenRequest, type Platform, startPlatform } from '.';

const folder = mkdtempSync(join(tmpdir(), 'platform-test-'));
const pages = join(folder, 'pages');
const log: string[] = [];
const opens: OpenRequest[] = [];
const popups: ClientWindow[] = [];
let platform: Platform;
let site: string;

const answers: Record<string, (...args: never[]) => unknown> = {
  'cache:get': (key: string) => key,
  'cache:set': (_key: string, value: string) => value,
  'server:remove': () => {
    throw new Error('Server not found');
  },
  'window:open': (address: string, features: string) => void opens.push({ address, features }),
};

beforeAll(async () => {
  mkdirSync(pages);
  writeFileSync(join(pages, 'index.html'), '<title>client</title><script>seen = typeof DesktopBridge</script><p>Hello');
  const server = http.createServer((_request, response) => {
    response
      .setHeader('content-type', 'text/html')
      .end('<script>seen = typeof DesktopBridge + typeof __toHost</script>');
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  site = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const options = { userDataDir: join(folder, 'data'), browserPath: findBrowser() ?? '', headless: true };
  platform = (await startPlatform({ ...options, pages: { directory: pages }, log: (line) => log.push(line) }))!;
  platform.setHandlers({
    getServerAddress: () => site,
    onRequest: (_sender, channel, args) => answers[channel]?.(...(args as never[])),
    onOpen: (request) => (opens.push(request) && request.address.includes('allowed') ? 'popup' : 'deny'),
    onPopup: (popup) => popups.push(popup),
  });
});

afterAll(async () => {
  await platform?.stop();
  rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
});

async function openWindow(address = '/index.html'): Promise<ClientWindow> {
  const window = platform.createWindow({ width: 800, height: 600, argument: '--yqt-window=child' });
  await window.load(address);
  return window;
}

test('the bridge is there before the first script of a page, also after a reload', async () => {
  const window = await openWindow();
  expect(await window.run('[seen, DesktopBridge.window.kind, typeof __toHost]')).toEqual([
    'object',
    'child',
    'undefined',
  ]);
  const loaded = new Promise((resolve) => window.on('loaded', resolve));
  await window.reload();
  await loaded;
  expect(await window.run('seen')).toBe('object');
  await window.destroy();
});
