/**
 * Page texts. Each namespace is one file `renderer/locales/<language>/<namespace>.json` and loads when a page first uses
 * it; a text without an English entry shows in Chinese.
 *
 *   const { t } = useTranslation('pages/login');   t('denglu')      // in components, from 'react-i18next'
 *   i18n.t('common:baocun')                                         // elsewhere, for the namespaces loaded at start
 */
import i18n, { type BackendModule, type ResourceKey } from 'i18next';
import LanguageDetector from 'i18next-browser-languagedetector';
import { initReactI18next, useTranslation } from 'react-i18next';
import { desktopBridge } from './bridge';

/** What the login window says is there at once: each further file would make it wait. */
const firstTexts = import.meta.glob<ResourceKey>('../../locales/*/{common,router,components/layout,pages/login}.json', {
  import: 'default',
  eager: true,
});
const files = import.meta.glob<ResourceKey>(
  ['../../locales/**/*.json', '!../../locales/*/{common,router,components/layout,pages/login}.json'],
  { import: 'default' },
);

const localeFiles: BackendModule = {
  type: 'backend',
  init() {},
  read(language, namespace, callback) {
    const path = `../../locales/${language}/${namespace}.json`;
    if (path in firstTexts) return callback(null, firstTexts[path]);
    const load = files[path];
    if (!load) return callback(null, {}); // no file in this language: the fallback language has the texts
    load().then(
      (texts) => callback(null, texts),
      (error) => callback(error, null),
    );
  },
};

export const translateNs = ['common', 'components/layout', 'router'];

/** The name of the platform as windows show it; first that of `index.html`. */
let platformName = 'MovaraAI应用平台';

i18n.on('languageChanged', (language) => {
  if (typeof document !== 'undefined') {
    document.documentElement.lang = language;
    const name = i18n.t('common:platformName');
    // A window that is named after what it shows keeps that name.
    if (document.title === platformName) document.title = name;
    platformName = name;
  }
  // The host speaks it too: in the tray menu, in notices and refusals.
  desktopBridge()
    ?.settings.set('language', language)
    .catch(() => {});
});

const LANGUAGE_KEY = 'i18nextLng';
const LANGUAGES = ['en', 'zh'];

const stored = globalThis.localStorage?.getItem(LANGUAGE_KEY)?.split('-')[0];

/** Settles when the texts of the start namespaces are there. */
export const translationsReady = i18n
  .use(localeFiles)
  .use(LanguageDetector)
  .use(initReactI18next)
  .init({
    // A choice that this version doesn't know becomes Chinese, not the system's language.
    lng: stored && !LANGUAGES.includes(stored) ? 'zh' : undefined,
    fallbackLng: 'zh',
    supportedLngs: LANGUAGES,
    load: 'languageOnly',
    ns: translateNs,
    defaultNS: 'components/layout',
    detection: {
      order: ['localStorage', 'navigator', 'htmlTag'],
      lookupLocalStorage: LANGUAGE_KEY,
      caches: ['localStorage'],
      convertDetectedLanguage: (language) => language.split('-')[0] ?? language,
    },
    interpolation: { escapeValue: false }, // the screens show results as text
    react: { useSuspense: true },
  });

// Another window of the client has changed it.
globalThis.window?.addEventListener('storage', ({ key, newValue }) => {
  if (key === LANGUAGE_KEY && newValue && newValue !== i18n.language) void i18n.changeLanguage(newValue);
});

/**
 * Brings the texts that nobody has asked for yet, one file after the other, so that the page stays free. A dialog that
 * had to wait for its own would hide the page around it.
 */
export async function loadAllTexts(): Promise<void> {
  const names = Object.keys(files).map((path) => path.replace(/^.*\/locales\/\w+\/|\.json$/g, ''));
  for (const name of new Set(names)) await i18n.loadNamespaces(name);
}

export function useCurrentLanguage() {
  const { i18n: instance } = useTranslation();
  return describeLanguage(instance.language);
}

export function describeLanguage(tag: string | undefined) {
  const language = tag || 'zh';
  const normalizedLanguage = language.split('-')[0] || 'zh';
  return { language, normalizedLanguage, schemaLocale: normalizedLanguage === 'en' ? 'en-US' : 'zh-CN' };
}

/** Several names in one text: "大区、城市", "region, city". */
export const listText = (names: readonly unknown[] = []): string =>
  names.join(describeLanguage(i18n.language).normalizedLanguage === 'en' ? ', ' : '、');

/** Several remarks in one text. */
export const remarksText = (remarks: readonly string[]): string =>
  remarks.join(describeLanguage(i18n.language).normalizedLanguage === 'en' ? '; ' : '；');

export { i18n };
