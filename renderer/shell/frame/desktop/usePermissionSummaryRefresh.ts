import { useEffect } from 'react';
import { refreshPermissionSummary } from '../../core/permissionSummary';

const FOCUS_REFRESH_INTERVAL_MS = 30_000;

/** Rights that an administrator changes reach the user when the window comes to the front again. */
export function usePermissionSummaryRefresh(): void {
  useEffect(() => {
    let readAt = Date.now();
    const refresh = () => {
      if (document.visibilityState === 'hidden' || Date.now() - readAt < FOCUS_REFRESH_INTERVAL_MS) return;
      readAt = Date.now();
      void refreshPermissionSummary();
    };
    window.addEventListener('focus', refresh);
    document.addEventListener('visibilitychange', refresh);
    return () => {
      window.removeEventListener('focus', refresh);
      document.removeEventListener('visibilitychange', refresh);
    };
  }, []);
}
