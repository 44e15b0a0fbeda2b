import { beforeEach, expect, test, vi } from 'vitest';
import { invokeMobileBridge } from './mobileBridge';
import type { MobileWindow } from './mobileRuntime';

const IN_APP = 'Mozilla/5.0 (Linux; Android 15)';
let page: MobileWindow;

beforeEach(() => {
  page = {};
  vi.stubGlobal('window', page);
  vi.stubGlobal('location', { search: '', hash: '' });
  vi.stubGlobal('navigator', { userAgent: IN_APP });
});

const login = () => invokeMobileBridge('auth.ssoLogin', { provider: 'app' });

test('a direct call wins over a posted one; a plain value is the answer itself', async () => {
  const postMessage = vi.fn();
  page.YQTMobileBridge = { invoke: () => ({ code: 'abc' }), postMessage };
  expect(await login()).toEqual({ code: 'abc' });
  page.YQTMobileBridge.invoke = async () => ({ ok: true, data: 7 });
  expect(await login()).toBe(7);
  page.YQTMobileBridge.invoke = () => ({ ok: false });
  await expect(login()).rejects.toMatchObject({ code: 'NATIVE_ERROR', message: 'auth.ssoLogin failed' });
  expect(postMessage).not.toHaveBeenCalled();
});

test('posted requests find their own answer, and a late one is dropped', async () => {
  vi.useFakeTimers();
  const posted: { id: string }[] = [];
  const other = vi.fn();
  page.YQTMobileBridge = { postMessage: (text) => void posted.push(JSON.parse(text)) };
  page.AndroidYQTBridge = { postMessage: other };
  const [one, two, three] = [login(), login(), login().catch((error) => error)];
  await vi.waitFor(() => expect(posted).toHaveLength(3));
  const callbacks = page.__YQTMobileBridgeCallbacks ?? {};
  callbacks[posted[1]?.id ?? '']?.({ ok: true, data: 'second' });
  callbacks[posted[0]?.id ?? '']?.({ ok: true, data: 'first' });
  expect(await Promise.all([one, two])).toEqual(['first', 'second']);
  await vi.runAllTimersAsync();
  expect(await three).toMatchObject({ code: 'TIMEOUT', message: 'auth.ssoLogin timed out' });
  expect([Object.keys(callbacks), other.mock.calls]).toEqual([[], []]);
  vi.useRealTimers();
});

test('what the runtime can’t do fails at once', async () => {
  vi.stubGlobal('location', { search: '?runtime=app&platform=ios', hash: '' });
  await expect(login()).rejects.toMatchObject({ message: 'native bridge is unavailable' });
  vi.stubGlobal('location', { search: '?runtime=feishu', hash: '' });
  await expect(login()).rejects.toMatchObject({ message: 'auth.ssoLogin is not supported in feishu' });
});
