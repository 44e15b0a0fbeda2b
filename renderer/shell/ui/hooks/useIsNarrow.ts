import { useSyncExternalStore } from 'react';

function followWidth(changed: () => void): () => void {
  window.addEventListener('resize', changed);
  return () => window.removeEventListener('resize', changed);
}

/** Whether the window is narrower than so many pixels. */
export const useIsNarrow = (width: number): boolean => useSyncExternalStore(followWidth, () => innerWidth < width);
