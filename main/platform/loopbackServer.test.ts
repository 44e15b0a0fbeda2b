import http from 'node:http';
import { tmpdir } from 'node:os';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { EMPTY_PAGE, LoopbackServer } from './loopbackServer';

const server = new LoopbackServer({ pages: { directory: tmpdir() }, getServerAddress: () => undefined });
const [pageKey, frameKey] = server.getCookies().map(({ name, value }) => `${name}=${value}`);
const page = { host: 'app.localhost', cookie: pageKey };
let port: number;

beforeAll(async () => {
  port = await server.listen();
});
afterAll(() => server.close());

function ask(method: string, headers: http.OutgoingHttpHeaders): Promise<number | undefined> {
  return new Promise((resolve, reject) => {
    const request = http.request({ port, method, path: EMPTY_PAGE, headers }, (reply) =>
      resolve(reply.resume().statusCode),
    );
    request.on('error', reject).end();
  });
}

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
  expect(await ask(method, headers)).toBe(status);
});
