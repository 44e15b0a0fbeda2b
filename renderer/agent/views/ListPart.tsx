import { memo, type ReactNode, type Ref, type RefObject, useState } from 'react';
import { DrawBoundary } from '../../shell/ui/page/DrawBoundary';
import { getMessageAnswerText } from '../core/timelineDisplay';
import type { Message } from '../core/types';
import { NearContext, NearElements, useDrawnNear } from './drawNear';
import { MessageItem, type MessageItemProps } from './message/MessageItem';
import { countLines, FOLDED_LINES, isFoldable } from './message/userText';

/** A long conversation is laid out in parts of so many messages, each when it comes near the visible part. */
export const PART = 10;

/** Around the parts of a conversation that scrolls in `scroller`. */
export function ListParts({ scroller, children }: { scroller: RefObject<HTMLElement | null>; children: ReactNode }) {
  const [near] = useState(() => new NearElements(scroller));
  return <NearContext value={near.watch}>{children}</NearContext>;
}

export function ListPart({ messages, children }: { messages: readonly Message[]; children: ReactNode }) {
  const [height] = useState(() => messages.reduce((sum, message) => sum + estimatedHeight(message), 0));
  return (
    <div className="chat-sdk-part" style={{ containIntrinsicBlockSize: `auto ${height}px` }}>
      {children}
    </div>
  );
}

const textOf = (message: Message) => (message.role === 'user' ? message.content : getMessageAnswerText(message));

/** About as high as the message will be, so that the scroll bar tells the truth. */
function estimatedHeight(message: Message): number {
  const text = textOf(message);
  const isFolded = message.role === 'user' && isFoldable(text);
  return 56 + (isFolded ? FOLDED_LINES + 1 : countLines(text)) * 24;
}

interface LazyMessageProps extends MessageItemProps {
  /** Drawn from the beginning; the others when they come near the visible part. */
  isEager: boolean;
}

export const LazyMessage = memo(function LazyMessage({ isEager, ...props }: LazyMessageProps) {
  const { message } = props;
  const { place, isDrawn } = useDrawnNear(isEager);
  if (!isDrawn) return <PlainMessage ref={place} message={message} text={textOf(message)} isPlace />;
  return (
    <DrawBoundary subject={message} fallback={<PlainMessage message={message} text={String(message.content)} />}>
      <div className={`chat-sdk-message ${message.role}`} data-message-id={message.id}>
        <MessageItem {...props} />
      </div>
    </DrawBoundary>
  );
});

interface PlainMessageProps {
  ref?: Ref<HTMLDivElement>;
  message: Message;
  text: string;
  isPlace?: boolean;
}

/** Holds the place of a message that is not near, for the search and for screen readers too. */
function PlainMessage({ ref, message, text, isPlace }: PlainMessageProps) {
  const height = isPlace ? estimatedHeight(message) : undefined;
  return (
    <div ref={ref} className="chat-sdk-message distant" data-message-id={message.id} style={{ height }}>
      {text}
    </div>
  );
}
