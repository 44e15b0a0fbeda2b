import { entriesOf } from '../../../kernel/records';
import { FAILURE, OWN_TEXTS } from '../../core/ownTexts';
import type { Translate } from './messageInfo';

/** A text of a message in the user's language, where the conversation itself wrote it. */
export function ownText(text: string, t: Translate): string {
  const [, start, status] = /^([\s\S]*?)(?:（(\d+)）)?$/.exec(text) ?? [];
  const known = entriesOf(OWN_TEXTS).find(([, own]) => own === start);
  if (known && status) return t('withStatus', { text: t(`own.${known[0]}`), status });
  if (known) return t(`own.${known[0]}`);
  const reason = text.startsWith(FAILURE) && text.slice(FAILURE.length);
  return reason ? t('chuliyichang', { reason: ownText(reason, t) }) : text;
}
