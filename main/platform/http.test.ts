/*
 * Checks redirects, time-outs, aborts and error texts of `httpFetch` against a real server on a
 * free loopback port. Its addresses redirect, echo the headers, stall within a body or never
 * answer.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { httpFetch } from './http';

const server = createServer((request, response) => {
  if (request.url === '/moved') response.writeHead(302, { location: '/target' }).end();
  else if (request.url === '/target') response.end(JSON.stringify(request.headers));
  else if (request.url === '/slow-body') response.write('first part');
  // every other request waits for ever
});
let base = '';

beforeAll(async () => {
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  base = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => {
  // Some requests are never answered, and their open connections would keep the server from
  // closing.
  server.closeAllConnections();
  server.close();
});

// With a token the redirect itself comes back as 302; without one it is followed to the target's
// 200.
test.each([
  [{ Authorization: 'token secret' }, 302],
  [{ 'X-Local-Device-Token': 'secret' }, 302],
  [{ Accept: 'text/html' }, 200],
])('a call with the headers %o gets status %i from a moved address', async (headers, status) => {
  expect((await httpFetch(`${base}/moved`, { headers })).status).toBe(status);
});

test('the time-out also ends a body that has begun', async () => {
  await expect(httpFetch(`${base}/never`, { timeout: 50 })).rejects.toThrow('No answer within 0.05 s');
  // The first part brings the headers, so the call succeeds and the time-out of 50 ms, told as
  // 0.05 s, strikes while the body is read.
  const body = httpFetch(`${base}/slow-body`, { timeout: 50 }).then((response) => response.text());
  await expect(body).rejects.toThrow('No answer within 0.05 s');
});

test('an abort ends the call, before and after its start', async () => {
  const controller = new AbortController();
  const call = httpFetch(`${base}/never`, { timeout: 10_000, signal: controller.signal });
  controller.abort(new Error('stopped'));
  await expect(call).rejects.toThrow('stopped');
  // This signal has already fired, so its reason must be taken over at once.
  await expect(httpFetch(base, { timeout: 10_000, signal: controller.signal })).rejects.toThrow('stopped');
});

test('a failure says what went wrong', async () => {
  // `fetch` may refuse port 1 by itself, before any connection is tried.
  await expect(httpFetch('http://127.0.0.1:1/')).rejects.toThrow(/ECONNREFUSED|bad port/);
});
