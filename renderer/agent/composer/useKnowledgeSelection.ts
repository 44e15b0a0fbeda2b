import { useEffect, useMemo, useState } from 'react';
import type { KnowledgeBase } from '../../services/agent/knowledge';
import { quietAgentApi } from '../../services/agent/quietApi';
import { useChatContext } from '../core/ChatProvider';
import {
  buildKnowledgeBaseNameMap,
  collectMessageKnowledgeBaseIds,
  filterAvailableKnowledgeBaseSelection,
  getLastUserKnowledgeBases,
  type KnowledgeSelection,
} from './knowledgeSelection';

const NOTHING: KnowledgeSelection = { ids: [], nodes: [] };

/**
 * The knowledge bases for the next message: `chosen` at first, else those that the conversation had last, as far as the user
 * can still use them. `hasHistory` tells that its messages have been read.
 */
export function useKnowledgeSelection(hasHistory: boolean, chosen: KnowledgeSelection | undefined) {
  const { manager } = useChatContext();
  const [choice, choose] = useState(chosen);
  const [usable, setUsable] = useState<KnowledgeBase[]>();
  const last = useMemo(() => {
    const names = usable && buildKnowledgeBaseNameMap(usable);
    return hasHistory ? getLastUserKnowledgeBases(manager.getSnapshot().messages, names) : NOTHING;
  }, [manager, hasHistory, usable]);

  const isRestored = hasHistory && !choice;
  useEffect(() => {
    if (!isRestored || !collectMessageKnowledgeBaseIds(manager.getSnapshot().messages).length) return;
    let isCurrent = true;
    quietAgentApi.getUsableKnowledgeBases().then(
      (found) => isCurrent && setUsable(found),
      () => {}, // the choice stays as the conversation has it
    );
    return () => {
      isCurrent = false;
    };
  }, [manager, isRestored]);

  const selection = choice ?? (usable ? filterAvailableKnowledgeBaseSelection(last, usable) : last);
  return [selection, choose] as const;
}
