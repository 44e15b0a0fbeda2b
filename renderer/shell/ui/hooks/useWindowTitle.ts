import { useEffect } from 'react';
import { desktopBridge } from '../../core/bridge';

/** Names the window after what it shows. The main window keeps its own name. */
export function useWindowTitle(title: string | undefined): void {
  useEffect(() => {
    if (!title || desktopBridge()?.window.kind === 'main') return undefined;
    const before = document.title;
    document.title = title;
    return () => {
      document.title = before;
    };
  }, [title]);
}
