/*
 * Tests the texts and the language of an engine against a stubbed browser: storage, address and
 * document are plain objects. The stubs must stand before createTranslations is called, because it
 * detects the language and enters its callback in the shared registry at once. That registry is
 * how a switch made through one engine reaches the others.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createTranslations } from './translations';

/**
 * The empty English text counts as none, and "a.b:c" would be split if dots or colons still
 * separated keys.
 */
const texts = {
  zh: { nihao: '你好{{name}}', shuju: '数据', 'a.b:c': '点' },
  en: { nihao: 'Hello {{name}}', shuju: '' },
};

afterEach(() => vi.unstubAllGlobals());

/**
 * Hands back the very object that the storage writes to, so that a test can see what was stored.
 */
function page(stored: Record<string, string>, search = '') {
  const storage = {
    getItem: (key: string) => stored[key] ?? null,
    setItem(key: string, value: string) {
      stored[key] = value;
    },
    removeItem(key: string) {
      delete stored[key];
    },
  };
  vi.stubGlobal('localStorage', storage);
  vi.stubGlobal('window', { localStorage: storage, location: { search } });
  vi.stubGlobal('document', { documentElement: { getAttribute: () => null } });
  return stored;
}

test('texts are looked up whole, in Chinese where the language has none', () => {
  page({ i18nextLng: 'en' });
  const { t, extend } = createTranslations('sample', texts);
  // The cast gets a key past the type check that no language has; it comes back as its own text.
  expect([t('nihao', { name: '<b>' }), t('shuju'), t('a.b:c'), t('unknown' as 'shuju'), t(null)]).toEqual([
    'Hello <b>',
    '数据',
    '点',
    'unknown',
    '',
  ]);
  extend('en', { shuju: 'Data' });
  extend('fr', { shuju: 'Données' });
  expect(t('shuju')).toBe('Data');
});

test.each([
  [{ i18nextLng: 'en-GB' }, '', 'en'],
  [{ i18nextLng: 'zh-CN' }, '', 'zh'],
  [{ i18nextLng: 'en' }, '?lang=zh', 'zh'],
  [{ i18nextLng: 'fr' }, '', 'zh'],
])('with %o stored and %s in the address, the language is %s', (stored, search, language) => {
  const kept = page(stored as Record<string, string>, search);
  expect(createTranslations('sample', texts).getLang()).toBe(language);
  // The language is also stored in its bare form: "en-GB" becomes "en".
  expect(kept.i18nextLng).toBe(language);
});

test('a switch of language reaches every engine past one that fails', () => {
  page({});
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const heard: string[] = [];
  const failing = () => {
    throw new Error('broken');
  };
  // The failing callback stands first, so the others are reached only if its error is caught
  // inside the loop.
  vi.stubGlobal('LMI18n', { _registry: [failing, (language: string) => heard.push(language)] });
  const other = createTranslations('other', texts);
  const { setLang, getLang, t } = createTranslations('sample', texts);
  setLang('en');
  // Not supported, so setLang returns before the loop and `heard` keeps its single entry.
  setLang('fr');
  expect([heard, getLang(), other.getLang(), t('nihao', { name: 'you' })]).toEqual([['en'], 'en', 'en', 'Hello you']);
});
