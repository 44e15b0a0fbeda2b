/** Each form has a conversation for each intent, which goes on where the user left it. */
import type { Id } from '../../../contracts/widget';
import { recordOf } from '../../../kernel/records';
import type { Intent } from './context';

const PREFIX = 'form_data_ai_conversation:';

const keyOf = (form: Id, intent: Intent) => `${PREFIX}${form || 'empty'}:${intent}`;

const storedAt = (key: string): string | undefined => {
  try {
    return localStorage.getItem(key) || undefined;
  } catch {
    return undefined;
  }
};

const textOf = (value: unknown): string | undefined =>
  (typeof value === 'string' || typeof value === 'number') && value !== '' ? String(value) : undefined;

/** As this device knows it, else as the form does. Earlier there was one conversation only, for entering records. */
export function getStoredFormDataAiConversationId(
  form: Id | undefined,
  config: unknown,
  intent: Intent = 'fill',
): string | undefined {
  const own = form
    ? (storedAt(keyOf(form, intent)) ?? (intent === 'fill' ? storedAt(PREFIX + form) : undefined))
    : undefined;
  if (own) return own;
  const settings = recordOf(config);
  const ids = recordOf(settings.ai_conversation_ids);
  const known = textOf(ids[intent === 'audit' ? 'audit' : 'fill']);
  return known ?? (intent === 'fill' ? textOf(settings.ai_conversation_id) : undefined);
}

export function setStoredFormDataAiConversationId(
  form: Id | undefined,
  conversation: string | undefined,
  intent: Intent = 'fill',
): void {
  if (!form || !conversation) return;
  try {
    localStorage.setItem(keyOf(form, intent), conversation);
  } catch {
    // the conversation is found in the history then
  }
}
