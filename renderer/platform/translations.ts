import i18next, { type LanguageDetectorModule } from 'i18next';
import type { OfAny, WithText, Written } from '../locales/texts';

const LANGUAGES = ['zh', 'en'];
const STORED_LANGUAGE = 'i18nextLng';

const bareLanguage = (language: string) => language.split('-')[0]!;
const isSupported = (language: string) => LANGUAGES.includes(language);

/** What the page calls when the language changes. Every engine adds its own texts. */
declare global {
  var LMI18n: { _registry?: unknown } | undefined;
}

function registry(): ((language: string) => unknown)[] {
  globalThis.LMI18n ??= {};
  if (!Array.isArray(globalThis.LMI18n._registry)) globalThis.LMI18n._registry = [];
  return globalThis.LMI18n._registry as ((language: string) => unknown)[];
}

/**
 * Pages of authors stand in frames without an origin, which may store nothing. Even asking for the storage fails there, and
 * to say where it did, the browser would read the whole script a second time.
 */
const storage = (): Storage | undefined => {
  try {
    return globalThis.origin === 'null' ? undefined : globalThis.localStorage;
  } catch {
    return undefined;
  }
};

/** What the address says comes first, then the last choice, the browser's languages, and that of the page. */
const detector: LanguageDetectorModule = {
  type: 'languageDetector',
  detect: () =>
    [
      new URLSearchParams(globalThis.window?.location.search).get('lang'),
      storage()?.getItem(STORED_LANGUAGE),
      ...(globalThis.navigator?.languages ?? []),
      globalThis.document?.documentElement.getAttribute('lang'),
    ].filter((language) => typeof language === 'string'),
  cacheUserLanguage(language) {
    if (!isSupported(bareLanguage(language))) return;
    try {
      storage()?.setItem(STORED_LANGUAGE, bareLanguage(language));
    } catch {
      // It is full.
    }
  },
};

/**
 * The texts of one engine. They are all there at once, so that an engine can write while it draws. Keys are the pinyin
 * of the Chinese text. Texts come back as they are: put them on the page as text, or escape them.
 */
export function createTranslations<Texts extends object>(namespace: string, texts: { zh: Texts; en: object }) {
  const i18n = i18next.createInstance();
  i18n.use(detector).init({
    initAsync: false,
    fallbackLng: 'zh',
    supportedLngs: LANGUAGES,
    nonExplicitSupportedLngs: true,
    load: 'languageOnly',
    ns: namespace,
    defaultNS: namespace,
    resources: { zh: { [namespace]: texts.zh }, en: { [namespace]: texts.en } },
    keySeparator: false,
    nsSeparator: false,
    returnEmptyString: false,
    interpolation: { escapeValue: false },
  });

  registry().push((language) => i18n.changeLanguage(language));

  return {
    t: <const Key extends string | null | undefined>(
      key: Key & WithText<Exclude<Written<Key>, keyof Texts> | OfAny<Key>>,
      values?: Record<string, unknown>,
    ): string => (key ? i18n.t(key, values) : ''),

    getLang: (): string => bareLanguage(i18n.language || 'zh'),

    /** Switches the language of every engine on the page. */
    setLang(language: string): void {
      if (!isSupported(language)) return;
      for (const callback of registry()) {
        try {
          callback(language);
        } catch (error) {
          console.error('[LMI18n]', error);
        }
      }
    },

    /** Adds texts of a language, or replaces them. */
    extend(language: string, entries: unknown): void {
      if (!isSupported(language) || typeof entries !== 'object' || entries === null) return;
      i18n.addResourceBundle(language, namespace, entries, true, true);
    },
  };
}
