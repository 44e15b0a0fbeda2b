import {
  createContext,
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

type Observe = (element: Element, onNear: () => void) => () => void;

const ObserveContext = createContext<Observe>(() => () => {});

/** How far beyond the visible part messages are drawn. */
const MARGIN = '1500px 0px';

/** Draws the messages of a long conversation when they come near the visible part of `scroller`. */
export function NearView({ scroller, children }: { scroller: RefObject<HTMLElement | null>; children: ReactNode }) {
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

/** About as high as the message will be, so that the scroll bar tells the truth. */
function estimatedHeight(text: string): number {
  const lines = text.split('\n').reduce((sum, line) => sum + Math.ceil((line.length + 1) / 48), 0);
  return 56 + lines * 24;
}

interface LazyItemProps {
  message: Message;
  /** Drawn from the beginning. */
  isEager: boolean;
  children: ReactNode;
}

/** Until a message is near, its plain text stands in its place, for the search and for screen readers. */
export function LazyItem({ message, isEager, children }: LazyItemProps) {
  const observe = useContext(ObserveContext);
  const [isNear, setNear] = useState(isEager);
  const place = useRef<HTMLDivElement>(null);

  useEffect(() => {
    // In slices between the frames, so that scrolling stays smooth.
    const draw = () => startTransition(() => setNear(true));
    return isNear || !place.current ? undefined : observe(place.current, draw);
  }, [isNear, observe]);

  if (isNear) {
    return (
      <div className="chat-sdk-message" data-message-id={message.id}>
        {children}
      </div>
    );
  }
  const text = message.role === 'user' ? message.content : getMessageAnswerText(message);
  return (
    <div
      ref={place}
      className="chat-sdk-message distant"
      data-message-id={message.id}
      style={{ height: estimatedHeight(text) }}
    >
      {text}
    </div>
  );
}
