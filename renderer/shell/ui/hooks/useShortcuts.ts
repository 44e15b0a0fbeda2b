import { useEffect, useRef } from 'react';
import { areKeysAtRest } from '../../../platform/keysAtRest';

/**
 * The keys of a page. `shortcutOf` says what a key does there, if anything; `ownKeys` selects the parts of the page that
 * have keys of their own.
 */
export function useShortcuts(shortcutOf: (event: KeyboardEvent) => (() => void) | undefined, ownKeys?: string): void {
  const latest = useRef(shortcutOf);
  useEffect(() => {
    latest.current = shortcutOf;
  });
  useEffect(() => {
    function pressed(event: KeyboardEvent) {
      const run = areKeysAtRest(event, ownKeys) ? undefined : latest.current(event);
      if (!run) return;
      event.preventDefault();
      run();
    }
    window.addEventListener('keydown', pressed);
    return () => window.removeEventListener('keydown', pressed);
  }, [ownKeys]);
}
