import { useCallback, useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import type { Dashboard, DashboardConfig } from '../../../contracts/dashboard';
import type { DeviceMode } from '../../../contracts/workspace';
import { normalizeDashboardPage } from '../../../dashboard/adhoc/dashboards/pageConfig';
import { showTitleValues } from '../../../dashboard/adhoc/titles/showValues';
import { LMChartShow } from '../LMChartShow';
import { DashboardExportMenu } from './DashboardExportMenu';
import type { PageViewProps } from './views';

const DASHBOARD = 3;
/** Windows up to this width get the layout of phones. */
const phoneWindow = matchMedia('(width <= 768px)');

const useIsPhoneWindow = () =>
  useSyncExternalStore(
    (changed) => {
      phoneWindow.addEventListener('change', changed);
      return () => phoneWindow.removeEventListener('change', changed);
    },
    () => phoneWindow.matches,
  );

/** A dashboard of an analysis, as large as its place. */
export default function DashboardPage(props: PageViewProps<'dashboard'>) {
  const { page, pages, dataSets, isPhone = false, permissions, ...own } = props;
  const isNarrow = useIsPhoneWindow() || isPhone;
  const mode: DeviceMode = isNarrow ? 'mobile' : 'pc';
  const config = useMemo(() => normalizeDashboardPage(page.config).deviceConfigs[mode], [page.config, mode]);
  const { report, onCreated, dashboard } = useRunning(config, `${page.id} ${mode}`, page.name);
  return (
    <div className="yqt-viewer-main">
      <LMChartShow
        {...own}
        report={report}
        permissions={permissions}
        isPhone={mode === 'mobile'}
        onCreated={onCreated}
        disableQueryPlanPersistence
      />
      {permissions?.export !== false && <DashboardExportMenu {...{ dashboard, pages, dataSets }} name={page.name} />}
    </div>
  );
}

/** Only another page or device starts another dashboard. One that runs follows its record. */
function useRunning(config: DashboardConfig, key: string, name: string) {
  const [last, setLast] = useState(() => ({ key, report: { type: DASHBOARD, name, setting: config } }));
  const current = last.key === key ? last : { key, report: { type: DASHBOARD, name, setting: config } };
  if (current !== last) setLast(current);
  const { report } = current;
  const [dashboard, setDashboard] = useState<Dashboard>();
  const shown = useRef<DashboardConfig>(undefined);
  const onCreated = useCallback(
    (created: Dashboard) => {
      shown.current = report.setting;
      setDashboard(created);
      showTitleValues(created);
      return () => setDashboard(undefined);
    },
    [report],
  );
  useEffect(() => {
    if (!dashboard || shown.current === config) return;
    shown.current = config;
    dashboard.update(config);
  }, [dashboard, config]);
  return { report, onCreated, dashboard };
}
