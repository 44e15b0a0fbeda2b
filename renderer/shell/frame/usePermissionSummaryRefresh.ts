import { useEffect } from 'react';
import { useLocation } from 'react-router';
import { refreshOldPermissionSummary } from '../core/permissionSummary';

/** Rights that an administrator changes reach the user with the next page, or when the window comes to the front again. */
export function usePermissionSummaryRefresh(): void {
  const { pathname } = useLocation();
  useEffect(() => refreshOldPermissionSummary(), [pathname]);
  useEffect(() => {
    const refresh = () => {
      if (document.visibilityState !== 'hidden') refreshOldPermissionSummary();
    };
    window.addEventListener('focus', refresh);
    document.addEventListener('visibilitychange', refresh);
    return () => {
      window.removeEventListener('focus', refresh);
      document.removeEventListener('visibilitychange', refresh);
    };
  }, []);
}
