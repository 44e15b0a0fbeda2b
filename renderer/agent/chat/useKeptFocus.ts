import { type RefObject, useEffect } from 'react';

/**
 * The keyboard's place is never lost: when the element that had it goes, also behind an open dialog, and nothing else takes
 * its place, `fallback` does. It watches over all that belongs to the chat around `view`.
 */
export function useKeptFocus(view: RefObject<HTMLElement | null>, fallback: () => void): void {
  useEffect(() => {
    const chat = view.current?.closest('.chat-sdk-root') ?? view.current;
    if (!chat) return;
    let last: Element | null = null;
    const note = ({ target }: FocusEvent) => {
      if (target instanceof Element && chat.contains(target)) last = target;
    };
    // Who presses where nothing takes the focus, to select a text for instance, wants none.
    const forget = () => {
      last = null;
    };
    const check = () => {
      if (!last || last.isConnected || document.activeElement !== document.body) return;
      forget();
      fallback();
    };
    const watch = new MutationObserver(() => {
      if (last && !last.isConnected) requestAnimationFrame(check);
    });
    document.addEventListener('focusin', note);
    chat.addEventListener('pointerdown', forget);
    watch.observe(chat, { childList: true, subtree: true });
    watch.observe(document.body, { childList: true }); // dialogs come and go there
    return () => {
      document.removeEventListener('focusin', note);
      chat.removeEventListener('pointerdown', forget);
      watch.disconnect();
    };
  }, [view, fallback]);
}
