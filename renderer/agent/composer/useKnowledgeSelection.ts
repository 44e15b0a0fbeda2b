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

/** The chosen knowledge bases; an opened conversation brings back its last choice. */
export function useKnowledgeSelection(isEnabled: boolean) {
  const { manager } = useChatContext();
  const [selection, setSelection] = useState(() =>
    isEnabled ? getLastUserKnowledgeBases(manager.getSnapshot().messages) : NOTHING,
  );

  useEffect(() => {
    const { messages } = manager.getSnapshot();
    if (!isEnabled || !collectMessageKnowledgeBaseIds(messages).length) return;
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
