import { useEffect, useState } from 'react';
import { quietAgentApi } from '../../services/agent/quietApi';
import { getHtmlBiArtifactsFromMessage, mergeHtmlBiArtifacts } from '../core/artifacts';
import { useChatContext } from '../core/ChatProvider';
import type { HtmlBiArtifact } from '../core/types';
import { useChatValue } from './conversationSwitch';

/** The full records of the pages that agents built in the conversation; read again after each run. */
export function useConversationArtifacts(): HtmlBiArtifact[] {
  const { manager } = useChatContext();
  const conversationId = useChatValue((state) => state.conversationId);
  const isStreaming = useChatValue((state) => state.isStreaming);
  const count = useChatValue((state) => state.messages.length);
  const [found, setFound] = useState<{ conversationId: string; artifacts: HtmlBiArtifact[] }>();

  useEffect(() => {
    const { messages } = manager.getSnapshot();
    const hasArtifacts = messages.some((message) => getHtmlBiArtifactsFromMessage(message).length > 0);
    if (!conversationId || isStreaming || !hasArtifacts) return;
    let isCurrent = true;
    quietAgentApi.getConversationHtmlBiArtifacts(conversationId).then(
      (records) => isCurrent && setFound({ conversationId, artifacts: mergeHtmlBiArtifacts(records) }),
      () => {}, // the messages have their own copies
    );
    return () => {
      isCurrent = false;
    };
  }, [manager, conversationId, isStreaming, count]);

  return found?.conversationId === conversationId ? (found?.artifacts ?? NONE) : NONE;
}

const NONE: HtmlBiArtifact[] = [];
