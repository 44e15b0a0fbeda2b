import { OWN_TEXTS } from '../../core/ownTexts';
import type { Translate } from './messageInfo';

/** A text of a message in the user's language, where the conversation itself wrote it. */
export function ownText(text: string, t: Translate): string {
  const known = Object.entries(OWN_TEXTS).find(([, own]) => own === text);
  if (known) return t(`own.${known[0]}`);
  const [, reason] = /^处理异常: ([\s\S]*)$/.exec(text) ?? [];
  return reason ? t('chuliyichang', { reason: ownText(reason, t) }) : text;
}
