import { useCallback, useSyncExternalStore } from 'react';
import { useChatContext } from '../core/ChatProvider';
import type { ChatState } from '../core/types';

const HIDDEN_PAGE_MS = 250;
const LEAST_PAUSE_MS = 30;

/**
 * The conversation for views that show its messages: at most every other frame, however fast an answer arrives, so that the
 * page has time for the user. A hidden page has no frames.
 */
export function useChatState(): ChatState {
  const { manager } = useChatContext();
  const subscribe = useCallback(
    (listener: () => void) => {
      let cancel: (() => void) | undefined;
      let last = 0;
      const tell = () => {
        const isEarly = performance.now() - last < LEAST_PAUSE_MS;
        cancel = isEarly ? atNextFrame(tell) : undefined;
        if (isEarly) return;
        last = performance.now();
        listener();
      };
      const stop = manager.subscribe(() => {
        cancel ??= atNextFrame(tell);
      });
      return () => {
        stop();
        cancel?.();
      };
    },
    [manager],
  );
  return useSyncExternalStore(subscribe, manager.getSnapshot);
}

export function atNextFrame(run: () => void): () => void {
  if (document.hidden) {
    const timer = setTimeout(run, HIDDEN_PAGE_MS);
    return () => clearTimeout(timer);
  }
  const frame = requestAnimationFrame(run);
  return () => cancelAnimationFrame(frame);
}
