/*
 * Stores an unsupported language before importing the translations, which read it while they load,
 * and expects Chinese despite an English browser.
 */
import { expect, test, vi } from 'vitest';
import './testPage';

test('a stored language that this version does not have becomes Chinese', async () => {
  vi.stubGlobal('navigator', { language: 'en-GB', languages: ['en-GB'] });
  localStorage.setItem('i18nextLng', 'fr-FR');
  const { i18n, translationsReady } = await import('./translations');
  await translationsReady;
  expect(i18n.language).toBe('zh');
});
