import { useLayoutEffect, useRef } from 'react';
import { InlineActionReview } from './InlineActionReview';
import { InlineConfirmation } from './InlineConfirmation';
import { InlineLocalToolConfirmation } from './InlineLocalToolConfirmation';
import { InlineQuestion } from './InlineQuestion';
import './waiting.css';

/** Everything in the conversation that waits for the user. */
export function WaitingArea() {
  const area = useRef<HTMLDivElement>(null);

  // A panel that leaves must not take the keyboard's place with it.
  useLayoutEffect(() => {
    const element = area.current;
    if (!element) return;
    let hadFocus = false;
    const note = ({ target }: Event) => {
      hadFocus = element.contains(target as Node);
    };
    const keep = new MutationObserver(() => {
      if (!hadFocus || (document.activeElement && document.activeElement !== document.body)) return;
      const next = element.querySelector<HTMLElement>('button:enabled, input:enabled') ?? element;
      next.focus({ preventScroll: true });
    });
    document.addEventListener('focusin', note);
    document.addEventListener('pointerdown', note);
    keep.observe(element, { childList: true, subtree: true });
    return () => {
      document.removeEventListener('focusin', note);
      document.removeEventListener('pointerdown', note);
      keep.disconnect();
    };
  }, []);

  return (
    <div ref={area} className="chat-sdk-waiting-area" tabIndex={-1}>
      <InlineLocalToolConfirmation />
      <InlineConfirmation />
      <InlineActionReview />
      <InlineQuestion />
    </div>
  );
}
