import { describeLanguage, i18n } from '../shell/core/translations';

/** For a form that its author hasn't named yet, with letters that no other form has. */
export const newFormName = (): string =>
  `${describeLanguage(i18n.language).normalizedLanguage === 'en' ? 'Form' : '表单'}_${crypto.randomUUID().slice(0, 6)}`;

export const isUnnamed = (name: string): boolean => /^(表单|Form)_[0-9a-f]{6}$/.test(name);
