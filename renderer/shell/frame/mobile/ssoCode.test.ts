/*
 * Checks how a one-time code is obtained in each mobile surrounding, with window, location,
 * history and navigator replaced by stubs. Each case opens an address with a user agent and page
 * kits, then asks through the real runtime detection, so detection and request are tested
 * together.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { detectMobileRuntime } from '../../core/mobileRuntime';
import { buildMobileSsoExchangePayload, requestMobileSsoCode } from './ssoCode';

const PHONE = 'Mozilla/5.0 (Linux; Android 15)';
/**
 * Stands for location.assign: a call means that the page was sent away.
 */
const left = vi.fn();
const readdressed = vi.fn();

/**
 * Holds the callbacks of both kits: DingTalk's are onSuccess and onFail, Feishu's are success and
 * fail.
 */
interface Kit {
  corpId?: string;
  appId?: string;
  onSuccess?(reply: object): void;
  onFail?(): void;
  success?(reply: object): void;
  fail?(): void;
}

/**
 * The page object replaces the whole window, so a kit exists only when the case passes one.
 */
function open(search: string, page: object = {}, userAgent = PHONE): void {
  const href = `https://bi.example.com/${search}#/login`;
  vi.stubGlobal('window', page);
  vi.stubGlobal('location', { href, search, hash: '#/login', assign: left });
  vi.stubGlobal('history', { state: null, replaceState: readdressed });
  vi.stubGlobal('navigator', { userAgent });
}

const dingTalk = (requestAuthCode: (kit: Kit) => void) => ({ dd: { runtime: { permission: { requestAuthCode } } } });
const ask = () => requestMobileSsoCode(detectMobileRuntime());

// The time limit for a kit's answer is a timer, which fake timers let a test run through without
// waiting.
beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  left.mockClear();
});

test('the app around the page is asked, whatever messenger its user agent names', async () => {
  const invoke = vi.fn(async () => ({ ok: true, data: { code: 'a1', deviceId: 'd', redirectUri: 'https://x' } }));
  open('?runtime=app&platform=android', { YQTMobileBridge: { invoke } }, `${PHONE} wxwork`);
  // The address in the app's reply wins over the page's own, which is the fallback.
  expect(await ask()).toMatchObject({ provider: 'app', code: 'a1', deviceId: 'd', redirectUri: 'https://x' });
  expect(invoke).toHaveBeenCalledWith(expect.objectContaining({ method: 'auth.ssoLogin' }));
  invoke.mockRejectedValue(new Error('refused'));
  expect(await ask()).toBeUndefined();
});

test('WeCom sends the page away for a code, and the page that comes back with one stays', async () => {
  open('?runtime=wecom&corp_id=c7&view=2');
  // There is no code in the address yet, so the page leaves and the caller gets nothing.
  expect(await ask()).toBeUndefined();
  const address = new URL(left.mock.lastCall?.[0]);
  // The way back keeps corp_id and view, and the state is the default one because the address has
  // none.
  expect(Object.fromEntries(address.searchParams)).toEqual({
    appid: 'c7',
    redirect_uri: 'https://bi.example.com/?runtime=wecom&corp_id=c7&view=2#/login',
    response_type: 'code',
    scope: 'snsapi_base',
    state: 'yqt_mobile',
  });
  expect(address.hash).toBe('#wechat_redirect');

  left.mockClear();
  open('?runtime=wecom&code=w1&state=s');
  const code = await ask();
  // Code and state are cut from the address while runtime stays. A corpId of undefined does not
  // disturb toEqual.
  expect(code).toEqual({ provider: 'wecom', code: 'w1', redirectUri: 'https://bi.example.com/?runtime=wecom#/login' });
  // The history entry is rewritten too, so a reload does not present the used code again.
  expect(readdressed).toHaveBeenCalledWith(null, '', code?.redirectUri);
  expect(buildMobileSsoExchangePayload(code!, detectMobileRuntime())).toMatchObject({
    provider: 'wecom',
    code: 'w1',
    tenant_key: undefined,
    runtime: 'wecom',
    platform: 'android',
  });
  // With neither a code nor a company id there is nowhere to go, so the page stays.
  open('?runtime=wecom');
  expect(await ask()).toBeUndefined();
  expect(left).not.toHaveBeenCalled();
});

// Each row gives a name, an address, a messenger for the user agent, the window's kits and the
// expected code. The ids come from the address, which works while the build sets none, as a build
// setting would win. Without its id a kit is not even asked, and a plain browser gets no code
// although both ids are there.
test.each([
  ['DingTalk', '?corp_id=c1', 'DingTalk', dingTalk((kit) => kit.onSuccess?.({ code: 'd1' })), 'd1'],
  ['DingTalk, which refuses', '?corp_id=c1', 'DingTalk', dingTalk((kit) => kit.onFail?.()), undefined],
  ['DingTalk without its kit', '?corp_id=c1', 'DingTalk', {}, undefined],
  ['DingTalk of no company', '', 'DingTalk', dingTalk((kit) => kit.onSuccess?.({ code: 'd1' })), undefined],
  ['Feishu', '?app_id=f1', 'Lark', { tt: { requestAuthCode: (kit: Kit) => kit.success?.({ code: 'f2' }) } }, 'f2'],
  ['a browser', '?corp_id=c1&app_id=f1', '', {}, undefined],
])('the code of %s', async (_name, search, messenger, page, code) => {
  open(search, page, `${PHONE} ${messenger}`);
  expect((await ask())?.code).toBe(code);
});

test('a kit that does not answer is given up, and what it says later counts no more', async () => {
  let answer: Kit['onSuccess'];
  // The kit stores its callback and does not answer, so the time limit has to settle the request.
  open(
    '?corp_id=c1',
    dingTalk((kit) => (answer = kit.onSuccess)),
    `${PHONE} DingTalk`,
  );
  const code = ask();
  await vi.runAllTimersAsync();
  // The promise is already settled with undefined, and a second resolve changes nothing.
  answer?.({ code: 'late' });
  expect(await code).toBeUndefined();
});
