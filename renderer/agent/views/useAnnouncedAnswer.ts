import { type RefObject, useEffect, useRef } from 'react';

const LONGEST = 4000;

/** Older browsers only have what the list itself announces. */
type Announcing = HTMLElement & { ariaNotify?(text: string): void };

/** Lets screen readers read an answer when it is complete: piece by piece nobody could follow it. */
export function useAnnouncedAnswer(list: RefObject<HTMLElement | null>, isStreaming: boolean): void {
  const wasStreaming = useRef(false);
  useEffect(() => {
    const element: Announcing | null = list.current;
    if (!isStreaming && wasStreaming.current && element) {
      const parts = element.querySelectorAll('.chat-sdk-agent > :is(.chat-sdk-answer, .chat-sdk-notice)');
      element.ariaNotify?.((parts.item(parts.length - 1)?.textContent ?? '').slice(0, LONGEST));
    }
    wasStreaming.current = isStreaming;
  }, [isStreaming, list]);
}
