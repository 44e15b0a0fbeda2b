import en from '../../locales/en/adhoc.json';
import zh from '../../locales/zh/adhoc.json';
import { createTranslations } from '../../platform/translations';

const translations = createTranslations('adhoc', { zh, en });

export type TextKey = keyof typeof zh;

/** A text of analyses that pages of several kinds show. */
export const t = (key: TextKey, values?: Record<string, unknown>): string => translations.t(key, values);
