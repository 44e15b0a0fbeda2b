/*
 * Chooses the form of one entry in the list: the user's bubble, a foldable section for a helper's
 * work, or a full agent message with its author and a waiting sign. Clicks in the answers bubble
 * up to one handler made here, which finds the citation in the message and passes it on with the
 * marker's rectangle. The helper's section holds its own fold state; the other forms follow the
 * message and the list context.
 */
import { type MouseEvent, memo, useCallback, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { OWN_TEXTS } from '../../core/ownTexts';
import { isMessageActive, ownershipOf } from '../../core/reducer';
import { getMessageAnswerText } from '../../core/timelineDisplay';
import type { Citation, Message } from '../../core/types';
import { useListContext } from '../listContext';
import { AgentMark } from './AgentMark';
import { AgentMessage, type AgentMessageProps } from './AgentMessage';
import { MessageBubble } from './MessageBubble';
import { getAgentOwnershipBadge, getCitations } from './messageInfo';
import { ownText } from './ownText';

export interface MessageItemProps extends Omit<AgentMessageProps, 'onContentClick'> {
  /** Tells who speaks: the first message of an agent after another one or the user. */
  showsAuthor: boolean;
  onOpenCitation(citation: Citation, marker: DOMRect): void;
}

/**
 * memo compares the props by identity: a changed message must be a new object to be drawn, and a
 * callback made anew on each render would defeat the saving. Changes of the list context still
 * reach the components that read it.
 */
export const MessageItem = memo(function MessageItem({ showsAuthor, onOpenCitation, ...props }: MessageItemProps) {
  const { message } = props;
  const onContentClick = useCallback(
    ({ target }: MouseEvent) => {
      // closest also catches a click on an element inside the marker. Clicks elsewhere in the text
      // end here without effect.
      const marker = target instanceof Element ? target.closest('.chat-sdk-citation-marker') : null;
      if (!marker) return;
      const index = Number(marker.getAttribute('data-citation-index'));
      // Both sides are turned into numbers, so the attribute '3' matches an index of 3 as well as
      // '3'. A marker without a matching citation does nothing.
      const citation = getCitations(message)?.find((entry) => Number(entry.index) === index);
      if (citation) onOpenCitation(citation, marker.getBoundingClientRect());
    },
    [message, onOpenCitation],
  );
  // The returns by role stay below useCallback, because React needs the same hooks in the same
  // order on each render.
  if (message.role === 'user') return <MessageBubble message={message} />;
  if (ownershipOf(message) === 'helper') return <SubAgentMessage {...props} onContentClick={onContentClick} />;
  return (
    <div className="chat-sdk-agent">
      {showsAuthor && <Author message={message} />}
      <AgentMessage {...props} onContentClick={onContentClick} />
      {message.is_loading && <Waiting text={message.status_text} />}
    </div>
  );
});

function Author({ message }: { message: Message }) {
  const { t } = useTranslation('components/agentChat');
  const { agentAvatar } = useListContext();
  const badge = getAgentOwnershipBadge(message, t);
  return (
    <header className="chat-sdk-author">
      {agentAvatar ?? <AgentMark />}
      <strong>{message.agent_name || t('aizhushou')}</strong>
      {badge && <span className="chat-sdk-badge">{badge}</span>}
    </header>
  );
}

/**
 * An empty status text counts as missing and gives way to the thinking text. Either one passes
 * through ownText before it is shown.
 */
function Waiting({ text }: { text?: string }) {
  const { t } = useTranslation('components/agentChat');
  return (
    <div className="chat-sdk-waiting">
      <span className="chat-sdk-pulse" aria-hidden />
      {ownText(text || OWN_TEXTS.thinking, t)}
    </div>
  );
}

/** What an agent did for another one: a line, with the rest on request. */
function SubAgentMessage(props: AgentMessageProps) {
  const { t } = useTranslation('components/agentChat');
  const { outputMode } = useListContext();
  const { message } = props;
  const isActive = isMessageActive(message);
  const [chosen, setChosen] = useState<boolean>();
  // Until the user chooses, the section follows the run: open while active, folded when it ends.
  // After a click the choice holds, also past the end of the run.
  const isOpen = chosen ?? isActive;
  if (outputMode === 'answer_only') return null;
  // Folded, the head carries up to 200 characters of the answer as an excerpt. Opened, isFinal is
  // forced to false, so a helper's answer gets no footer even where the list marks it as final.
  return (
    <section className="chat-sdk-sub-agent" aria-label={message.agent_name}>
      <button
        type="button"
        className="chat-sdk-sub-agent-head"
        aria-expanded={isOpen}
        onClick={() => setChosen(!isOpen)}
      >
        <strong>{message.agent_name}</strong>
        <span className="chat-sdk-badge">{getAgentOwnershipBadge(message, t)}</span>
        {!isOpen && <span className="chat-sdk-excerpt">{getMessageAnswerText(message).slice(0, 200)}</span>}
        <span aria-hidden>{isOpen ? '▾' : '▸'}</span>
      </button>
      {isOpen && (
        <div className="chat-sdk-agent">
          <AgentMessage {...props} isFinal={false} />
          {message.is_loading && <Waiting text={message.status_text} />}
        </div>
      )}
    </section>
  );
}
