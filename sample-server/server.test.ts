/*
 * Drives a real server over HTTP, with a new one for each test. The routes added before each test
 * echo what their handler received, so the tests can compare it with what was sent. Other tests
 * use the areas' own routes and look at the server's state through `control` and `areas`.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createSampleServer, type SampleServer } from './server';

let server: SampleServer;
let url: string;
// ':id' is added before 'new', so the fixed segment cannot win merely by being registered first.
beforeEach(async () => {
  server = createSampleServer({ seed: 'empty' });
  server.get('/api/test/:id/', ({ params, account }) => ({ id: params.id, name: account.name }));
  server.get('/api/test/new/', () => 'fixed');
  server.post('/api/test/', ({ body, files }) => ({
    body,
    files: files.map((file) => [file.name, file.content.length]),
  }));
  server.get('/api/events/', ({ events }) => events().send({ type: 'ready' }));
  url = await server.listen();
});
afterEach(() => server.close());

/**
 * Every call logs in again. A test that follows one login must keep the returned headers, as the
 * first test does with `known`.
 */
const headers = () => ({ authorization: `token ${server.loginByName('demo')}` });

test('routes need a login, fixed segments win, and an ended login says why', async () => {
  expect((await fetch(`${url}/api/test/7/`)).status).toBe(401);
  const known = headers();
  expect(await (await fetch(`${url}/api/test/a%2Fb/`, { headers: known })).json()).toEqual({ id: 'a/b', name: '林清' });
  expect(await (await fetch(`${url}/api/test/new/`, { headers: known })).text()).toBe('fixed');
  // Without a token this ends every login, and the ended token is then answered with the given
  // reason.
  server.expire(undefined, '您的账号已在别处登录');
  const refused = await fetch(`${url}/api/test/7/`, { headers: known });
  expect([refused.status, await refused.json()]).toEqual([401, { detail: '您的账号已在别处登录' }]);
});

test('a form arrives with its fields and files', async () => {
  const form = new FormData();
  form.set('name', '季度报表');
  // The content resembles the start of a multipart boundary and must arrive whole: a, CR, LF, two
  // hyphens and b make the 6 bytes expected below.
  form.set('file', new Blob(['a\r\n--b']), '报表.csv');
  const answer = await fetch(`${url}/api/test/`, { method: 'POST', body: form, headers: headers() });
  expect(await answer.json()).toEqual({ body: { name: '季度报表' }, files: [['报表.csv', 6]] });
});

// A type that a browser could run as a page is expected with a sandbox policy, while the PDF is
// expected without one. All of them keep the type they were uploaded with.
test.each([
  ['/api/yqt/attach/', 'text/html', 'sandbox'],
  ['/api/yqt/attach/', 'application/pdf', null],
  ['/api/yqt/image/', 'image/svg+xml', 'sandbox'],
  ['/api/kr/account/upload_file/', 'text/html', 'sandbox'],
])('what people upload at %s as %s never runs as a page of ours', async (path, type, policy) => {
  const form = new FormData();
  form.set('file', new File(['<script>open()</script>'], 'a.file', { type }));
  const answer = await (await fetch(url + path, { method: 'POST', body: form, headers: headers() })).json();
  const address = answer.file ?? answer.image ?? answer.url;
  expect(address).toMatch(/\/[\da-f-]{36}/); // needs no login, so nobody may find it by counting
  const file = await fetch(url + address);
  expect([file.status, file.headers.get('content-type')]).toEqual([200, type]);
  expect(file.headers.get('x-content-type-options')).toBe('nosniff');
  expect(file.headers.get('content-security-policy')).toBe(policy);
});

test('the secrets of an account at an application come in and never go out', async () => {
  const call = async (method: string, path: string, body?: object) => {
    const known = { ...headers(), 'content-type': 'application/json' };
    return (await fetch(`${url}/api/kr/auth/${path}`, { method, headers: known, body: JSON.stringify(body) })).json();
  };
  const params = { user: 'a@example.com', password: 'first' };
  const { id } = await call('POST', '', { api: 'mail@1.0', params });
  const { params: shown } = await call('POST', 'fields/', { auth_id: id });
  // The parameters as shown are sent back in the PATCH. The last assertion checks that the stored
  // password is still the original, so saving a form unchanged must not overwrite it.
  const answers = [shown, await call('GET', ''), await call('PATCH', `${id}/`, { label: 'x', params: shown })];
  expect(JSON.stringify(answers)).toContain('a@example.com');
  expect(JSON.stringify(answers)).not.toContain('first');
  expect(server.areas.shellServices.authorisations[0]).toMatchObject({ label: 'x', params });
});

test('a test can disturb the next call, see the calls, and speak into a stream', async () => {
  // A disturbance is used up by one call, so the second request gets its normal answer.
  server.control.next('/api/test/7/', { status: 560, headers: { 'retry-after': '1' } });
  expect((await fetch(`${url}/api/test/7/`, { headers: headers() })).status).toBe(560);
  expect((await fetch(`${url}/api/test/7/`, { headers: headers() })).status).toBe(200);
  server.control.next('/api/test/7/', { drop: true });
  await expect(fetch(`${url}/api/test/7/`, { headers: headers() })).rejects.toThrow();
  // Disturbed calls count as well, the dropped one included.
  expect(server.control.calls('/api/test/7/')).toHaveLength(3);

  const stream = await fetch(`${url}/api/events/`, { headers: headers() });
  server.control.streams('/api/events/')[0]?.send({ type: 'note', text: '你好' });
  // The stream has to be closed first, because text() resolves only when the response ends.
  server.control.streams()[0]?.close();
  expect(await stream.text()).toBe(
    'event: ready\ndata: {"type":"ready"}\n\nevent: note\ndata: {"type":"note","text":"你好"}\n\n',
  );
  expect(server.control.streams()).toHaveLength(0);
});
