/*
 * Ties React components to the shared feed of user events. One hook reports the shown conversation
 * to the feed and brings the chat manager's waiting confirmations and interactions into line with
 * it; another calls a refresh after runs begin or end; the third gives a row its mark. They all
 * subscribe to the same feed and differ in what they derive from its snapshot.
 */
import { useEffect, useRef, useSyncExternalStore } from 'react';
import type { UserEvent } from '../../../../bridge/records';
import { useChatValue } from '../../chat/conversationSwitch';
import { userEventFeed } from '../../core/userEventFeed';
import { getConversationSignal, getResolvedInteractionIds, runningConversations } from '../../core/userEvents';
import { useAgentPage, usePageState } from './pageStore';

/** Takes the shown conversation as read, and keeps what waits in it as the server has it. */
export function useUserEvents(): void {
  const { manager } = useAgentPage();
  const conversationId = usePageState((state) => state.selectedConversationId);
  const isShown = usePageState((state) => state.view === 'chat');
  const activity = useSyncExternalStore(userEventFeed.subscribe, () =>
    conversationId ? userEventFeed.getSnapshot().conversations.get(conversationId) : undefined,
  );
  const last = useRef<{ conversationId: string; pending: ReadonlyMap<string, UserEvent> }>(undefined);

  useEffect(() => {
    userEventFeed.showConversation(isShown ? conversationId : '');
    return () => userEventFeed.showConversation('');
  }, [conversationId, isShown]);

  useEffect(() => {
    if (!conversationId) return;
    if (isShown) userEventFeed.markConversationRead(conversationId);
    const pending = activity?.interactions ?? new Map<string, UserEvent>();
    // Only snapshots of the same conversation may be compared. After a switch, everything pending
    // in the previous one would be missing here and would count as resolved.
    if (last.current?.conversationId === conversationId) {
      for (const { interactionId, kind } of getResolvedInteractionIds(last.current.pending, pending)) {
        if (kind === 'approval') manager.clearPendingConfirmation(interactionId);
        else manager.clearPendingInteraction(interactionId);
      }
    }
    last.current = { conversationId, pending };
    if (!pending.size) return;
    void manager.loadPendingConfirmations(conversationId);
    void manager.loadPendingInteractions(conversationId);
  }, [conversationId, isShown, activity, manager]);
}

const AFTER_RUN_MS = 300;

/** Reads again what a run changes, whenever one has begun or ended: here, in another window, or by an automation task. */
export function useRefreshAfterRuns(refresh: () => void): void {
  // Keeps the newest callback at hand without making it a dependency, as a new function on each
  // render would otherwise restart the timer.
  const latest = useRef(refresh);
  latest.current = refresh;
  const isStreaming = useChatValue((state) => state.isStreaming);
  const running = useSyncExternalStore(userEventFeed.subscribe, () =>
    runningConversations(userEventFeed.getSnapshot()),
  );
  // Mounting is no change of a run, so the first effect only lowers this flag.
  const isFirst = useRef(true);
  useEffect(() => {
    if (isFirst.current) {
      isFirst.current = false;
      return;
    }
    // Changes close together end in one refresh: with changes at 0 and 200 ms, the first timer is
    // cleared and the refresh comes at 500 ms.
    const timer = setTimeout(() => latest.current(), AFTER_RUN_MS);
    return () => clearTimeout(timer);
  }, [isStreaming, running]);
}

/** "pending 2", "running", "unread" or nothing, so that a row renders again only when its mark changes. */
export function useConversationSignal(conversationId: string | number) {
  // The snapshot is a string because React compares snapshots by identity; an object built anew on
  // each call would count as a change every time. Without a signal it is " 0", which splits into
  // an empty type and the count 0.
  const signal = useSyncExternalStore(userEventFeed.subscribe, () => {
    const { type = '', count = 0 } = getConversationSignal(userEventFeed.getSnapshot(), conversationId) ?? {};
    return `${type} ${count}`;
  });
  const [type, count] = signal.split(' ');
  return { type: type as 'pending' | 'running' | 'unread' | '', count: Number(count) };
}
