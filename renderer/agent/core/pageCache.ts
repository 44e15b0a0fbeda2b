/**
 * What the agent page remembers while it is closed, per cache key: its lists and choices in memory, the conversation it
 * showed in session storage. Nothing is written between a logout and the next login, so that a page that is just going
 * leaves nothing for the next user.
 */
const CACHED = [
  'conversationList',
  'groupList',
  'selectedConversationId',
  'selectedGroupId',
  'llmModelsTree',
  'llmModelId',
  'chatConversationId',
  'directAgents',
  'selectedSkillValues',
  'selectableAgents',
  'selectedAgentId',
  'selectedDigitalEmployee',
] as const;

export type AIAgentCache = Partial<Record<(typeof CACHED)[number], unknown>>;

const DEFAULT_KEY = '_default';
export const CURRENT_CONVERSATION_KEY_PREFIX = 'ai_agent_current_conversation:';

const pages = new Map<string, AIAgentCache>();
let disposed = false;

export function setAIAgentCache(cacheKey: string | undefined, page: AIAgentCache): void {
  if (disposed) return;
  const kept = CACHED.filter((name) => name in page).map((name) => [name, page[name]]);
  pages.set(cacheKey || DEFAULT_KEY, Object.fromEntries(kept));
}

export function getAIAgentCache(cacheKey?: string): AIAgentCache | undefined {
  return pages.get(cacheKey || DEFAULT_KEY);
}

export function setCurrentConversationId(cacheKey: string | undefined, conversationId?: string | number | null): void {
  if (disposed) return;
  const key = CURRENT_CONVERSATION_KEY_PREFIX + (cacheKey || DEFAULT_KEY);
  withStorage((storage) => {
    if (conversationId) storage.setItem(key, String(conversationId));
    else storage.removeItem(key);
  });
}

export function getCurrentConversationId(cacheKey?: string): string | undefined {
  const key = CURRENT_CONVERSATION_KEY_PREFIX + (cacheKey || DEFAULT_KEY);
  return withStorage((storage) => storage.getItem(key)) ?? undefined;
}

export function clearAIAgentCache(): void {
  pages.clear();
  withStorage((storage) => {
    for (let index = storage.length - 1; index >= 0; index -= 1) {
      const key = storage.key(index);
      if (key?.startsWith(CURRENT_CONVERSATION_KEY_PREFIX)) storage.removeItem(key);
    }
  });
}

export function markAIAgentSessionDisposed(isDisposed = true): void {
  disposed = isDisposed;
}

/** Storage can be full or switched off; the page then only forgets. */
function withStorage<Result>(use: (storage: Storage) => Result): Result | undefined {
  try {
    return use(sessionStorage);
  } catch {
    return undefined;
  }
}
