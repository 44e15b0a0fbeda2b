import { useEffect } from 'react';
import { loadDashboardEngine } from '../../shell/ui/charts/loadChartEngine';
import { viewerOf } from '../../shell/ui/viewers';

/** Most reports are dashboards: their code comes while the user still looks for one, or its page waits for the server. */
export function useReadyDashboards(): void {
  useEffect(() => {
    const idle = requestIdleCallback(() => {
      void viewerOf('dashboard')?.().catch(() => {});
      void loadDashboardEngine().catch(() => {});
    });
    return () => cancelIdleCallback(idle);
  }, []);
}
