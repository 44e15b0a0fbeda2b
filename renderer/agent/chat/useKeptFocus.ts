import { type RefObject, useEffect } from 'react';

/** The keyboard's place is never lost: when the element that had it goes, `fallback` takes it. */
export function useKeptFocus(area: RefObject<HTMLElement | null>, fallback: () => void): void {
  useEffect(() => {
    const element = area.current;
    if (!element) return;
    let last: Element | null = null;
    const note = ({ target }: FocusEvent) => {
      last = target instanceof Element && element.contains(target) ? target : null;
    };
    const keep = new MutationObserver(() => {
      if (!last || last.isConnected || (document.activeElement && document.activeElement !== document.body)) return;
      last = null;
      fallback();
    });
    document.addEventListener('focusin', note);
    keep.observe(element, { childList: true, subtree: true });
    return () => {
      document.removeEventListener('focusin', note);
      keep.disconnect();
    };
  }, [area, fallback]);
}
