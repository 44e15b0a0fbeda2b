import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { ServerEntry } from '../../../bridge/records';
import { untilIdle } from '../../../e2e/kit/quiet';
import { auth, clearIdentity, loginSuccess, logout, setUser } from '../core/auth';
import { feedback } from '../core/feedback';
import { dropLeftWork, leaveOnExpiry, readLeftWork } from '../core/leftWork';
import { updateServiceBaseUrl } from '../core/service';
import { onLogout, runSessionSteps } from '../core/session';
import { storage } from '../core/storage';
import { BasicModal } from '../ui/dialog/BasicModal';
import { OAuth } from '../ui/oauth/OAuth';
import { fakeHost, fakeServer, show, showRoutes } from '../ui/testUi';
import AccountLoginPage from './account';
import { useCountdown } from './account/useCountdown';
import { ClientLogin } from './login/ClientLogin';
import MobileLoginPage from './mobile';
import { UpdateNotice } from './notices/UpdateNotice';
import ServerListPage from './servers';
import { TitleBar } from './window/TitleBar';

const text = () => document.body.textContent ?? '';
const button = (name: string) =>
  vi.waitFor(() => {
    const buttons = [...document.querySelectorAll('button')];
    const found = buttons.find((one) => one.ariaLabel === name || one.textContent?.includes(name));
    if (!found) throw new Error(`No button "${name}"`);
    return found;
  });

test('two servers are tested at once, each with its own result', async () => {
  const servers: ServerEntry[] = ['甲', '乙'].map((name) => ({
    id: name,
    name,
    url: `http://${name}`,
    lastConnected: null,
  }));
  const answers = new Map<string, (answer: object) => void>();
  fakeHost({
    'server:getList': () => servers,
    'server:getActive': () => servers[0],
    'server:testConnect': (url: string) => new Promise((resolve) => answers.set(url, resolve)),
  });
  show(<ServerListPage />);
  await button('测试连接');
  const [one, two] = [...document.querySelectorAll('button')].filter((found) => found.textContent === '测试连接');
  one?.click();
  two?.click();
  const running = (count: number) =>
    vi.waitFor(() => expect(document.querySelectorAll('.ant-btn-loading')).toHaveLength(count));
  await running(2);
  answers.get('http://乙')?.({ ok: false, latency: 3, error: 'ECONNREFUSED' });
  await vi.waitFor(() => expect(text()).toContain('连接失败: ECONNREFUSED'));
  await running(1);
  answers.get('http://甲')?.({ ok: true, latency: 12 });
  await vi.waitFor(() => expect(text()).toContain('连接正常 · 12ms'));
  const used = () => document.querySelector('.yqt-server-card-active');
  const marks = () =>
    [...(used()?.querySelectorAll('.yqt-server-title [role="img"]') ?? [])].map((one) => one.ariaLabel);
  expect(marks()).toEqual(['check-circle']);

  await running(0);
  one?.click();
  await running(1);
  answers.get('http://甲')?.({ ok: false, latency: 5000, error: 'ETIMEDOUT' });
  await vi.waitFor(() => expect(text()).toContain('连接失败: ETIMEDOUT'));
  expect(marks()).toEqual(['close-circle']);
});

test('the title bar moves its window and follows its state, also beside an open dialog', async () => {
  const host = fakeHost({ 'window:isMaximized': () => false });
  show(
    <>
      <TitleBar />
      <BasicModal open title="对话框" />
    </>,
  );
  await vi.waitUntil(() => document.querySelector('.ant-modal-mask'));
  const { x, y } = (await button('最大化')).getBoundingClientRect();
  expect(document.elementFromPoint(x + 5, y + 5)?.closest('button')?.ariaLabel).toBe('最大化');
  const bar = document.querySelector('header') as HTMLElement;
  const pointer = (type: string, screenX: number, screenY: number) =>
    bar.dispatchEvent(
      new PointerEvent(type, { bubbles: true, pointerId: 1, clientX: 50, clientY: 10, screenX, screenY }),
    );
  vi.spyOn(bar, 'setPointerCapture').mockImplementation(() => {});
  pointer('pointerdown', 150, 110);
  pointer('pointermove', 152, 110);
  pointer('pointermove', 250, 90);
  await vi.waitFor(() => expect(host.requests).toContainEqual(['window:setBounds', { x: 200, y: 80 }]));
  pointer('lostpointercapture', 250, 90);
  pointer('pointermove', 400, 400);
  expect(host.requests.filter(([channel]) => channel === 'window:setBounds')).toHaveLength(1);
  host.send('window:maximizedChanged', true);
  await button('还原');

  feedback?.message.error('网络连接失败');
  const notice = page.getByText('网络连接失败');
  await expect
    .poll(() => notice.element().getBoundingClientRect().top)
    .toBeGreaterThanOrEqual(bar.getBoundingClientRect().bottom);
});

test('a login page that opened without its server asks for the picture code when that is back', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  fakeHost({ 'server:getActive': () => ({ id: 's', name: '甲', url: 'http://a.example', lastConnected: null }) });
  fakeServer({
    'GET /server/s/api/yqt/login_settings/': () => ({ loginTitle: '云岭数据平台', imageLoginVerification: 2 }),
    'GET /server/s/api/kr/capcha/generate/': () => ({ key: 'k', image: 'data:,' }),
  });
  const answer = fetch;
  const lost = vi.fn(() => Promise.reject(new TypeError('Failed to fetch')));
  vi.stubGlobal('fetch', lost);
  showRoutes([{ path: '*', element: <ClientLogin /> }]);
  await vi.waitFor(() => expect(lost).toHaveBeenCalledTimes(2)); // the settings, and whether the server answers at all
  vi.stubGlobal('fetch', answer);
  await vi.waitFor(() => expect(text()).toContain('云岭数据平台'));
  await vi.waitFor(() => expect(document.querySelector('input[placeholder="图形验证码"]')).not.toBeNull());
});

async function logInOnPage() {
  const router = showRoutes(
    [
      { path: '/login', element: <AccountLoginPage /> },
      { path: '*', element: '主页' },
    ],
    { at: '/login' },
  );
  await page.getByPlaceholder('用户名或手机号').fill('乙');
  await page.getByPlaceholder('密码').fill('x');
  (await button('登录')).click();
  return router;
}

test('whoever logs in where somebody else still was finds nothing of theirs', async () => {
  const left = vi.fn();
  const endWatching = onLogout(left);
  updateServiceBaseUrl('');
  storage.set('token', 'a');
  auth.set({ token: 'a', isAuthenticated: true, user: { id: 1, name: '甲' }, userProfile: { id: 1, type: 0 } });
  fakeServer({
    'GET /api/yqt/login_settings/': () => ({}),
    'POST /api/kr/account/login/': () => ({ token: 'b', user: { id: 2, name: '乙', org: { id: 7, name: '零售' } } }),
    'GET /api/yqt/permissions/summary/': () => ({}),
  });
  const router = await logInOnPage();
  await vi.waitFor(() => expect(router.state.location.pathname).toBe('/'));
  expect(auth.get()).toMatchObject({ token: 'b', user: { name: '乙' } });
  expect(auth.get().userProfile).toBeUndefined();
  expect(left).toHaveBeenCalledTimes(1);
  endWatching();
  auth.reset();
});

test('what was not saved when the login ended waits for the same person in a browser, too', async () => {
  const org = { id: 5, name: '零售' };
  const user = { id: 2, name: '乙', org };
  for (const owner of [{ id: 3 }, user]) {
    storage.setJSON('user', owner);
    storage.setJSON('orgId', org.id);
    const end = leaveOnExpiry(`${owner.id}`, () => owner.id);
    await runSessionSteps('expiry');
    end();
    await clearIdentity();
  }
  updateServiceBaseUrl('');
  fakeServer({
    'POST /api/kr/account/login/': () => ({ token: 'b', user, orgs: [org] }),
    'GET /api/yqt/permissions/summary/': () => ({}),
  });
  await logInOnPage();
  await expect.element(page.getByText('主页')).toBeVisible();
  expect([2, 3].map((id) => readLeftWork(String(id)))).toEqual([2, undefined]);
  const [key = '', ...others] = storage.keysFrom('leftWork ');
  expect(others).toEqual([]);
  // The same was open in a second window, too.
  storage.setJSON(key.replace(/\w+$/, 'zzzzzzzz'), { ...storage.getJSON<object>(key), work: 'second' });
  dropLeftWork('2');
  expect(readLeftWork('2')).toBe('second');
  auth.reset();
});

test('an account without an organisation is not offered those of whoever was logged in before', async () => {
  updateServiceBaseUrl('');
  const org = { id: 7, name: '零售' };
  auth.set({ token: 'a', isAuthenticated: true, user: { id: 1, name: '甲', org }, orgs: [org] });
  fakeServer({
    'GET /api/yqt/login_settings/': () => ({}),
    'POST /api/kr/account/login/': () => ({ account_token: 'new', orgs: [] }),
    'POST /api/kr/account/create_org/': () => ({
      token: 'b',
      user: { id: 2, name: '乙', org: { id: 8, name: '批发' } },
    }),
    'GET /api/yqt/permissions/summary/': () => ({}),
  });
  await logInOnPage();
  await page.getByRole('button', { name: /^确\s*定$/ }).click();
  await page.getByPlaceholder('请输入组织名称').fill('批发');
  await page.getByRole('button', { name: '创建组织' }).click();
  await expect.element(page.getByText('主页')).toBeVisible();
  expect(auth.get()).toMatchObject({ token: 'b', user: { name: '乙' }, orgs: [{ name: '批发' }] });
  auth.reset();
});

test('the mobile app logs its user in, but not again when they have just logged out', async () => {
  const address = location.href;
  history.replaceState(history.state, '', '?runtime=android');
  const invoke = vi.fn(async () => ({ ok: true, data: { code: 'once' } }));
  vi.stubGlobal('YQTMobileBridge', { invoke });
  updateServiceBaseUrl('');
  fakeServer({
    'POST /api/kr/account/sso_login/': () => ({ token: 'b', user: { id: 2, name: '乙' } }),
    'GET /api/yqt/permissions/summary/': () => ({}),
  });
  const router = showRoutes(
    [
      { path: '/login', element: <MobileLoginPage /> },
      { path: '*', element: '主页' },
    ],
    {
      at: '/login',
      byHash: true,
    },
  );
  await vi.waitFor(() => expect(router.state.location.pathname).toBe('/'));
  await logout();
  await expect.element(page.getByPlaceholder('密码')).toBeVisible();
  await untilIdle();
  expect(router.state.location.pathname).toBe('/login');
  expect(invoke).toHaveBeenCalledTimes(1);
  history.replaceState(history.state, '', address);
});

test('the code of a messenger in an address replaces somebody else only when he agrees', async () => {
  const address = location.href;
  history.replaceState(history.state, '', '?runtime=wecom&code=theirs');
  loginSuccess({ token: 'a' });
  setUser({ id: 1, name: '甲' });
  updateServiceBaseUrl('');
  fakeServer({ 'POST /api/kr/account/sso_login/': () => ({ token: 'b', user: { id: 2, name: '乙' } }) });
  const pages = [
    { path: '/login', element: <MobileLoginPage /> },
    { path: '*', element: '主页' },
  ];
  showRoutes(pages, { at: '/login', byHash: true });
  await page.getByRole('button', { name: '继续使用 甲' }).click();
  await expect.element(page.getByText('主页')).toBeVisible();
  expect(auth.get()).toMatchObject({ token: 'a', user: { name: '甲' } });
  auth.reset();
  history.replaceState(history.state, '', address);
});

test('a dismissed update notice returns with the next message', async () => {
  const host = fakeHost({});
  show(<UpdateNotice />);
  await vi.waitUntil(() => host.listensTo('app:update-available'));
  const update = { latestVersion: '1.10.0', currentVersion: '1.9.9', hasUpdate: true };
  host.send('app:update-available', update);
  (await button('关闭')).click();
  await vi.waitFor(() => expect(text()).not.toContain('1.10.0'));
  host.send('app:update-available', { ...update, downloadUrl: 'https://example.com/client' });
  (await button('下载更新')).click();
  expect(text()).toContain('发现新版本 1.10.0（当前 1.9.9）');
  expect(host.requests).toContainEqual(['shell:openExternal', 'https://example.com/client']);
});

test('the account picker listens only to the window that it opened', async () => {
  let accounts = [{ id: 1, label: '华东大区账号' }];
  vi.spyOn(window, 'fetch').mockImplementation(async (request) => {
    const isList = (request as Request).method === 'GET';
    return Response.json(isList ? { results: accounts } : { url: 'https://provider.example/' });
  });
  const frame = document.body.appendChild(document.createElement('iframe'));
  const stranger = document.body.appendChild(document.createElement('iframe'));
  vi.spyOn(window, 'open').mockReturnValue(frame.contentWindow);
  const picked = vi.fn();
  show(<OAuth api="crm" onChange={picked} />);
  (await button('添加账号')).click();
  await vi.waitFor(() => expect(window.open).toHaveBeenCalled());
  accounts = [...accounts, { id: 2, label: '新账号' }];
  const report = (source: Window | null) =>
    window.dispatchEvent(new MessageEvent('message', { source, data: { type: 'callback', res: { token: '2' } } }));
  await vi.waitFor(() => expect(text()).toContain('华东大区账号'));
  report(stranger.contentWindow);
  await untilIdle();
  expect(picked).not.toHaveBeenCalled();
  report(frame.contentWindow);
  await vi.waitFor(() => expect(picked).toHaveBeenCalledWith(2, accounts[1]));
});

test('a countdown runs once at a time and can start again', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  const seen: number[] = [];
  let start = () => {};
  function Probe() {
    const { countdown, setupCountdown } = useCountdown(2);
    start = setupCountdown;
    seen.push(countdown);
    return null;
  }
  const root = createRoot(document.createElement('div'));
  await act(async () => root.render(<Probe />));
  for (let round = 0; round < 2; round++) {
    await act(async () => start());
    await act(async () => start());
    for (let second = 0; second < 4; second++) await act(() => vi.advanceTimersByTimeAsync(1000));
  }
  expect(seen.filter((seconds, index) => seconds !== seen[index - 1])).toEqual([0, 2, 1, 0, 2, 1, 0]);
  await act(async () => root.unmount());
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', false);
  vi.useRealTimers();
});
