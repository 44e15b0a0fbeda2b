/*
 * Starts a real server on a free local port, over a small folder of pages, and sends it requests
 * whose host, cookie and origin are set by hand. The server tells callers apart by these headers,
 * so the refused cases mostly change or drop a single one of those that get `page` admitted.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import http from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { POLICY_FILE, pagePolicy } from '../../scripts/lib/pagePolicy.mjs';
import { EMPTY_PAGE, LoopbackServer } from './loopbackServer';

const directory = mkdtempSync(join(tmpdir(), 'pages-'));
mkdirSync(join(directory, 'assets'));
for (const file of ['index.html', 'assets/index-1.js']) writeFileSync(join(directory, file), '');
// Must be there before the server is made: its constructor reads the policy at once.
writeFileSync(join(directory, POLICY_FILE), pagePolicy([]));
const server = new LoopbackServer({ pages: { directory }, getServerAddress: () => undefined });
/**
 * The keys are random for each server, and `getCookies` gives the page's key first, then the one
 * for frames.
 */
const [pageKey, frameKey] = server.getCookies().map(({ name, value }) => `${name}=${value}`);
const page = { host: 'app.localhost', cookie: pageKey };
let port: number;

beforeAll(async () => {
  port = await server.listen();
});
afterAll(() => {
  server.close();
  rmSync(directory, { recursive: true });
});

/**
 * The default path has no window id and so no first page: whoever is admitted gets the empty
 * document with 200. `resume` discards the body, since only status and headers are looked at.
 */
function ask(method: string, headers: http.OutgoingHttpHeaders, path = EMPTY_PAGE): Promise<http.IncomingMessage> {
  return new Promise((resolve, reject) => {
    const request = http.request({ port, method, path, headers }, (reply) => resolve(reply.resume()));
    request.on('error', reject).end();
  });
}

test('files named after their content are kept by the browser, and every page comes with the policy of the build', async () => {
  const headers = async (path: string) => (await ask('GET', page, path)).headers;
  expect((await headers('/assets/index-1.js'))['cache-control']).toContain('immutable');
  expect(await headers('/index.html')).toMatchObject({
    'cache-control': 'no-cache',
    'content-security-policy': expect.stringMatching(/^script-src 'self'.*frame-ancestors 'self'$/),
  });
  expect((await headers('/author-frame'))['content-security-policy']).toMatch(/^sandbox allow-scripts;/);
});

// The page's key alone is enough for reading, but a POST also needs the origin of our pages. The
// frame's key only ever reads, and only from the host of the pages, not from `bridge`.
test.each([
  ['our page', 'GET', page, 200],
  ['another program', 'GET', { host: 'app.localhost' }, 403],
  ['a guessed key', 'GET', { ...page, cookie: 'client-key=1' }, 403],
  ['another name of this machine', 'GET', { ...page, host: 'localhost' }, 403],
  ['a form of another site', 'POST', { ...page, origin: 'http://other.example' }, 403],
  ['a sandboxed frame of our page', 'GET', { ...page, cookie: frameKey }, 200],
  ['a sandboxed frame that wants more', 'POST', { ...page, cookie: frameKey, origin: 'null' }, 403],
  [
    'a sandboxed frame after the messages of the bridge',
    'GET',
    { cookie: frameKey, host: 'bridge.app.localhost' },
    403,
  ],
])('%s (%s)', async (_who, method, headers, status) => {
  expect((await ask(method, headers)).statusCode).toBe(status);
});
