import { useRef } from 'react';

/**
 * Sends changes of an order one after the other: each counts on those before it. The list is read again after the last one,
 * so that nothing jumps back meanwhile.
 */
export function useInTurn(reload: () => Promise<void>) {
  const last = useRef<Promise<unknown>>(Promise.resolve());
  return async (change: () => Promise<unknown>): Promise<void> => {
    const own = last.current.then(change).catch(() => {}); // the HTTP client has told the user why
    last.current = own;
    await own;
    if (last.current === own) await reload();
  };
}
