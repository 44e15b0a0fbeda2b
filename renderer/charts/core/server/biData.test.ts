/*
 * Runs the data requests over HTTP against the sample server and compares what it received. Local
 * storage, address and cookies are stubs backed by `stored`, `page` and `cookieJar`, which the
 * tests change directly. The registry belongs to the whole module, so what a test sets there is
 * taken back after it.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { createSampleServer } from '../../../../sample-server/server';
import { biColumnsConfig, biDataConfig } from './biData';
import { setters } from './registry';

const server = createSampleServer({ now: new Date('2026-06-15T08:00:00Z') });
const stored = new Map<string, string>();
const page = { search: '' };
const cookieJar = { cookie: '' };

beforeAll(async () => {
  const address = await server.listen();
  vi.stubGlobal('localStorage', { getItem: (key: string) => stored.get(key) ?? null });
  vi.stubGlobal('location', page);
  vi.stubGlobal('document', cookieJar);
  setters('configApi', `${address}/api/yqt`);
});
afterAll(() => server.close());
// Set anew each time, because some tests clear the storage.
beforeEach(() => stored.set('token', server.loginByName('demo')));
afterEach(() => {
  // A host service left in place would keep the following tests from reaching the server.
  setters('readToken', undefined);
  setters('biDataConfigWithData', undefined);
  server.control.forgetCalls();
  page.search = '';
  cookieJar.cookie = '';
});

const lastCall = () => server.control.calls().at(-1)!;

test('columns and rows come straight from the server', async () => {
  const { response_data } = await biColumnsConfig(501);
  expect(response_data!.columns[1]).toMatchObject({ name: '大区', valid: true });
  const params = [{ name: '大区', value: ['华东大区', '华南大区'] }];
  const answer = await biDataConfig(501, ['大区'], params, {});
  expect(new Set(answer.response_data!.data.map((row) => row[1]))).toEqual(new Set(['华东大区', '华南大区']));
  expect(answer.name).toBe(501);
  // The field names passed in are not sent, a list of values is joined with commas, and the row
  // count defaults to 0.
  expect(lastCall()).toMatchObject({
    method: 'POST',
    path: '/api/yqt/datasheet/501/data/',
    headers: { authorization: `token ${stored.get('token')}` },
    body: { names: [], params: [{ name: '大区', value: '华东大区,华南大区' }], row: 0 },
  });
});

test('the host pages may fetch the rows, and say where the token is', async () => {
  const service = vi.fn(async () => ({ columns: ['a'], data: [[1]] }));
  setters('biDataConfigWithData', service);
  const answer = await biDataConfig(7, null, [], {}, 20);
  expect(answer).toEqual({ name: 7, response_data: { columns: ['a'], data: [[1]] } });
  expect(service).toHaveBeenCalledWith({ id: 7, params: { names: [], params: [], row: 20 } });
  // With a host service set, no request goes to the server.
  expect(server.control.calls()).toEqual([]);

  // Who chose not to stay logged in has the token in this window only.
  const token = stored.get('token')!;
  // With the storage empty, only readToken can still supply the token.
  stored.clear();
  setters('readToken', () => token);
  expect((await biColumnsConfig(501)).response_data!.columns).toHaveLength(9);
});

test('a failure gives an empty record, and a missing token asks as nobody', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  server.control.next(/data/, { status: 500 });
  expect(await biDataConfig(501, null, [])).toEqual({});
  stored.clear();
  expect(await biColumnsConfig(501)).toEqual({});
  // An empty storage yields null, which ends up as text in the header.
  expect(lastCall().headers.authorization).toBe('token null');
  // Without an id both return before any request is made.
  expect([await biDataConfig(null, null, []), await biColumnsConfig(undefined)]).toEqual([{}, {}]);
});

/**
 * A second cookie stands in front, so the right one has to be found by its name.
 */
const cookie = (value: string) => `other=1; c=${value}`;
// uid goes before sid. A cookie named by __code goes before both if it holds a record, even an
// empty one, which then gives no id; an unreadable or absent cookie falls back to the address. The
// id b&x=1 has to be encoded again, or it would split into two parameters.
test.each<[string, string, string | undefined]>([
  ['?uid=a&sid=b', '', 'a'],
  ['?sid=b%26x%3D1', '', 'b&x=1'],
  ['?uid=a&__code=c', cookie(encodeURIComponent('{"sid":"s"}')), 's'],
  ['?uid=a&__code=c', cookie('%7B%7D'), undefined],
  ['?uid=a&__code=c', cookie('plain'), 'a'],
  ['?uid=a&__code=c', '', 'a'],
  ['', '', undefined],
])('the shared view of the page %s with the cookies "%s" is %s', async (search, cookies, uid) => {
  page.search = search;
  cookieJar.cookie = cookies;
  await biColumnsConfig(501);
  // Without an id the parameter is left out altogether, not sent empty.
  expect(lastCall().query).toEqual(uid === undefined ? {} : { share_uid: uid });
});
