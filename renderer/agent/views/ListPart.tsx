import {
  Component,
  createContext,
  memo,
  type PropsWithChildren,
  type ReactNode,
  type RefObject,
  startTransition,
  useContext,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { getMessageAnswerText } from '../core/timelineDisplay';
import type { Message } from '../core/types';
import { MessageItem, type MessageItemProps } from './message/MessageItem';

/** A long conversation is laid out in parts of so many messages, each when it comes near the visible part. */
export const PART = 10;
const MARGIN = '1500px 0px';

type Observe = (element: Element, onNear: () => void) => () => void;

const ObserveContext = createContext<Observe>(() => () => {});
const NearContext = createContext(true);

/** Watches which parts come near the visible part of `scroller`. */
export function ListParts({ scroller, children }: { scroller: RefObject<HTMLElement | null>; children: ReactNode }) {
  const observe = useMemo<Observe>(() => {
    const waiting = new Map<Element, () => void>();
    let observer: IntersectionObserver | undefined;
    const hear = (entries: IntersectionObserverEntry[]) => {
      for (const { isIntersecting, target } of entries) if (isIntersecting) waiting.get(target)?.();
    };
    return (element, onNear) => {
      observer ??= new IntersectionObserver(hear, { root: scroller.current, rootMargin: MARGIN });
      waiting.set(element, onNear);
      observer.observe(element);
      return () => {
        waiting.delete(element);
        observer?.unobserve(element);
      };
    };
  }, [scroller]);
  return <ObserveContext value={observe}>{children}</ObserveContext>;
}

interface ListPartProps {
  messages: readonly Message[];
  /** Drawn from the beginning. */
  isEager: boolean;
  children: ReactNode;
}

export function ListPart({ messages, isEager, children }: ListPartProps) {
  const observe = useContext(ObserveContext);
  const [isNear, setNear] = useState(isEager);
  const [height] = useState(() => messages.reduce((sum, message) => sum + estimatedHeight(textOf(message)), 0));
  const place = useRef<HTMLDivElement>(null);

  useEffect(() => {
    // In slices between the frames, so that scrolling stays smooth.
    const draw = () => startTransition(() => setNear(true));
    return isNear || !place.current ? undefined : observe(place.current, draw);
  }, [isNear, observe]);

  return (
    <NearContext value={isNear}>
      <div ref={place} className="chat-sdk-part" style={{ containIntrinsicBlockSize: `auto ${height}px` }}>
        {children}
      </div>
    </NearContext>
  );
}

const textOf = (message: Message) => (message.role === 'user' ? message.content : getMessageAnswerText(message));

/** About as high as the message will be, so that the scroll bar tells the truth. */
function estimatedHeight(text: string): number {
  const lines = text.split('\n').reduce((sum, line) => sum + Math.ceil((line.length + 1) / 48), 0);
  return 56 + lines * 24;
}

export const LazyMessage = memo(function LazyMessage(props: MessageItemProps) {
  const isNear = useContext(NearContext);
  const { message } = props;
  if (!isNear) return <PlainMessage message={message} text={textOf(message)} isPlace />;
  return (
    <MessageBoundary message={message}>
      <div className={`chat-sdk-message ${message.role}`} data-message-id={message.id}>
        <MessageItem {...props} />
      </div>
    </MessageBoundary>
  );
});

/** Holds the place of a message that is not near, for the search and for screen readers too. */
function PlainMessage({ message, text, isPlace }: { message: Message; text: string; isPlace?: boolean }) {
  const height = isPlace ? estimatedHeight(text) : undefined;
  return (
    <div className="chat-sdk-message distant" data-message-id={message.id} style={{ height }}>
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
