import { ChatStreamManager } from './ChatStreamManager';

/** One manager per scope key for the life of the page: surfaces with the same key share a conversation. */
const managers = new Map<string, ChatStreamManager>();

export function getChatStreamManager(scopeKey: string): ChatStreamManager {
  const known = managers.get(scopeKey);
  if (known) return known;
  const manager = new ChatStreamManager();
  managers.set(scopeKey, manager);
  return manager;
}

/** Logout: stops every stream and empties every conversation. Views still mounted keep their manager. */
export function disposeAllChatStreamManagers(): void {
  for (const manager of managers.values()) manager.dispose();
}
