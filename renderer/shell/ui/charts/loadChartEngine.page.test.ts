/*
 * Loads the real chart engine and checks that it takes its settings from the page. Language and
 * theme are set before loading, and the theme is changed once more afterwards. Two data requests
 * then go to a stubbed fetch, which records method, path and token.
 */
import { expect, test, vi } from 'vitest';
import { biColumnsConfig, biDataConfig } from '../../../charts/core/server/biData';
import { storage } from '../../core/storage';
import { i18n, translationsReady } from '../../core/translations';
import { loadChartEngine } from './loadChartEngine';

test('charts take server, token, language and dark mode from the page', async () => {
  const sent: string[][] = [];
  vi.stubGlobal('fetch', async (request: Request | string, options?: RequestInit) => {
    // Accepts a Request as well as an address with options, and reads both the same way.
    const { url, method, headers } = new Request(request, options);
    sent.push([method, new URL(url).pathname, headers.get('Authorization')!]);
    return Response.json({ columns: ['city'], data: [['昆明']] });
  });
  await translationsReady;
  await i18n.changeLanguage('en');
  const root = document.documentElement;
  root.dataset.theme = 'dark';
  // Two calls at the same time must share one engine.
  const [engine, again] = await Promise.all([loadChartEngine(), loadChartEngine()]);
  expect(again).toBe(engine);
  expect([engine.chartshow.getLang(), engine.themeManager.mode]).toEqual(['en', 'dark']);
  root.dataset.theme = 'light';
  // Polls, since the engine may follow the attribute with a delay.
  await vi.waitUntil(() => engine.themeManager.mode === 'light');

  // A login for this window alone.
  storage.set('token', 'mine');
  // The token was stored after the engine had loaded, so finding it in the requests shows that it
  // isn't fixed at loading.
  expect(await biDataConfig(7, null, [])).toMatchObject({ response_data: { data: [['昆明']] } });
  await biColumnsConfig(7);
  expect(sent).toEqual([
    ['POST', '/api/yqt/datasheet/7/data/', 'token mine'],
    ['GET', '/api/yqt/datasheet/7/', 'token mine'],
  ]);
  vi.unstubAllGlobals();
});
