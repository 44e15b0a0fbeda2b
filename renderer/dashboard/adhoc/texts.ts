import en from '../../locales/en/adhoc.json';
import zh from '../../locales/zh/adhoc.json';
import { createTranslations } from '../../platform/translations';

const translations = createTranslations('adhoc', { zh, en });

/** A text of analyses that pages of several kinds show. */
export const t = (key: keyof typeof zh, values?: Record<string, unknown>): string => translations.t(key, values);
