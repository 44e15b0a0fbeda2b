import { useMemo, useRef } from 'react';
import { ChatProvider } from '../core/ChatProvider';
import { makeAgentChatConfig } from '../core/chatConfig';
import type { ChatConfig } from '../core/types';
import { ChatPanelInner, type ChatPanelInnerProps } from './ChatPanelInner';
import { useStreamSettings } from './useStreamSettings';

export interface ChatPanelProps extends ChatPanelInnerProps {
  /** Wins over the panel's own configuration. Keep it the same object between renders. */
  chatConfig?: ChatConfig;
  onStreamEnd?(): void;
}

/** A conversation with its composer, for any page. */
export function ChatPanel({ chatConfig, onStreamEnd, ...panel }: ChatPanelProps) {
  const { token, settings } = useStreamSettings();
  const latest = useRef(onStreamEnd);
  latest.current = onStreamEnd;
  const config = useMemo<ChatConfig>(
    () => ({
      ...makeAgentChatConfig({
        ...settings,
        className: 'ai-agent-chat-sdk',
        autoCollapse: true,
        autoScroll: true,
        ...chatConfig,
      }),
      onStreamEnd: () => callEach([settings?.onStreamEnd, chatConfig?.onStreamEnd, latest.current]),
    }),
    [settings, chatConfig, token],
  );
  return (
    <ChatProvider config={config}>
      <ChatPanelInner key={config.scopeKey} {...panel} />
    </ChatProvider>
  );
}

/** Calls each once, in order; one that fails doesn't stop the others. */
function callEach(callbacks: readonly ((() => unknown) | undefined)[]): void {
  for (const callback of new Set(callbacks)) {
    if (typeof callback !== 'function') continue;
    void (async () => callback())().catch((error) => console.error('聊天流结束回调失败', error));
  }
}
