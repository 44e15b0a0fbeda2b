/*
 * Runs each sample address through all three getters, which must agree on the same key or on its
 * absence.
 */
import '../core/testPage';
import { expect, test, vi } from 'vitest';
import { getAppKey, getAppKeyObj, getAppKeyString } from './appKey';

test.each([
  ['its parameter', '?appkey=a&appkey=b%26c', 'b&c'],
  ['the parameters inside "params"', '?appkey=a&params={"appkey":"inner"}', 'inner'],
  ['the query, when "params" has none', '?appkey=a&params={"x":1}', 'a'],
  ['nothing, when "params" can not be read', '?appkey=a&params={', undefined],
  ['nothing', '', undefined],
])('the app key comes from %s', (_name, search, key) => {
  // The hash carries no query here, so the key can come from the search part alone.
  vi.stubGlobal('location', { search, hash: '#/runs' });
  expect(getAppKey()).toBe(key);
  expect(getAppKeyObj()).toEqual(key ? { appkey: key } : {});
  expect(getAppKeyString()).toBe(key ? `?appkey=${encodeURIComponent(key)}` : '');
});
