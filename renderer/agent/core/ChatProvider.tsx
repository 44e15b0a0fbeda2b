/*
 * Ties a chat surface to the stream manager of its scope and gives the views below it hooks to
 * read and steer the conversation. The provider fills in the config, finds the manager by scope
 * key, and passes both down through the context. The state itself stays in the manager:
 * `useChatStream` subscribes to the streaming flag alone, `useChatMessages` to the whole snapshot.
 * Operations that talk to the server get the config of the surface that calls them.
 */
import {
  type CSSProperties,
  createContext,
  type ReactNode,
  useContext,
  useLayoutEffect,
  useMemo,
  useSyncExternalStore,
} from 'react';
import type { ChatStreamManager, ResumeParams } from './ChatStreamManager';
import { isApproval } from './interactions';
import { getChatStreamManager } from './managers';
import type { ChatConfig, SendParams } from './types';

const DEFAULT_CONFIG: ChatConfig = { autoCollapse: true, autoScroll: true };
const DEFAULT_SCOPE = 'default';

export interface ChatContextValue {
  config: ChatConfig;
  manager: ChatStreamManager;
}

const ChatContext = createContext<ChatContextValue | null>(null);

/** Surfaces with the same `scopeKey` share one conversation. Keep `config` the same object between renders. */
export function ChatProvider({ config, children }: { config: ChatConfig; children?: ReactNode }) {
  // Rebuilt when `config` is another object, which also renews the context value and configures
  // the manager again. A key that is present but undefined overrides its default.
  const completed = useMemo(() => ({ ...DEFAULT_CONFIG, ...config }), [config]);
  // Depends on the key alone, so a changed config keeps the running conversation.
  const manager = useMemo(() => getChatStreamManager(completed.scopeKey ?? DEFAULT_SCOPE), [completed.scopeKey]);
  const value = useMemo(() => ({ config: completed, manager }), [completed, manager]);
  const style = useMemo(() => themeStyle(completed.theme), [completed.theme]);

  // Before the effects of the views below, which load conversations and what waits in them.
  useLayoutEffect(() => manager.configure(completed), [manager, completed]);

  return (
    <ChatContext value={value}>
      <div className={['chat-sdk-root', completed.className].filter(Boolean).join(' ')} style={style}>
        {children}
      </div>
    </ChatContext>
  );
}

/**
 * { primary: 'red', '--x': '1px' } becomes { '--chat-primary': 'red', '--x': '1px' }. An empty
 * theme gives no style at all.
 */
function themeStyle(theme: ChatConfig['theme']): CSSProperties | undefined {
  const entries = Object.entries(theme ?? {});
  if (!entries.length) return undefined;
  return Object.fromEntries(
    entries.map(([name, value]) => [name.startsWith('--') ? name : `--chat-${name}`, value]),
  ) as CSSProperties;
}

/**
 * For views that can also stand outside a provider; they get null there instead of an error.
 */
export function useOptionalChatContext(): ChatContextValue | null {
  return useContext(ChatContext);
}

export function useChatContext(): ChatContextValue {
  const value = useOptionalChatContext();
  if (!value) throw new Error('The chat views need a ChatProvider around them');
  return value;
}

export function useChatStream() {
  const { config, manager } = useChatContext();
  // Only the flag, so that a composer doesn't render again with every word of an answer.
  const isStreaming = useSyncExternalStore(manager.subscribe, () => manager.getSnapshot().isStreaming);
  // The functions stay the same until the config or manager changes, so views can name them as
  // dependencies of their effects.
  const operations = useMemo(
    () => ({
      connect: (params: SendParams) => manager.connect(params, config),
      resumeAfterAuth: (params: ResumeParams) => manager.resumeAfterAuth(params, config),
      reconnect: (run: { runId?: string | null; lastEventId?: number }) => manager.reconnect(run, config),
      cancelRun: (conversationId?: string | null) => manager.cancelRun(config, conversationId),
      detach: () => manager.detach(),
      disconnect: () => manager.disconnect(),
    }),
    [config, manager],
  );
  return { ...operations, isStreaming };
}

export function useChatMessages() {
  const { manager } = useChatContext();
  // Both functions are passed without their object, so they must work when called bare.
  // `getSnapshot` has to return the same object until something changes, or React would render
  // without end.
  const { messages, conversationId, pendingInteractions, collapsedIds } = useSyncExternalStore(
    manager.subscribe,
    manager.getSnapshot,
  );
  // `filter` makes a new array each time; the memo keeps it the same while the pending items are.
  const pendingConfirmations = useMemo(() => pendingInteractions.filter(isApproval), [pendingInteractions]);
  const operations = useMemo(() => actionsOf(manager), [manager]);
  return { messages, conversationId, pendingInteractions, pendingConfirmations, collapsedIds, ...operations };
}

/**
 * Bound, because the views take these methods out of the hook's result and call them without the
 * manager.
 */
function actionsOf(manager: ChatStreamManager) {
  return {
    loadConversation: manager.loadConversation.bind(manager),
    setConversationId: manager.setConversationId.bind(manager),
    clearMessages: manager.clearMessages.bind(manager),
    appendMessage: manager.appendMessage.bind(manager),
    toggleCollapsed: manager.toggleCollapsed.bind(manager),
    respondConfirmation: manager.respondConfirmation.bind(manager),
    clearPendingConfirmation: manager.clearPendingConfirmation.bind(manager),
    expirePendingConfirmation: manager.expirePendingConfirmation.bind(manager),
    respondInteraction: manager.respondInteraction.bind(manager),
  };
}
