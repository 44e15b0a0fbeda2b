/*
 * Runs the server list, the stored secrets, the connection monitor and the version check together,
 * against a real HTTP server on the loopback address. A fresh in-memory store and manager are
 * built before each test, so no server entry carries over. The variable `answer` decides what the
 * HTTP server replies and is not reset between tests, so a test that depends on a reply sets it
 * before it asks. Adding the first server also starts a ping in the background, which gets that
 * same reply when the address is the local one.
 */
import { rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { afterAll, beforeEach, describe, expect, test, vi } from 'vitest';
import type { ServerEntry } from '../../bridge/records';
import { makeTestFolder, testEncryption } from '../agent/testHost';
import { NETWORK_FAILURE_THRESHOLD } from '../limits';
import { KeyValueStore } from '../platform/keyValueStore';
import { NetworkMonitor } from './NetworkMonitor';
import { SecureStore } from './SecureStore';
import { normaliseServerUrl, ServerManager } from './ServerManager';
import { isNewerVersion, VersionChecker } from './VersionChecker';

let values: Map<string, unknown>;
let announced: ServerEntry[];
let servers: ServerManager;

beforeEach(() => {
  values = new Map();
  announced = [];
  const store = {
    // Reading gives a copy, so an entry that the manager changes without storing the list again
    // stays unchanged here, and the test notices.
    get: (key: string) => structuredClone(values.get(key)),
    set: (key: string, value: unknown) => void values.set(key, value),
  };
  servers = new ServerManager(store, (entry) => announced.push(entry));
});

/**
 * While this is undefined the connection is cut without a reply, which the client sees as a failed
 * request.
 */
let answer: { status: number; body: string; location?: string } | undefined;
const platformServer = createServer((request, response) => {
  // The asked path is appended to the location, because the manager accepts a redirect only when
  // its path equals the one it pinged.
  const moved = answer?.location && { location: answer.location + request.url };
  if (answer) response.writeHead(answer.status, moved || {}).end(answer.body);
  else response.destroy();
});
// Port 0 lets the system choose a free one. This is awaited at the top level, not in a hook,
// because a table of cases below needs `url` while the tests are still being collected.
await new Promise<void>((resolve) => platformServer.listen(0, '127.0.0.1', resolve));
const url = `http://127.0.0.1:${(platformServer.address() as AddressInfo).port}`;
const folder = makeTestFolder('servers');
afterAll(() => {
  platformServer.close();
  rmSync(folder, { recursive: true });
});

describe('the server list', () => {
  test('the server that the start names becomes the active one, known or not', () => {
    const first = servers.add({ name: 'One', url: 'https://one.example.com' });
    servers.use('http://two.example.com');
    expect(servers.getActive()).toMatchObject({ name: 'two.example.com', url: 'http://two.example.com' });
    // Matches the stored "https:" entry of the same host, so the list stays at two.
    servers.use('http://one.example.com');
    expect(servers.getActive()?.id).toBe(first.id);
    expect(servers.getList()).toHaveLength(2);
  });

  test('what one server gave goes to no other that takes its place in the list', () => {
    const { id } = servers.add({ name: 'One', url: 'http://one.example.com:8000' });
    const store = new KeyValueStore(join(folder, 'secrets.json'));
    const secrets = new SecureStore({ store, encryption: testEncryption, servers });
    const given = () => [secrets.getToken(), secrets.getLocalDeviceCredential(id, 'device')];
    secrets.setToken('token');
    secrets.setLocalDeviceCredential(id, 'device', 'credential');
    // The step from "http:" to "https:" on the same host name keeps the secrets, although the port
    // changes from 8000 to 443.
    servers.update(id, { url: 'https://one.example.com' });
    expect(given()).toEqual(['token', 'credential']);
    // The id stays the same, so only the recorded origin can tell these apart. The second has the
    // right host, but port 80 instead of 8000 and no "https:".
    for (const other of ['https://two.example.com', 'http://one.example.com']) {
      servers.update(id, { url: other });
      expect(given()).toEqual([undefined, undefined]);
    }
  });

  test('the first server becomes active in silence; a chosen one is announced', () => {
    const changes = vi.fn();
    servers.onActiveChanged(changes);
    const first = servers.add({ name: 'One', url: 'one.example.com/' });
    const second = servers.add({ name: 'Two', url: 'https://two.example.com' });
    expect(servers.getActive()).toEqual({
      id: first.id,
      name: 'One',
      url: 'http://one.example.com',
      lastConnected: null,
    });
    // The background ping of the first server cannot interfere: this test never awaits, so no
    // reply is handled before it ends.
    expect(changes).not.toHaveBeenCalled();

    servers.setActive(second.id);
    expect(announced).toEqual([servers.getActive()]);
    expect(Date.parse(servers.getActive()?.lastConnected ?? '')).toBeGreaterThan(0);

    servers.update(second.id, { url: 'https://new.example.com/?x=1' });
    expect(servers.getActive()).toMatchObject({ name: 'Two', url: 'https://new.example.com' });
    servers.update(first.id, { name: 'Uno' });
    servers.remove(second.id);
    expect(servers.getActive()).toBeUndefined();
    expect(servers.getList().map(({ name }) => name)).toEqual(['Uno']);
    // Choosing, updating and removing the active server count one each; renaming the inactive one
    // adds nothing.
    expect(changes).toHaveBeenCalledTimes(3);
    expect(announced).toHaveLength(1);
    expect(() => servers.setActive(second.id)).toThrow('Server not found');
    expect(() => servers.update(second.id, {})).toThrow('Server not found');
  });

  test.each([
    [' bi.example.com:8080/base/ ', 'http://bi.example.com:8080/base'],
    ['localhost:3000', 'http://localhost:3000'],
    ['HTTPS://BI.example.com//?a=1#b', 'https://bi.example.com'],
    ['ftp://bi.example.com', undefined],
    ['file:///etc/passwd', undefined],
    ['', undefined],
  ])('the address "%s" is kept as %s', (typed, kept) => {
    if (kept) expect(normaliseServerUrl(typed)).toBe(kept);
    else expect(() => normaliseServerUrl(typed)).toThrow('Invalid server address');
  });

  test('every answer of a server counts as a connection', async () => {
    answer = { status: 404, body: '' };
    expect(await servers.testConnect(url)).toEqual({ ok: true, latency: expect.any(Number) });
    answer = undefined;
    expect(await servers.testConnect(url)).toEqual({
      ok: false,
      latency: expect.any(Number),
      error: expect.stringMatching(/./),
    });
    // The address is checked inside the `try`, so a bad one gives a failed result instead of a
    // rejection.
    expect(await servers.testConnect('ftp://x')).toMatchObject({ ok: false });
  });

  // Only the host name and path must match, not the port: the first case moves from the random
  // port to 443. The other two differ in host or in path and keep the old address.
  test.each([
    ['its own "https:" address', 'https://127.0.0.1', 'https://127.0.0.1'],
    ['another site', 'https://login.example.com', url],
    ['another page', 'https://127.0.0.1/login', url],
  ])('a server that sends the client on to %s is kept under the right address', async (_where, location, kept) => {
    answer = { status: 301, body: '', location };
    // Adding has already started a ping of its own. Whichever finishes first saves the new
    // address, and the other then finds its entry outdated and leaves it.
    await servers.reach(servers.add({ name: 'One', url }));
    expect(servers.getActive()?.url).toBe(kept);
  });
});

test('the client is offline after several failures in a row, and online after one good check', async () => {
  const changes: boolean[] = [];
  const monitor = new NetworkMonitor(servers, (online) => changes.push(online));
  answer = undefined;
  expect(await monitor.check()).toBe(true); // no server, no failure
  servers.add({ name: 'One', url });
  // One failure short of the threshold still counts as online; the next check tips it over.
  for (let failures = 1; failures < NETWORK_FAILURE_THRESHOLD; failures++) expect(await monitor.check()).toBe(true);
  expect(await monitor.check()).toBe(false);
  expect(await monitor.check()).toBe(false);
  // Even an error status shows that the server can be reached, and one such reply resets the
  // count.
  answer = { status: 500, body: '' };
  expect(await monitor.check()).toBe(true);
  expect(changes).toEqual([false, true]);
});

describe('the version check', () => {
  // Parts compare as numbers, so 10 beats 9; a leading "v" is ignored and a missing part equals
  // zero.
  test.each([
    ['1.10.0', '1.9.9', true],
    ['v1.2', '1.2.0', false],
    ['2', '1.99.99', true],
    ['1.9.9', '1.10', false],
    ['1.x.1', '1.0.0', true],
  ])('%s is newer than %s: %s', (latest, current, newer) => expect(isNewerVersion(latest, current)).toBe(newer));

  // A missing version, a body that is not usable JSON, an error status or no reply all fall back
  // to the client's own version, without an update.
  test.each([
    [{ status: 200, body: '{"version":"1.3.0","download_url":"https://x/y","release_notes":""}' }, '1.3.0', true],
    [{ status: 200, body: '{"download_url":"https://x/y"}' }, '1.2.0', false],
    [{ status: 200, body: '<html>' }, '1.2.0', false],
    [{ status: 200, body: 'null' }, '1.2.0', false],
    [{ status: 404, body: '{"version":"9"}' }, '1.2.0', false],
    [undefined, '1.2.0', false],
  ])('the answer %o', async (given, latestVersion, hasUpdate) => {
    answer = given;
    const checker = new VersionChecker(servers, '1.2.0');
    // With no server in the list the result is the same fallback, even in the case where 1.3.0 is
    // on offer.
    expect(await checker.checkForUpdates()).toMatchObject({ latestVersion: '1.2.0', hasUpdate: false });
    servers.add({ name: 'One', url });
    expect(await checker.checkForUpdates()).toMatchObject({ currentVersion: '1.2.0', latestVersion, hasUpdate });
  });
});
