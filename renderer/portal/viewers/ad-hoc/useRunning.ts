import { useCallback, useEffect, useRef, useState } from 'react';
import type { Dashboard, DashboardConfig } from '../../../contracts/dashboard';

/** A dashboard of an analysis. */
const KIND = { type: 3, analysis_mode: 'ad_hoc' };

/**
 * The report that a dashboard shows. Only another `key` starts another dashboard; one that runs follows its record.
 * `onStart` sees each that has started.
 */
export function useRunning(
  config: DashboardConfig,
  key: string,
  name: string,
  onStart?: (dashboard: Dashboard) => void,
) {
  const [last, setLast] = useState(() => ({ key, report: { ...KIND, name, setting: config } }));
  const current = last.key === key ? last : { key, report: { ...KIND, name, setting: config } };
  if (current !== last) setLast(current);
  const { report } = current;
  const [dashboard, setDashboard] = useState<Dashboard>();
  const shown = useRef<DashboardConfig>(undefined);
  const onCreated = useCallback(
    (created: Dashboard) => {
      shown.current = report.setting;
      setDashboard(created);
      onStart?.(created);
      return () => setDashboard(undefined);
    },
    [report, onStart],
  );
  useEffect(() => {
    if (!dashboard || shown.current === config) return;
    shown.current = config;
    dashboard.update(config);
  }, [dashboard, config]);
  return { report, onCreated, dashboard };
}
