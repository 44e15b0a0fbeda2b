import { type RefObject, useEffect, useRef } from 'react';
import { useLocation } from 'react-router';

/**
 * Whoever goes to another page by keyboard goes on at its heading: what had the focus is gone with the last page, and the next
 * Tab would begin at the top of the window.
 */
export function useFocusOnPage(page: RefObject<HTMLElement | null>): void {
  const { pathname } = useLocation();
  const isByKeyboard = useRef(false);
  useEffect(() => {
    const note = ({ type }: Event) => {
      isByKeyboard.current = type === 'keydown';
    };
    window.addEventListener('keydown', note, true);
    window.addEventListener('pointerdown', note, true);
    return () => {
      window.removeEventListener('keydown', note, true);
      window.removeEventListener('pointerdown', note, true);
    };
  }, []);

  useEffect(() => {
    const element = page.current;
    if (!element || !isByKeyboard.current) return undefined;
    const takeFocus = () => {
      const heading = element.querySelector<HTMLElement>('h1, h2');
      if (!heading) return;
      watch.disconnect();
      if (document.activeElement !== document.body) return;
      heading.tabIndex = -1;
      heading.focus({ preventScroll: true });
    };
    const watch = new MutationObserver(takeFocus);
    watch.observe(element, { childList: true, subtree: true });
    takeFocus();
    return () => watch.disconnect();
  }, [pathname, page]);
}
