/*
 * Reads the artifacts of the conversation on show and gives them both as a list and by message. An
 * effect reads them while no answer is streaming, and stores them with the id of their
 * conversation. Rendering compares that id with the current one.
 */
import { useEffect, useState } from 'react';
import { quietAgentApi } from '../../services/agent/quietApi';
import { findArtifactsByMessage, mergeHtmlBiArtifacts } from '../core/artifacts';
import { useChatContext } from '../core/ChatProvider';
import type { HtmlBiArtifact } from '../core/types';
import { useChatValue } from './conversationSwitch';

interface ConversationArtifacts {
  artifacts: readonly HtmlBiArtifact[];
  byMessage: ReadonlyMap<string, readonly HtmlBiArtifact[]>;
}

/**
 * One shared object, so that renders without artifacts return the same identity.
 */
const NONE: ConversationArtifacts = { artifacts: [], byMessage: new Map() };

/**
 * The full records of the pages that agents built in the conversation, read again after each run. Messages may lack them, or
 * have them as they were.
 */
export function useConversationArtifacts(): ConversationArtifacts {
  const { manager } = useChatContext();
  const conversationId = useChatValue((state) => state.conversationId);
  const isStreaming = useChatValue((state) => state.isStreaming);
  const lastMessage = useChatValue((state) => state.messages.at(-1)?.id);
  const [found, setFound] = useState<ConversationArtifacts & { conversationId: string }>();

  useEffect(() => {
    if (!conversationId || isStreaming || !lastMessage) return;
    let isCurrent = true;
    quietAgentApi.getConversationHtmlBiArtifacts(conversationId).then(
      (records) => {
        const artifacts = mergeHtmlBiArtifacts(records);
        if (!isCurrent) return;
        // The messages are taken from the manager when the records arrive, not from when the
        // reading began.
        const byMessage = findArtifactsByMessage(manager.getSnapshot().messages, artifacts);
        setFound(artifacts.length ? { conversationId, artifacts, byMessage } : undefined);
      },
      () => {}, // the messages have their own copies
    );
    return () => {
      isCurrent = false;
    };
  }, [manager, conversationId, isStreaming, lastMessage]);

  // Right after a switch the state still holds the previous conversation's artifacts; this check
  // hides them at once.
  return found?.conversationId === conversationId ? (found ?? NONE) : NONE;
}
