import { said } from './figures';
import type { Texts } from './stage';

/** Names in Chinese stand alone, or nobody knows where they begin. */
const FILE_NAME = /(?:[\w-]+|(?<=[\s“"「])[\p{L}\d_-]+)\.(?:csv|txt|md)\b/u;
const everywhere = (texts: Texts) => new RegExp(said(texts).source, 'giu');
/** How people ask for a file: what to do, and with what. */
const TO_WRITE = everywhere({
  zh: '(?:并且?|再)?(?:把?(?:结果|答案))?(?:导出|保存|写|存|生成)(?:成|为|到|入|进|在)?',
  en: '(?:and )?(?:write|save|export|create)',
});
const A_FILE = everywhere({
  zh: '(?:我的|一份|一个)?\\s*(?:csv|excel)?\\s*(?:文件夹|文件|清单|文档|表格)[里中]?',
  en: '(?:as|to|into|in) (?:an? |the |my )?(?:csv |excel )?(?:files?|folder|list|document)|an? (?:csv |excel )?file(?: with)?',
});

/** What a message asks, without the file that shall hold the answer; nothing where it wants none. */
export function questionIn(message: string): string | undefined {
  const rest = message.replace(FILE_NAME, '').replace(A_FILE, '');
  const question = rest.replace(TO_WRITE, '');
  return rest === message || question === rest ? undefined : question;
}

/** The name that a message gives the file. */
export const fileNameIn = (message: string): string | undefined => FILE_NAME.exec(message)?.[0];
