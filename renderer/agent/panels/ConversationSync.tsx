/*
 * Loads the stored conversation named by `initialConversationId` into the surrounding chat
 * manager, or clears the chat when there is none. In the other direction, it reports the manager's
 * conversation id to the host as it changes. It renders nothing and works through its two effects.
 */
import { useEffect, useRef } from 'react';
import { quietAgentApi } from '../../services/agent/quietApi';
import { useChatValue } from '../chat/conversationSwitch';
import { prepareStoredMessages } from '../chat/storedTools';
import { readToolMetadata } from '../chat/toolCatalogue';
import { useChatContext } from '../core/ChatProvider';
import type { Message } from '../core/types';

interface ConversationSyncProps {
  initialConversationId: string | null;
  onConversationIdChange?(conversationId: string): void;
  onConversationLoaded?(conversation: object): void;
  /** A message sent meanwhile would begin another conversation. */
  onLoadingChange?(isLoading: boolean): void;
}

/** Keeps the chat around it at the conversation of the record that the host page edits. */
export function ConversationSync({
  initialConversationId: start,
  onConversationIdChange,
  onConversationLoaded,
  onLoadingChange,
}: ConversationSyncProps) {
  const { manager } = useChatContext();
  const conversationId = useChatValue((state) => state.conversationId);
  // The start value handled last, which need not be the conversation now on show.
  const loaded = useRef<string>(null);
  const latest = useRef({ onConversationIdChange, onConversationLoaded, onLoadingChange });
  latest.current = { onConversationIdChange, onConversationLoaded, onLoadingChange };

  useEffect(() => {
    if (start === loaded.current) {
      if (!start) manager.clearMessages();
      return;
    }
    loaded.current = start;
    if (!start) {
      manager.clearMessages();
      return;
    }
    const shown = manager.getSnapshot();
    // A host may save the reported id and pass it back as the start. The chat already holds that
    // conversation then, and loading it would replace its messages.
    if (shown.conversationId === start && shown.messages.length) return;
    let isCurrent = true;
    const load = async (id: string) => {
      const [conversation, metadata] = await Promise.all([
        quietAgentApi.getConversation<Message>(id),
        readToolMetadata(),
      ]);
      if (!isCurrent) return;
      manager.loadConversation(id, prepareStoredMessages(conversation.messages, metadata));
      latest.current.onConversationLoaded?.(conversation);
    };
    // Serves as both the end of loading and the cleanup. The flag lets `onLoadingChange(false)`
    // through once, and a load left behind can no longer replace the chat.
    const end = () => {
      if (isCurrent) latest.current.onLoadingChange?.(false);
      isCurrent = false;
    };
    latest.current.onLoadingChange?.(true);
    load(start).then(end, end); // after a failure the panel stays as it is
    return end;
  }, [start, manager]);

  useEffect(() => {
    if (conversationId) latest.current.onConversationIdChange?.(conversationId);
  }, [conversationId]);
  return null;
}

/** Where a panel begins: with the host's conversation when it names one, even none, else with that of the edited record. */
export function resolveInitialConversationId(
  hostConversationId: string | number | null | undefined,
  editData?: { ai_conversation_id?: unknown } | null,
): string | null {
  const own = editData?.ai_conversation_id;
  // Only undefined falls through to the record; null from the host means a new chat. A record
  // value of 12 gives "12", and { id: 7 } gives "7".
  const chosen =
    hostConversationId !== undefined
      ? hostConversationId
      : typeof own === 'object' && own !== null
        ? (own as { id?: unknown }).id
        : own;
  return chosen ? String(chosen) : null;
}
