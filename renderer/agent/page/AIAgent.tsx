import { useMemo } from 'react';
import { useStreamSettings } from '../chat/useStreamSettings';
import { ChatProvider } from '../core/ChatProvider';
import { makeAgentChatConfig } from '../core/chatConfig';
import { AIAgentInner } from './AIAgentInner';

export interface AIAgentProps {
  /** Beside another page's content: the list of conversations is hidden at first. */
  defaultCollapsed?: boolean;
  /** The host page's scope; the page then talks to that scope's agent only. */
  scope?: string | null;
}

/** Conversations with the platform's agents and digital employees. */
export function AIAgent({ defaultCollapsed = false, scope }: AIAgentProps) {
  const cacheKey = agentCacheKey({ defaultCollapsed, scope });
  const { token, settings } = useStreamSettings();
  const config = useMemo(
    () =>
      makeAgentChatConfig({
        ...settings,
        scopeKey: `ai-agent:${cacheKey}`,
        className: 'ai-agent-chat-sdk',
        autoCollapse: true,
        autoScroll: true,
      }),
    [settings, cacheKey, token],
  );
  return (
    <ChatProvider config={config}>
      <AIAgentInner key={cacheKey} cacheKey={cacheKey} defaultCollapsed={defaultCollapsed} scope={scope ?? undefined} />
    </ChatProvider>
  );
}

/** The full page, the side panel and each scope have a conversation of their own, and remember it by this key. */
export function agentCacheKey({ defaultCollapsed, scope }: AIAgentProps): string {
  return scope || (defaultCollapsed ? '_sidebar' : '_default');
}
