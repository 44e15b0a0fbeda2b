import { useEffect, useState } from 'react';
import { useChatContext } from '../core/ChatProvider';
import {
  buildKnowledgeBaseNameMap,
  collectMessageKnowledgeBaseIds,
  filterAvailableKnowledgeBaseSelection,
  getLastUserKnowledgeBases,
  type KnowledgeSelection,
} from './knowledgeSelection';
import { quietAgentApi } from './quietApi';

const NOTHING: KnowledgeSelection = { ids: [], nodes: [] };

/** The chosen knowledge bases: those of the message being written, else those that the conversation had last. */
export function useKnowledgeSelection(isEnabled: boolean, chosen: KnowledgeSelection | undefined) {
  const { manager } = useChatContext();
  const [selection, setSelection] = useState(
    () => chosen ?? (isEnabled ? getLastUserKnowledgeBases(manager.getSnapshot().messages) : NOTHING),
  );

  useEffect(() => {
    const { messages } = manager.getSnapshot();
    if (chosen || !isEnabled || !collectMessageKnowledgeBaseIds(messages).length) return;
    let isCurrent = true;
    quietAgentApi.getUsableKnowledgeBases().then(
      (available) => {
        if (!isCurrent) return;
        const restored = getLastUserKnowledgeBases(messages, buildKnowledgeBaseNameMap(available));
        const usable = filterAvailableKnowledgeBaseSelection(restored, available);
        // The user may have chosen anew meanwhile.
        setSelection((current) => (current.ids.join() === restored.ids.join() ? usable : current));
      },
      () => {}, // the choice stays as the conversation has it
    );
    return () => {
      isCurrent = false;
    };
  }, [manager, isEnabled]);

  return [selection, setSelection] as const;
}
