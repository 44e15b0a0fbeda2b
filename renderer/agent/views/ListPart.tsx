import {
  Component,
  createContext,
  memo,
  type PropsWithChildren,
  type ReactNode,
  type Ref,
  type RefObject,
  startTransition,
  useContext,
  useEffect,
  useRef,
  useState,
} from 'react';
import { getMessageAnswerText } from '../core/timelineDisplay';
import type { Message } from '../core/types';
import { NearElements } from './drawNear';
import { MessageItem, type MessageItemProps } from './message/MessageItem';

/** A long conversation is laid out in parts of so many messages, each when it comes near the visible part. */
export const PART = 10;

const NearContext = createContext<NearElements['watch']>(() => () => {});

/** Around the parts of a conversation that scrolls in `scroller`. */
export function ListParts({ scroller, children }: { scroller: RefObject<HTMLElement | null>; children: ReactNode }) {
  const [near] = useState(() => new NearElements(scroller));
  return <NearContext value={near.watch}>{children}</NearContext>;
}

export function ListPart({ messages, children }: { messages: readonly Message[]; children: ReactNode }) {
  const [height] = useState(() => messages.reduce((sum, message) => sum + estimatedHeight(textOf(message)), 0));
  return (
    <div className="chat-sdk-part" style={{ containIntrinsicBlockSize: `auto ${height}px` }}>
      {children}
    </div>
  );
}

const textOf = (message: Message) => (message.role === 'user' ? message.content : getMessageAnswerText(message));

/** About as high as the message will be, so that the scroll bar tells the truth. */
function estimatedHeight(text: string): number {
  const lines = text.split('\n').reduce((sum, line) => sum + Math.ceil((line.length + 1) / 48), 0);
  return 56 + lines * 24;
}

interface LazyMessageProps extends MessageItemProps {
  /** Drawn from the beginning; the others when they come near the visible part. */
  isEager: boolean;
}

export const LazyMessage = memo(function LazyMessage({ isEager, ...props }: LazyMessageProps) {
  const { message } = props;
  const watch = useContext(NearContext);
  const place = useRef<HTMLDivElement>(null);
  const [isDrawn, setDrawn] = useState(isEager);

  useEffect(() => {
    const draw = () => startTransition(() => setDrawn(true));
    return isDrawn || !place.current ? undefined : watch(place.current, draw);
  }, [isDrawn, watch]);

  if (!isDrawn) return <PlainMessage ref={place} message={message} text={textOf(message)} isPlace />;
  return (
    <MessageBoundary message={message}>
      <div className={`chat-sdk-message ${message.role}`} data-message-id={message.id}>
        <MessageItem {...props} />
      </div>
    </MessageBoundary>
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
  const height = isPlace ? estimatedHeight(text) : undefined;
  return (
    <div ref={ref} className="chat-sdk-message distant" data-message-id={message.id} style={{ height }}>
      {text}
    </div>
  );
}

type BoundaryProps = PropsWithChildren<{ message: Message }>;

/** Whatever a message holds: when it can't be drawn, its text shows, and the conversation goes on. */
class MessageBoundary extends Component<BoundaryProps, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidUpdate({ message }: BoundaryProps) {
    if (this.state.hasFailed && message !== this.props.message) this.setState({ hasFailed: false });
  }

  override render() {
    const { message, children } = this.props;
    return this.state.hasFailed ? <PlainMessage message={message} text={String(message.content)} /> : children;
  }
}
