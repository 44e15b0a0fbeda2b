import { type RefObject, useEffect } from 'react';

/**
 * The keyboard's place is never lost. When the element that had it goes, and nothing else takes its place, `fallback` does;
 * when a dialog goes, the focus returns from there. It watches over all that belongs to the chat around `view`.
 */
export function useKeptFocus(view: RefObject<HTMLElement | null>, fallback: () => void): void {
  useEffect(() => {
    const chat = view.current?.closest('.chat-sdk-root') ?? view.current;
    if (!chat) return;
    let last: HTMLElement | null = null;
    const note = ({ target }: FocusEvent) => {
      if (target instanceof HTMLElement && chat.contains(target)) last = target;
    };
    // Who presses where nothing takes the focus, to select a text for instance, wants none.
    const forget = () => {
      last = null;
    };
    const restore = () => {
      if (!last || document.activeElement !== document.body) return;
      if (last.isConnected) return last.focus();
      forget();
      fallback();
    };
    const watch = new MutationObserver((changes) => {
      const hasDialogGone = changes.some(({ target, removedNodes }) => target === document.body && removedNodes.length);
      if (hasDialogGone || !last?.isConnected) requestAnimationFrame(restore);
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
