/*
 * Finds out whether a question whose connection broke was stored by the server after all, and
 * brings its answer on show. The asked question kept in the draft drives everything: while there
 * is one, an effect looks for it at once, again after each failed look, and whenever the network
 * returns. A hit takes the question back from the draft, then loads the stored conversation if
 * that question is still the one on show, and joins a run that has not ended. A look that finds
 * nothing ends the search until the network returns or another question is asked.
 */
import { useEffect, useRef, useSyncExternalStore } from 'react';
import { onBackOnline } from '../../shell/core/networkStatus';
import type { AskedQuestion, Draft } from '../composer/drafts';
import { useChatContext } from '../core/ChatProvider';
import { userEventFeed } from '../core/userEventFeed';
import { useChatValue } from './conversationSwitch';
import { findAsked } from './lostAnswers';
import { prepareStoredMessages } from './storedTools';
import { readToolMetadata } from './toolCatalogue';

const LOOK_AGAIN_MS = 5000;

/**
 * A connection may end after the server has taken the message: then its answer is there, and need not be paid twice. It is
 * looked for until the server can tell.
 */
export function useLostQuestion(draft: Draft): void {
  const { manager, config } = useChatContext();
  const conversationId = useChatValue((state) => state.conversationId);

  /** Fails when the server can't tell. */
  async function lookForAnswer(asked: AskedQuestion): Promise<void> {
    // The id of the conversation on show comes first; the draft's own id serves while the chat has
    // none yet.
    const stored = await findAsked(asked, conversationId ?? draft.content.conversationId);
    if (!stored || draft.content.asked !== asked) return; // the user has gone on meanwhile
    draft.recall(asked);
    // Read only after the wait, so the checks below judge what is on show now and not when the
    // look began.
    const { messages, isStreaming, conversationId: now } = manager.getSnapshot();
    const isOnShow = messages.findLast(({ role }) => role === 'user')?.content === asked.text;
    // A chat without an id passes, since a new conversation may not have learnt its id; one with
    // another id is left alone.
    if (!isOnShow || isStreaming || (now && now !== String(stored.id))) return;
    manager.loadConversation(stored.id, prepareStoredMessages(stored.messages, await readToolMetadata()));
    const run = userEventFeed.getSnapshot().conversations.get(String(stored.id));
    // Not awaited: a failed reconnect does not reach the caller's catch and so starts no new look.
    if (run?.runId && run.runStatus === 'running') void manager.reconnect({ runId: run.runId, lastEventId: 0 }, config);
  }

  // The effect below depends on `asked` alone, so its timer and network callback go through this
  // ref to reach the draft and conversation id of the newest render.
  const latest = useRef({ draft, lookForAnswer });
  latest.current = { draft, lookForAnswer };
  // Compared by identity: asking the same text again as a new object starts a new search.
  const asked = useSyncExternalStore(draft.attachments.subscribe, () => draft.content.asked);
  useEffect(() => {
    if (!asked) return undefined;
    let next: number | undefined;
    const look = () => {
      // A look begun by the network's return drops the waiting timer, so the two do not run side
      // by side.
      clearTimeout(next);
      latest.current.lookForAnswer(asked).catch(() => {
        // Only a rejected look is repeated, and only while the same question is still open.
        if (latest.current.draft.content.asked === asked) next = window.setTimeout(look, LOOK_AGAIN_MS);
      });
    };
    look();
    const end = onBackOnline(look);
    return () => {
      end();
      clearTimeout(next);
    };
  }, [asked]);
}
