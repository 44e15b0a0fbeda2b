import english from '../../english.json';
import type { Texts } from '../stage';

export type Language = keyof Texts;

const texts: Readonly<Record<string, string>> = english.texts;
const chinese = new Map(Object.entries(texts).map(([zh, en]) => [en, zh]));

/** "客户{1}" stands for "客户16", too. */
const NUMBERED = /^(.*?)\s*(\d+)$/;
const numbered = (name: string, find: (pattern: string) => string | undefined, gap = ''): string | undefined => {
  const [, word, number = ''] = NUMBERED.exec(name) ?? [];
  return word ? find(`${word}${gap}{1}`)?.replace('{1}', number) : undefined;
};

const isChinese = (text: string) => /\p{Script=Han}/u.test(text);

/** A column, a value or a sheet as the other language calls it, whichever the demo's data have. */
export const otherName = (name: string): string | undefined =>
  isChinese(name)
    ? (texts[name] ?? numbered(name, (pattern) => texts[pattern]))
    : (chinese.get(name) ?? numbered(name, (pattern) => chinese.get(pattern), ' '));

/** The name in this language, if it has one there. */
export const nameIn = (language: Language, name: string): string =>
  isChinese(name) === (language === 'zh') ? name : (otherName(name) ?? name);

/** The language of a question: a Chinese name in an English one changes nothing. */
export function languageOf(message: string): Language {
  const signs = message.match(/\p{Script=Han}/gu)?.length ?? 0;
  const words = message.match(/[a-z]{2,}/gi)?.length ?? 0;
  return signs > words ? 'zh' : 'en';
}
