import { useCallback, useSyncExternalStore } from 'react';
import { useChatContext } from '../core/ChatProvider';
import type { ChatState } from '../core/types';

const HIDDEN_PAGE_MS = 250;

/**
 * The conversation for views that show its messages: at most once a frame, however fast an answer arrives. A hidden page has
 * no frames.
 */
export function useChatState(): ChatState {
  const { manager } = useChatContext();
  const subscribe = useCallback(
    (listener: () => void) => {
      let cancel: (() => void) | undefined;
      const tell = () => {
        cancel = undefined;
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

function atNextFrame(run: () => void): () => void {
  if (document.hidden) {
    const timer = setTimeout(run, HIDDEN_PAGE_MS);
    return () => clearTimeout(timer);
  }
  const frame = requestAnimationFrame(run);
  return () => cancelAnimationFrame(frame);
}
