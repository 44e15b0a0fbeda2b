import { useCallback, useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { agentApi, type ConversationRecord } from '../../services/agent';
import { quietAgentApi } from '../../services/agent/quietApi';
import { onBackOnline } from '../../shell/core/networkStatus';
import { getDraft } from '../composer/drafts';
import { useChatContext } from '../core/ChatProvider';
import { CONNECTION_LOST } from '../core/reducer';
import type { ChatState, Message } from '../core/types';
import { userEventFeed } from '../core/userEventFeed';
import { recentConversations } from './recentConversations';
import { prepareStoredMessages } from './storedTools';
import { readToolMetadata } from './toolCatalogue';

type Id = string | null | undefined;

/** The conversation on show is the target already: it has only got its id. */
export function isCurrentConversationPromotion(
  target: Id,
  active: Id,
  hasMessages = false,
  uploadConversation: Id = null,
): boolean {
  return Boolean(target) && target === active && (hasMessages || target === uploadConversation);
}

/** The target still has to be read. */
export function isConversationSwitchPending(target: Id, loaded: Id, active: Id, hasMessages = false): boolean {
  return Boolean(target) && target !== loaded && !(target === active && hasMessages);
}

/** One value of the conversation's state; the view renders again only when it changes. */
export function useChatValue<Value extends string | number | boolean | null | undefined>(
  select: (state: ChatState) => Value,
): Value {
  const { manager } = useChatContext();
  return useSyncExternalStore(manager.subscribe, () => select(manager.getSnapshot()));
}

interface ShownConversationOptions {
  /** The host's conversation; without one the panel begins a new one. */
  target: Id;
  /** Rises when the host wants it read again. */
  hostRevision?: number;
  /** Gets the server's record of each conversation that is read. */
  onLoaded?(conversation: ConversationRecord): void;
}

/** Shows the host's conversation in the chat around it. What the user writes belongs to it at once, also while it is read. */
export function useShownConversation({ target, hostRevision = 0, onLoaded }: ShownConversationOptions) {
  const { manager, config } = useChatContext();
  const latest = useRef({ config, onLoaded });
  latest.current = { config, onLoaded };
  const isOnShow = () => {
    const { conversationId, messages } = manager.getSnapshot();
    const begun = getDraft(config.scopeKey, null).content.conversationId;
    return isCurrentConversationPromotion(target, conversationId, messages.length > 0, begun);
  };
  const [place, setPlace] = useState(() => ({ target, number: 0, isOnShow: isOnShow() }));
  if (place.target !== target) {
    // Who comes back before another conversation was there finds his own on show, too, but it hasn't just got its id.
    const hasGotItsId = !place.target && isOnShow();
    setPlace({ target, isOnShow: isOnShow(), number: place.number + (hasGotItsId ? 0 : 1) });
  }
  const [shown, setShown] = useState(() => ({ id: manager.getSnapshot().conversationId as Id, readings: 0 }));
  const [hasFailed, setFailed] = useState(false);
  const [ownRevision, setRevision] = useState(0);
  const revision = ownRevision + hostRevision;
  const reload = useCallback(() => setRevision((number) => number + 1), []);
  const done = useRef({ target, revision });

  useEffect(() => {
    const state = manager.getSnapshot();
    const isFirst = done.current.target === target && done.current.revision === revision;
    const isAgain = done.current.revision !== revision && done.current.target === target;
    done.current = { target, revision };
    setFailed(false);
    const take = (id: Id) => setShown((before) => (before.id === id ? before : { id, readings: before.readings + 1 }));

    // A panel without a host reads its own conversation again.
    const wanted = target ?? (isAgain ? state.conversationId : null);
    if (!wanted) {
      if (isFirst) return; // what the chat shows is the panel's own
      rememberConversation(state);
      if (state.conversationId) manager.detach();
      return take(null);
    }
    if (isAgain && state.isStreaming && state.conversationId === wanted) return; // it is being written
    if (!isAgain && place.isOnShow) return setShown(({ readings }) => ({ id: wanted, readings }));

    let isCurrent = true;
    rememberConversation(state);
    const open = async () => {
      const isRestored = !isAgain && manager.restoreStreamState(wanted);
      const known = isAgain || isRestored ? undefined : recentConversations.get(wanted);
      if (known) manager.loadConversation(wanted, known.messages);
      if (known || isRestored) take(wanted);
      if (isRestored && manager.getSnapshot().isStreaming) return;
      // What is on show already may have been deleted just now, and its run with it.
      const api = isAgain && !hasFailed ? quietAgentApi : agentApi;
      const [stored, metadata] = await Promise.all([api.getConversation<Message>(wanted), readToolMetadata()]);
      if (!isCurrent) return;
      latest.current.onLoaded?.(stored);
      const isBusy = manager.getSnapshot().conversationId === wanted && manager.getSnapshot().isStreaming;
      if (isBusy) return; // the user has gone on meanwhile
      const isSame = known?.updateTime !== undefined && known.updateTime === stored.update_time;
      if (!isSame) {
        const messages = prepareStoredMessages(stored.messages, metadata);
        recentConversations.keep(wanted, { messages, updateTime: stored.update_time });
        manager.loadConversation(wanted, messages);
        take(wanted);
      }
      const run = userEventFeed.getSnapshot().conversations.get(wanted);
      const isRunning = run?.runStatus === 'running' || run?.runStatus === 'queued';
      if (isRunning && run?.runId) void manager.reconnect({ runId: run.runId, lastEventId: 0 }, latest.current.config);
    };
    // The shared client has told the user why. What is known of the conversation stays.
    open().catch(() => isCurrent && setFailed(manager.getSnapshot().conversationId !== wanted));
    return () => {
      isCurrent = false;
    };
  }, [target, revision, manager]);

  useEffect(() => (hasFailed ? onBackOnline(reload) : undefined), [hasFailed, reload]);
  useRunsElsewhere(target, reload);
  const active = useChatValue((state) => state.conversationId);
  const hasMessages = useChatValue((state) => state.messages.length > 0);
  return {
    id: target ?? null,
    /** Rises with each other conversation, but not when a new one gets its id. */
    number: place.number,
    /** Rises when the messages of another conversation are there. */
    readings: shown.readings,
    isPending: isConversationSwitchPending(target, shown.id, active, hasMessages),
    hasFailed,
    /** Reads the conversation from the server again. */
    reload,
  };
}

/** A conversation that is left can be shown again at once. */
export function rememberConversation({ conversationId, messages, isStreaming }: ChatState): void {
  if (!conversationId || isStreaming || !messages.length) return;
  const known = recentConversations.get(conversationId);
  const isUnchanged = known?.messages.length === messages.length && known.updateTime !== undefined;
  if (!isUnchanged) recentConversations.keep(conversationId, { messages });
}

/**
 * A run that began without this page, in another window or by an automation task, is followed from now on; one that went on
 * without it has ended: its answer is there.
 */
function useRunsElsewhere(conversationId: Id, onNews: () => void): void {
  const { manager } = useChatContext();
  const runId = useSyncExternalStore(userEventFeed.subscribe, () =>
    conversationId ? (userEventFeed.getSnapshot().conversations.get(conversationId)?.runId ?? '') : '',
  );
  const before = useRef({ conversationId, runId });
  useEffect(() => {
    const last = before.current;
    before.current = { conversationId, runId };
    if (last.conversationId !== conversationId || last.runId === runId) return;
    const { isStreaming, messages } = manager.getSnapshot();
    const isOwn = manager.lastEvent?.runId === (runId || last.runId);
    const wasLost = !runId && messages.some(({ content }) => content === CONNECTION_LOST);
    if (!isStreaming && (!isOwn || wasLost)) onNews();
  }, [conversationId, runId, manager, onNews]);
}
