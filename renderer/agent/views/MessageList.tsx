/*
 * Shows the conversation of the chat state as a log that scrolls. Messages with something to show
 * are filtered out of the state, turned into `LazyMessage` elements and laid out in parts,
 * followed by what waits for the user. Flags that depend on the neighbours of a message, such as
 * whether it is final or names its author, are worked out here, because a single message cannot
 * know them. Settings and callbacks go down through `ListContext`, while an opened citation comes
 * back up into the state here and feeds one popover for the whole list.
 */
import { type ReactNode, useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useChatContext } from '../core/ChatProvider';
import { ownershipOf } from '../core/reducer';
import type { Citation, Message } from '../core/types';
import { LazyMessage, ListPart, ListParts, PART } from './ListPart';
import { type ListActions, ListContext, type ListSettings, useSteadyActions } from './listContext';
import { CitationPopover } from './message/CitationPopover';
import { hasAnswerContent } from './message/messageInfo';
import { StayAtEnd } from './StayAtEnd';
import { useAnnouncedAnswer } from './useAnnouncedAnswer';
import { useChatState } from './useChatState';
import { useSteadyElements } from './useSteadyElements';
import { WaitingArea } from './waiting/WaitingArea';
import './MessageList.css';

export interface MessageListProps extends ListActions, ListSettings {
  /** Stands in place of an empty conversation. */
  emptyView?: ReactNode;
  /** False while the list is mounted but not on show. */
  containerVisible?: boolean;
}

/** The conversation of the `ChatProvider` around it, with what waits for the user in it. It scrolls by itself. */
export function MessageList({
  emptyView,
  containerVisible = true,
  activeTool,
  reportPanelMessageId,
  reportPanelSegmentIndex,
  activeArtifactId,
  artifactsByMessage,
  outputMode = 'full',
  hidesTokenUsage,
  agentAvatar,
  ...actions
}: MessageListProps) {
  const { t } = useTranslation('components/agentChat');
  const { config } = useChatContext();
  const { messages, collapsedIds, pendingInteractions, isStreaming } = useChatState();
  // Every index below, that of the last question and those of the parts included, counts in this
  // filtered list and not in `messages`.
  const shown = useMemo(() => messages.filter(isShown), [messages]);
  // The rest object `actions` is new at each render, so as a dependency of `context` it would
  // defeat the memo.
  const steady = useSteadyActions(actions);
  const [source, setSource] = useState<{ citation: Citation; marker: DOMRect }>();
  // Stays the same function for good, as `LazyMessage` is memoized and would draw again with each
  // new callback.
  const onOpenCitation = useCallback((citation: Citation, marker: DOMRect) => setSource({ citation, marker }), []);
  const scroller = useRef<HTMLDivElement>(null);
  // Without a question this is -1: every message then counts as coming after it, and
  // `shown[lastQuestion]` is undefined.
  const lastQuestion = shown.findLastIndex((message) => message.role === 'user');
  /** More of the answer will come. */
  const isOpen = isStreaming || pendingInteractions.length > 0;
  // A new value draws every reader of the context again. A setting that is added must stand in
  // both the object and the dependencies, or the messages keep its old value.
  const context = useMemo(
    () => ({
      ...steady,
      activeTool,
      reportPanelMessageId,
      reportPanelSegmentIndex,
      activeArtifactId,
      artifactsByMessage,
      outputMode,
      hidesTokenUsage,
      agentAvatar,
    }),
    [
      steady,
      activeTool,
      reportPanelMessageId,
      reportPanelSegmentIndex,
      activeArtifactId,
      artifactsByMessage,
      outputMode,
      hidesTokenUsage,
      agentAvatar,
    ],
  );

  useAnnouncedAnswer(scroller, isStreaming);

  const drawMessages = useSteadyElements(LazyMessage);
  // While more may come, nothing after the last question is final: with the question at 4 and
  // steps at 5 and 6, step 6 becomes final only when `isOpen` turns false. Answers to earlier
  // questions keep their state. Of 30 messages, those from index 22 on are eager.
  const drawn = drawMessages(
    shown.map((message, index) => ({
      key: message.id,
      props: {
        message,
        isEager: index >= shown.length - EAGER,
        isCollapsed: collapsedIds.has(message.id),
        isFinal: isFinal(shown, index) && !(isOpen && index > lastQuestion),
        showsAuthor: showsAuthor(shown, index),
        onOpenCitation,
      },
    })),
  );

  // An interaction that waits for the user ends the empty state even when there is no message.
  const isEmpty = !shown.length && !pendingInteractions.length;
  // A layout effect runs before the browser paints, so the old scroll position is not seen first.
  useLayoutEffect(() => {
    if (isEmpty) scroller.current?.scrollTo({ top: 0 }); // its welcome is read from the start
  }, [isEmpty]);
  return (
    <ListContext value={context}>
      <div className="chat-sdk-list">
        <div
          ref={scroller}
          className="chat-sdk-scroller"
          role="log"
          aria-label={t('duihua')}
          aria-busy={isStreaming}
          // biome-ignore lint/a11y/noNoninteractiveTabindex: the conversation is scrolled with the keyboard
          tabIndex={0}
        >
          <div className="chat-sdk-messages">
            {isEmpty && emptyView}
            <ListParts scroller={scroller}>
              {Array.from({ length: Math.ceil(shown.length / PART) }, (_, place) => {
                // 23 messages make three parts that start at 0, 10 and 20; `slice` cuts the last
                // one short by itself. The start serves as the key, so a part keeps its place
                // while messages are added at the end.
                const [start, end] = [place * PART, (place + 1) * PART];
                return (
                  // Messages come and go only at the end.
                  <ListPart key={`${start}`} messages={shown.slice(start, end)}>
                    {drawn.slice(start, end)}
                  </ListPart>
                );
              })}
            </ListParts>
            <WaitingArea />
          </div>
        </div>
        {!isEmpty && (
          <StayAtEnd
            scroller={scroller}
            isOn={config.autoScroll !== false && containerVisible}
            opened={shown[0]?.id}
            asked={shown[lastQuestion]?.id}
          />
        )}
      </div>
      <CitationPopover
        citation={source?.citation}
        anchorRect={source?.marker}
        onPreviewDocument={steady.onPreviewDocument}
        onClose={() => setSource(undefined)}
      />
    </ListContext>
  );
}

/** So many messages are drawn at once when a conversation opens; the others when they come near. */
const EAGER = 8;

/**
 * An index beyond either end gives undefined and counts as no step, which is what stops the loops
 * below at the edges of the list.
 */
const isStep = (message: Message | undefined) => Boolean(message && message.role !== 'user');
const isHelper = (message: Message | undefined) => Boolean(message && ownershipOf(message) === 'helper');

/**
 * A message without words still shows while it loads or streams, when it has tools or a timeline,
 * or when it was interrupted.
 */
function isShown(message: Message): boolean {
  const { timeline, tools, metadata, is_loading, is_streaming } = message;
  return Boolean(
    hasAnswerContent(message) ||
      timeline?.length ||
      tools?.length ||
      is_loading ||
      is_streaming ||
      metadata?.interrupted,
  );
}

/** The last step that answers the user, of all steps after a question. */
function isFinal(messages: readonly Message[], index: number): boolean {
  // A helper is never final, and below it does not take that place from the step before it. After
  // a question, the steps A, helper, B make B final; A and a helper alone make A final.
  if (isHelper(messages[index])) return false;
  for (let next = index + 1; isStep(messages[next]); next += 1) {
    if (!isHelper(messages[next])) return false;
  }
  return true;
}

/**
 * Compares with the nearest earlier step that is not a helper: in Lumo, helper, Lumo the second
 * Lumo is not named again. A step without a name shows none in this comparison.
 */
function showsAuthor(messages: readonly Message[], index: number): boolean {
  for (let before = index - 1; isStep(messages[before]); before -= 1) {
    if (isHelper(messages[before])) continue;
    const name = messages[index]?.agent_name;
    return Boolean(name) && name !== messages[before]?.agent_name;
  }
  // Reached when only helpers, or nothing, stand between this message and the question or the
  // start of the list.
  return true;
}
