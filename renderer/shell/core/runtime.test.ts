/*
 * Covers the small helpers that read a page's surroundings: runtime and platform, loading ahead,
 * the embedded layout, the share's user and the language. Most take their input as arguments,
 * while others read stubbed globals or storage, so each test sets up what it needs first.
 */
import { expect, test, vi } from 'vitest';
import { getEmbedLayoutOverrides, mergeEmbedLayoutParams, readEmbedLayoutOptions } from './embedLayout';
import { detectMobileRuntime, hasMobileRuntimeSignal } from './mobileRuntime';
import { createRoutePreloader } from './routePreloader';
import { getShareUID } from './shareIdentity';
import { storage } from './storage';
import { fakeHost } from './testPage';
import { describeLanguage } from './translations';

fakeHost();

const PHONE = 'Mozilla/5.0 (Linux; Android 15) AppleWebKit';
const DESK = 'Mozilla/5.0 (X11; Linux x86_64) AppleWebKit';

// Columns: query, user agent, app bridge, then the expected runtime, platform and source. The
// bridge counts with the phone's user agent but not with the desktop one, and an unknown runtime
// in the query is passed over. With `runtime=web` the platform is web, too, whatever the query
// names.
test.each([
  ['', DESK, false, 'web', 'web', 'fallback'],
  ['', PHONE, false, 'web', 'android', 'fallback'],
  ['', PHONE, true, 'android', 'android', 'bridge'],
  ['', DESK, true, 'web', 'web', 'fallback'],
  ['', `${PHONE} HarmonyOS`, true, 'harmony', 'harmony', 'bridge'],
  ['', `${PHONE} wxwork DingTalk`, false, 'wecom', 'android', 'userAgent'],
  ['', `${DESK} Lark/7`, false, 'feishu', 'web', 'userAgent'],
  ['?runtime=app&platform=ios', DESK, false, 'ios', 'ios', 'query'],
  ['?runtime=dingtalk', PHONE, false, 'dingtalk', 'android', 'query'],
  ['?runtime=web&platform=ios', PHONE, false, 'web', 'web', 'query'],
  ['?runtime=unknown', PHONE, true, 'android', 'android', 'bridge'],
])('%s in "%s", app bridge %s: %s on %s by %s', (search, userAgent, hasBridge, runtime, platform, source) => {
  vi.stubGlobal('window', hasBridge ? { YQTMobileBridge: {} } : {});
  const info = detectMobileRuntime({ search, userAgent });
  expect([info.runtime, info.platform, info.source]).toEqual([runtime, platform, source]);
  // Exactly one of the three flags may be set, whichever runtime was found.
  expect([info.isApp, info.isEmbedded, info.isWeb].filter(Boolean)).toHaveLength(1);
});

test('the address alone can say that a page runs on a phone', () => {
  expect(['?runtime=APP', '?platform=ios', '?x=1', ''].map(hasMobileRuntimeSignal)).toEqual([true, true, false, false]);
});

test('pages load ahead by their longest route, once, and again after a failure', async () => {
  const load = vi.fn(async () => {});
  const inner = vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue(undefined);
  const preload = createRoutePreloader({ '/a': load, '/a/b': inner });
  // `/ab` begins with `/a` but not with `/a/`, so it has no loader and neither function is called.
  await preload('/ab');
  // Both addresses lead to `/a/b`, the longer route, and the second call joins the load under way:
  // one call, which fails without rejecting here.
  await Promise.all([preload('/a/b/c?x=1'), preload('/a/b')]);
  expect([load.mock.calls.length, inner.mock.calls.length]).toEqual([0, 1]);
  await preload('/a/b');
  // The failure was forgotten, so the call before this one loaded again; this one finds the
  // finished load, which makes two calls in all.
  await preload('/a/b');
  expect(inner).toHaveBeenCalledTimes(2);
});

test('only "1" hides a part of the frame, and a redirect keeps what it names itself', () => {
  expect(getEmbedLayoutOverrides({ search: '?hide_header=true', hash: '#hide_sidebar=1' })).toEqual({
    hideHeader: false,
    hideSidebar: true,
  });
  const place = { search: '?hide_header=1&hide_sidebar=1' };
  // The target's own `hide_header=0` wins over the place's 1; only the missing `hide_sidebar` is
  // added, ahead of the fragment.
  expect(mergeEmbedLayoutParams('/b?hide_header=0#x', place)).toBe('/b?hide_header=0&hide_sidebar=1#x');
  expect(mergeEmbedLayoutParams('/b?q=a%20b', {})).toBe('/b?q=a%20b');
  // In the stored record only the boolean counts: the text "true" hides nothing.
  sessionStorage.setItem('embed_layout', '{"hideHeader":"true","hideSidebar":true}');
  expect(readEmbedLayoutOptions()).toEqual({ hideHeader: false, hideSidebar: true });
});

// A `share_uid` goes before `uid`. With a `__code`, the stored record `cookie_` plus that code
// decides: c1 gives its `sid`, c2 can't be parsed and gives an empty text, and a code without a
// record leaves `share_uid` standing.
test.each([
  ['?uid=u', '#/page', 'u'],
  ['?uid=u', '#/page?share_uid=s', 's'],
  ['?share_uid=s&__code=c1', '', 'from-record'],
  ['?share_uid=s&__code=c2', '', ''],
  ['?share_uid=s&__code=missing', '', 's'],
  ['', '', ''],
])('the share of %s%s is "%s"', (search, hash, share) => {
  storage.set('cookie_c1', '{"sid":"from-record"}');
  storage.set('cookie_c2', 'plain text');
  vi.stubGlobal('location', { search, hash });
  expect(getShareUID()).toBe(share);
});

test.each([
  ['en-GB', 'en', 'en-US'],
  ['', 'zh', 'zh-CN'],
  ['zh-CN', 'zh', 'zh-CN'],
])('language "%s" is %s', (tag, normalizedLanguage, schemaLocale) => {
  // Compares these two fields only; an empty tag counts as Chinese.
  expect(describeLanguage(tag)).toMatchObject({ normalizedLanguage, schemaLocale });
});
