import en from '../locales/en/searchpanel.json';
import zh from '../locales/zh/searchpanel.json';
import { createTranslations } from '../platform/translations';

export type TextKey = keyof typeof zh;

const translations = createTranslations('searchpanel', { zh, en });

/** A text of the query panel, whose keys are the pinyin of the Chinese one. Ask for it when it is shown. */
export const t = (key: TextKey | null | undefined, values?: Record<string, unknown>): string =>
  translations.t(key, values);

/** Whether a text is the usual one in any language. An author who has kept it wants what readers understand. */
export const isUsual = (key: TextKey, text: string): boolean => text === zh[key] || text === en[key];

export const { setLang, getLang, extend } = translations;
