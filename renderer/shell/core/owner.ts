/**
 * Who is logged in, and where. Another server or organisation has users, forms and conversations with the same numbers, so
 * what the client keeps for one of them is kept for its owner.
 */
import { getPageServer } from './serverAddress';
import { storage } from './storage';

export function ownerNow(): string | undefined {
  const user = storage.getJSON<{ id?: unknown; username?: unknown }>('user');
  const id = user?.id ?? user?.username;
  return id === undefined ? undefined : [getPageServer()?.id, id, storage.getJSON('orgId')].join(' ');
}

/** Conversations that go on beside a form or a script: their names tell its number, and not the server. */
const CONVERSATIONS = ['form_data_ai_conversation:', 'external-connection-ai-conversation:'];
const THEIR_OWNER = 'assistant_conversations_of';

/** Those of others go, as soon as it is known who has logged in. */
export function keepOwnConversations(): void {
  const owner = ownerNow();
  if (!owner || storage.get(THEIR_OWNER) === owner) return;
  for (const key of CONVERSATIONS.flatMap(storage.keysFrom)) storage.remove(key);
  storage.set(THEIR_OWNER, owner);
}
