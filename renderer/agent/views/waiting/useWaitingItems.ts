import { useSyncExternalStore } from 'react';
import { useChatContext } from '../../core/ChatProvider';
import type { WaitingItem } from '../../core/types';

/** What waits for the user in the conversation. Its views render again only when that changes. */
export function useWaitingItems(): readonly WaitingItem[] {
  const { manager } = useChatContext();
  return useSyncExternalStore(manager.subscribe, () => manager.getSnapshot().pendingInteractions);
}
