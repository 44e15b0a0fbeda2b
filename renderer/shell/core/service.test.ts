/*
 * Runs the service clients against a sample server that listens for real, and checks what a call
 * resolves or rejects with and what the user gets to see. `server.control.next` prepares the
 * coming replies for a path; fakes collect messages, dialogs and calls to the host in arrays.
 * Login, arrays and fake host are set anew before each test, but the sample server, the base
 * address and the language are shared by them all. A test therefore has to use up the replies it
 * prepares, or they would meet a later call.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { createSampleServer } from '../../../sample-server/server';
import { auth } from './auth';
import { failureText, leadToLogin } from './failures';
import { connectFeedback, type Feedback } from './feedback';
import { onBackOnline } from './networkStatus';
import {
  http,
  httpConfig,
  orNothing,
  pathOf,
  type RequestFailure,
  service,
  updateServiceBaseUrl,
  YBI_BASE,
} from './service';
import { storage } from './storage';
import { fakeHost } from './testPage';
import { i18n } from './translations';

const server = createSampleServer({ seed: 'empty' });
const PATH = '/api/yqt/probe/';
const shown: string[] = [];
const dialogs: { title?: unknown; onOk?: () => void }[] = [];
let host: [string, ...unknown[]][];

beforeAll(async () => {
  // Both routes echo what arrived, so that a test can read from the answer how the client wrote
  // its query and token.
  server.route('POST', PATH, ({ body, query }) => ({ body, query }));
  server.get(PATH, ({ query, headers }) => ({ query, authorization: headers.authorization }));
  updateServiceBaseUrl(await server.listen());
  await i18n.changeLanguage('zh');
  connectFeedback({
    message: { error: ({ content }: { content: string }) => void shown.push(content) },
    modal: { warning: (dialog: object) => void dialogs.push(dialog) },
  } as unknown as Feedback);
});
afterAll(() => server.close());

beforeEach(() => {
  host = fakeHost();
  storage.set('token', server.loginByName('demo'));
  auth.set({ token: storage.get('token') ?? undefined, isAuthenticated: true });
  // Emptied in place and last: the fakes hold on to these very arrays, and calls that the login
  // above may have caused don't count for the test.
  for (const list of [shown, dialogs, host]) list.length = 0;
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  // Answers a dialog that the test has left open, so that it doesn't stay pending into the next
  // one.
  dialogs[0]?.onOk?.();
  vi.restoreAllMocks();
});

/**
 * Turns the expected rejection into a value. Both handlers belong to one `then`, so the error
 * thrown for an unexpected success isn't caught by the second and fails the test.
 */
const rejection = (call: Promise<unknown>) =>
  call.then(
    () => expect.unreachable(),
    (failure) => failure,
  );

const body = { message: '数量不能为负' };
const cases = [
  // status, reply body, message shown, rejects with the body
  [400, body, '数量不能为负', true],
  [403, {}, '没有权限访问该资源', false],
  [404, {}, '请求的资源不存在', false],
  [500, body, '服务器内部错误', false],
  [502, {}, '请求失败', true],
  [560, {}, undefined, false],
  [202, { status: 'pending' }, undefined, false],
] as const;

test.each(cases)('status %i with %j: shows %s', async (status, reply, text, rejectsWithBody) => {
  // One reply is for the call that may show its message, the other for the quiet call below.
  server.control.next(PATH, { status, body: reply, times: 2 });
  const failure = await rejection(service.get(PATH));
  if (rejectsWithBody) expect(failure).toEqual(reply);
  else expect(failure.response).toMatchObject({ status, data: reply });
  await vi.waitFor(() => expect(shown).toEqual(text ? [text] : []));
  await rejection(service.get(PATH, { skipErrorMessage: true }));
  // Gives a message that comes a moment late the time to appear; otherwise the count below could
  // pass too early.
  await new Promise((resolve) => setTimeout(resolve));
  expect(shown).toHaveLength(text ? 1 : 0);
  expect(storage.get('token')).not.toBeNull();
});

test('a web page in place of the data is a failure, whatever its status', async () => {
  const page = {
    body: '<!doctype html><title>登录网络</title>',
    headers: { 'content-type': 'text/html; charset=utf-8' },
  };
  for (const status of [200, 502]) {
    server.control.next(PATH, { status, ...page });
    // Even with status 200 the page's text doesn't get through as data. Only calls that want JSON
    // refuse a page: the one for text below receives it whole.
    expect((await rejection(service.get(PATH))).response).toMatchObject({ status, data: undefined });
  }
  await vi.waitFor(() => expect(shown).toEqual(['请求失败', '请求失败']));
  server.control.next(PATH, { status: 200, ...page });
  expect(await service.get(PATH, { responseType: 'text' })).toBe(page.body);
});

test('nothing is an answer only where a call expects that', async () => {
  for (const body of [null, '']) {
    // Three replies for three calls: a plain GET, which refuses an empty answer, a GET with
    // `orNothing`, and a POST, which by default accepts one.
    server.control.next(PATH, { status: 200, body, times: 3 });
    const failure = await rejection(http.get(PATH));
    // `splice(0)` also empties the list, so that the second round again finds exactly one message.
    expect([failure.response.status, shown.splice(0)]).toEqual([200, ['请求失败']]);
    expect((await service.get(PATH, orNothing)) ?? null).toBe(null);
    expect((await service.post(PATH)) ?? null).toBe(null);
  }
});

// A row with a single entry expects its body back unchanged, through the default of `read`.
// `[null, 5]` keeps its null because 5 is no record, and the styles keep theirs because `setting`
// is not searched.
test.each<[unknown, unknown?]>([
  [[{ id: 1 }, null], [{ id: 1 }]],
  [
    { results: [null, { id: 1 }], count: 2 },
    { results: [{ id: 1 }], count: 2 },
  ],
  [[{ children: [null, { id: 2 }] }], [{ children: [{ id: 2 }] }]],
  [{ columns: ['a'], data: [[null], null] }],
  [{ setting: { config: { styles: [null, { color: 'red' }] } } }],
  [[null, 5]],
])('a list of records has no gaps, and rows and values keep theirs: %j', async (body, read = body) => {
  server.control.next(PATH, { status: 200, body });
  expect(await http.get(PATH)).toEqual(read);
});

test('only a refusal without a reason gets the words of its page', async () => {
  const words = async (status: number, reply?: object) => {
    server.control.next(PATH, { status, body: reply });
    return failureText(await rejection(service.get(PATH, { skipErrorMessage: true })), '请检查用户名和密码');
  };
  // The calls run one after the other, each with its own prepared reply. The page's words replace
  // neither the text for a 502 nor a reason that the server gives.
  expect([await words(400), await words(502), await words(400, { detail: '账号已锁定' })]).toEqual([
    '请检查用户名和密码',
    '请求失败',
    '账号已锁定',
  ]);
});

test('the page learns when a server answers again that was lost for a moment', async () => {
  const ping = '/api/yqt/system/ping/';
  const back = vi.fn();
  const end = onBackOnline(back);
  server.control.forgetCalls();
  server.control.next(PATH, { drop: true });
  await rejection(service.get(PATH));
  await vi.waitFor(() => expect(server.control.calls(ping)).toHaveLength(1));
  // Three calls are lost together, and the first ping after them as well, so that the server
  // counts as away until a second ping is answered.
  server.control.next(PATH, { drop: true, times: 3 });
  server.control.next(ping, { drop: true });
  await Promise.all([1, 2, 3].map(() => rejection(service.get(PATH))));
  expect(back).not.toHaveBeenCalled();
  await vi.waitFor(() => expect(back).toHaveBeenCalledOnce());
  // One ping followed the first loss. The three losses together caused two more, one dropped and
  // one answered: 1 + 2 = 3.
  expect(server.control.calls(ping)).toHaveLength(3);
  end();
});

test('a finished 202 is an answer; a dropped connection, a cancelled and a late call are told apart', async () => {
  server.control.next(PATH, { status: 202, body: { status: 'accepted' } });
  expect(await service.get(PATH)).toEqual({ status: 'accepted' });
  server.control.next(PATH, { drop: true });
  const dropped: RequestFailure = await rejection(service.get(PATH));
  expect(dropped.request).toBeDefined();
  await vi.waitFor(() => expect(shown).toEqual(['网络连接失败，请检查网络']));

  const controller = new AbortController();
  let answer = () => {};
  // Holds both replies back until `answer` is called, so that the first call is still open when it
  // is cancelled and the second runs into its 50 ms.
  server.control.next(PATH, { until: new Promise<void>((resolve) => (answer = resolve)), times: 2 });
  const cancelled = rejection(service.get(PATH, { signal: controller.signal }));
  controller.abort();
  expect(await cancelled).toMatchObject({ name: 'CanceledError', code: 'ERR_CANCELED' });
  expect(await rejection(service.get(PATH, { timeout: 50, skipErrorMessage: true }))).toMatchObject({
    code: 'ECONNABORTED',
  });
  answer();
  // The one message is that of the dropped connection; neither the cancelled call nor the quiet
  // late one has added any.
  expect(shown).toHaveLength(1);
});

test('a file may be on its way for longer than an answer', async () => {
  const timeout = vi.spyOn(AbortSignal, 'timeout');
  await service.post(PATH, {});
  // Only the time limit matters here, so whether the server can read the form is left open.
  await service.post(PATH, new FormData(), { skipErrorMessage: true }).catch(() => {});
  // The calls stand in the order of the two posts: 60,000 ms for the plain body and 1,200,000 ms
  // for the form, twenty times as much.
  const [answer, file] = timeout.mock.calls.map(([milliseconds]) => milliseconds);
  expect(file).toBeGreaterThanOrEqual(10 * Number(answer));
});

test('ten calls of a displaced login end it once, with one dialog', async () => {
  server.expire(undefined, '您的账号已在别处登录');
  await Promise.all(Array.from({ length: 10 }, () => rejection(service.get(PATH))));
  await vi.waitFor(() => expect(dialogs).toHaveLength(1));
  expect(dialogs[0]?.title).toBe('请重新登录');
  expect([storage.get('token'), auth.get().isAuthenticated]).toEqual([null, false]);
  // An eleventh call, after the login has ended, must not open a second dialog.
  await rejection(service.get(PATH));
  expect(dialogs).toHaveLength(1);
  expect(host).not.toContainEqual(['window:openLogin']);
  // `shift` takes the dialog out of the list, so that the clean-up after the test doesn't confirm
  // it again.
  dialogs.shift()?.onOk?.();
  expect(host).toContainEqual(['window:openLogin']);
});

test('an expired login goes to the login page without a dialog', async () => {
  server.expire();
  await rejection(service.get(PATH));
  expect(host).toEqual([['auth:removeToken'], ['window:openLogin']]);
  expect(dialogs).toHaveLength(0);
});

test('what a user has saved himself leads to the login when that has ended, though its call is quiet', async () => {
  server.expire();
  const refusal = await rejection(service.post(PATH, {}, { skipErrorMessage: true }));
  // The quiet call has only failed so far: the host hears nothing until `leadToLogin` is given the
  // refusal.
  expect([host, await failureText(refusal)]).toEqual([[], '请重新登录']);
  expect([await leadToLogin(refusal), await leadToLogin(new Error())]).toEqual([true, false]);
  expect(host).toEqual([['auth:removeToken'], ['window:openLogin']]);
});

test('a 401 that is not about the present login leaves it alone', async () => {
  const token = storage.get('token');
  await rejection(service.get(PATH, { headers: { Authorization: 'ShareToken gone' } }));
  expect(await rejection(service.get(PATH, { skipErrorMessage: true, anonymous: true }))).toHaveProperty('detail');
  let answer = () => {};
  server.control.next(PATH, { status: 401, until: new Promise<void>((resolve) => (answer = resolve)) });
  const late = rejection(service.get(PATH));
  // The request has to be out with the old token before another login replaces it. Its 401 then
  // speaks of a token that is no longer the stored one.
  await vi.waitFor(() => expect(server.control.calls(PATH).at(-1)?.headers.authorization).toBe(`token ${token}`));
  storage.set('token', server.loginByName('wangfang'));
  answer();
  await late;
  expect(storage.get('token')).not.toBeNull();
  expect(host).not.toContainEqual(['window:openLogin']);
});

test('whoever opens a shared page without a login is told of a refusal, and not led to the login', async () => {
  storage.remove('token');
  vi.stubGlobal('location', { search: '', hash: '#/form-preview?share_uid=s' });
  server.control.next(PATH, { status: 401, body: { detail: '分享已过期' } });
  await rejection(service.get(PATH));
  // `restoreAllMocks` doesn't undo stubbed globals, so the share has to be taken out of the
  // address here.
  vi.stubGlobal('location', { search: '', hash: '' });
  expect(shown).toEqual(['分享已过期']);
  expect(dialogs).toEqual([]);
  expect(host).not.toContainEqual(['window:openLogin']);
});

test('no password, token or query reaches the console', async () => {
  const log = vi.spyOn(console, 'error');
  server.control.next(PATH, { status: 502, body: { password: 'echoed' } });
  await rejection(service.post(`${PATH}?key=hidden`, { password: 'movara2026' }, { params: { code: 'secret' } }));
  // Comparing the whole list of calls also rules out a second line or a further argument that
  // would carry the body or the query.
  expect(log.mock.calls).toEqual([[`[service] post ${PATH}: Request failed with status code 502`]]);
});

test('queries leave out what is missing and repeat lists; values in paths stay one piece', async () => {
  const answer = await http.get<{ query: object; authorization: string }>(PATH, {
    a: 1,
    b: undefined,
    c: '季度 & 年度',
  });
  expect(answer).toEqual({ query: { a: '1', c: '季度 & 年度' }, authorization: `token ${storage.get('token')}` });
  // The base keeps its slashes because `pathOf` knows it; the value's own `/`, `?` and `#` are
  // escaped and can't start a new part of the address.
  expect(pathOf`${YBI_BASE}/report/${'../account/add?x#y'}/`).toBe('/api/yqt/report/..%2Faccount%2Fadd%3Fx%23y/');
  expect(() => pathOf`${YBI_BASE}/report/${'..'}/`).toThrow();
  expect(() => pathOf`${YBI_BASE}/report/${''}/`).toThrow();
});

test('the clients follow the active server of the host', async () => {
  const before = service.defaults.baseURL;
  fakeHost({ 'server:getActive': () => ({ id: 's1', name: '', url: 'http://10.0.0.5', lastConnected: null }) });
  await httpConfig.init();
  expect(httpConfig.getBaseUrl()).toBe('http://app.localhost/server/s1');
  // This host names no active server: `init` then returns early, and the clients keep the address
  // they had.
  fakeHost();
  await httpConfig.init();
  expect(httpConfig.getBaseUrl()).toBe('http://app.localhost/server/s1');
  updateServiceBaseUrl(before);
});
