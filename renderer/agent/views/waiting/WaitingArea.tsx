/*
 * Puts the four kinds of waiting panels into one container and watches its DOM. When a card is
 * added or removed, a counter goes up and reaches the cards through `CardsMoved`, which makes
 * their buttons wait again. When the focused element went away with its panel, the same observer
 * moves the focus to the next usable control.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { InlineActionReview } from './InlineActionReview';
import { InlineConfirmation } from './InlineConfirmation';
import { InlineLocalToolConfirmation } from './InlineLocalToolConfirmation';
import { InlineQuestion } from './InlineQuestion';
import { CardsMoved } from './WaitingCard';
import './waiting.css';

const CARD = '.chat-sdk-waiting-card';
const holdsCard = (node: Node) => node instanceof Element && (node.matches(CARD) || node.querySelector(CARD) !== null);

/** Everything in the conversation that waits for the user. */
export function WaitingArea() {
  const area = useRef<HTMLDivElement>(null);
  const [moved, setMoved] = useState(0);

  // A panel that leaves must not take the keyboard's place with it.
  useLayoutEffect(() => {
    const element = area.current;
    if (!element) return;
    let hadFocus = false;
    const note = ({ target }: Event) => {
      // Removing a focused element sends no `focusin`, so this is still true when the observer
      // runs and finds that the focus has fallen back to the body.
      hadFocus = element.contains(target as Node);
    };
    const keep = new MutationObserver((changes) => {
      if (changes.some((change) => [...change.addedNodes, ...change.removedNodes].some(holdsCard))) {
        flushSync(() => setMoved((times) => times + 1)); // a click may be next
      }
      if (!hadFocus || (document.activeElement && document.activeElement !== document.body)) return;
      // With no enabled control left the container takes the focus itself, which its `tabIndex` of
      // -1 allows.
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
      <CardsMoved value={moved}>
        <InlineLocalToolConfirmation />
        <InlineConfirmation />
        <InlineActionReview />
        <InlineQuestion />
      </CardsMoved>
    </div>
  );
}
