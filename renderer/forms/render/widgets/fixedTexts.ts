/** Texts of values, which records tables and prints show where no form is drawn. */
import en from '../../../locales/en/components/formRender.json';
import zh from '../../../locales/zh/components/formRender.json';
import type { FormLocale } from '../registry';

type Common = keyof typeof zh & keyof typeof en;
type TextKey = { [Key in Common]: (typeof zh)[Key] extends string ? Key : never }[Common];

export const fixedText = (key: TextKey, locale: FormLocale = 'zh-CN'): string => (locale === 'en-US' ? en : zh)[key];
