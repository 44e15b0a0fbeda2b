/*
 * Shows a dashboard page of an analysis in its layout for computers or for phones. The width of
 * the window or the caller's `isPhone` decides which, and useRunning turns that layout into a
 * report and hands back the dashboard once created, which the export menu needs.
 */
import { useMemo, useSyncExternalStore } from 'react';
import type { DeviceMode } from '../../../contracts/workspace';
import { normalizeDashboardPage } from '../../../dashboard/adhoc/dashboards/pageConfig';
import { showTitleValues } from '../../../dashboard/adhoc/titles/showValues';
import { withWideColumns } from '../../../dashboard/phone/phonePage';
import { LMChartShow } from '../LMChartShow';
import { DashboardExportMenu } from './DashboardExportMenu';
import { useRunning } from './useRunning';
import type { PageViewProps } from './views';

/** Windows up to this width get the layout of phones. */
const phoneWindow = matchMedia('(width <= 768px)');

/**
 * Renders again when the media query flips, not on every resize: 768 pixels still count as a
 * phone, 769 don't.
 */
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
  // The hook comes first in the expression so that it is called on every render; after `isPhone
  // ||` it would be skipped for phones.
  const isNarrow = useIsPhoneWindow() || isPhone;
  const mode: DeviceMode = isNarrow ? 'mobile' : 'pc';
  const { pc, mobile } = useMemo(() => normalizeDashboardPage(page.config).deviceConfigs, [page.config]);
  const config = useMemo(
    () => (isNarrow ? { ...mobile, charts: mobile.charts.map(withWideColumns) } : pc),
    [pc, mobile, isNarrow],
  );
  // The mode is part of the key, so going from "p1 pc" to "p1 mobile" starts a new dashboard,
  // while a changed config within one mode only updates the running one.
  const { report, onCreated, dashboard } = useRunning(config, `${page.id} ${mode}`, page.name, showTitleValues);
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
      {permissions?.export !== false && (
        <DashboardExportMenu
          {...{ dashboard, pages, dataSets }}
          name={page.name}
          designed={isNarrow ? pc : undefined}
        />
      )}
    </div>
  );
}
