import { useSyncExternalStore } from 'react';
import { useChatContext } from '../../core/ChatProvider';
import type { InteractionItem, WaitingItem } from '../../core/types';

/** What waits for the user in the conversation. Its views render again only when that changes. */
export function useWaitingItems(): readonly WaitingItem[] {
  const { manager } = useChatContext();
  return useSyncExternalStore(manager.subscribe, () => manager.getSnapshot().pendingInteractions);
}

export interface InteractionPanelProps {
  interaction: InteractionItem;
  position: number;
  total: number;
}

/** The props of one panel for each interaction of a kind. */
export function useInteractions(kind: InteractionItem['kind']): (InteractionPanelProps & { key: string })[] {
  const items = useWaitingItems().filter((item): item is InteractionItem => item.kind === kind);
  return items.map((interaction, position) => ({
    key: interaction.interaction_id,
    interaction,
    position,
    total: items.length,
  }));
}
