import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Dashboard, RuntimeOptions } from '../../contracts/dashboard';
import type { ReportRecord } from '../../services/bi';
import { biDataConfigWithData } from '../../services/datasheet';
import { auth, fetchUserProfile } from '../../shell/core/auth';
import { onBackOnline } from '../../shell/core/networkStatus';
import { getShareUID } from '../../shell/core/shareIdentity';
import { loadDashboardEngine } from '../../shell/ui/charts/loadChartEngine';
import { Loading } from '../../shell/ui/page/Loading';
import { type ViewerProps, viewedKind } from '../../shell/ui/viewers';
import { takeInstance } from './takeInstance';

export interface DashboardHostProps extends Pick<ViewerProps, 'query' | 'permissions' | 'isPhone'> {
  report: Pick<ReportRecord, 'type' | 'setting' | 'analysis_mode'> & { name?: string };
  /** Answers for widgets whose rows belong to no dataset of the dashboard. It stays the same while the dashboard runs. */
  widgetData?: RuntimeOptions['widgetData'];
  /** Opens what a click in the dashboard leads to. */
  openAddress?: RuntimeOptions['openAddress'];
  /** Hears of each dashboard before its first load, to listen to it. What it returns runs at its end. */
  onCreated?(dashboard: Dashboard): (() => void) | undefined;
}

/** The type of dashboards that were designed for phones alone. */
const PHONE = 2;

/** Creates the dashboard of a report, and ends it. */
export function DashboardHost(props: DashboardHostProps) {
  const { report, widgetData, query, permissions, isPhone, openAddress, onCreated } = props;
  const box = useRef<HTMLDivElement>(null);
  const host = useRef({ openAddress, onCreated });
  useEffect(() => {
    host.current = { openAddress, onCreated };
  });
  const [failure, setFailure] = useState<{ error: unknown }>();
  const [isReady, setReady] = useState(false);
  const rights = JSON.stringify(permissions);
  const address = JSON.stringify(query);
  const { language } = useTranslation().i18n; // what runs keeps its texts

  useEffect(() => {
    const element = box.current;
    if (!element) return undefined;
    let end: (() => void) | undefined;
    const gone = new AbortController();

    async function create(place: HTMLDivElement): Promise<void> {
      const [{ LMDashboard, createOnPhone, readSetting }] = await Promise.all([
        loadDashboardEngine(),
        fetchUserProfile(),
      ]);
      if (gone.signal.aborted) return;
      const config = readSetting(structuredClone(report.setting));
      // A page for phones keeps its width on a desk: stretched, its texts would cover each other.
      place.style.maxWidth = !isPhone && Number(report.type) === PHONE ? `${config.canvas.width}px` : '';
      const options: RuntimeOptions = {
        staticPath: '/static',
        downloadFileName: report.name,
        biDataConfigWithData: (request) => biDataConfigWithData(request, getShareUID(), gone.signal),
        user: auth.get().userProfile,
        permissions: rights && JSON.parse(rights),
        widgetData,
        openAddress: (...target) => host.current.openAddress?.(...target),
      };
      const page = {
        ...config,
        reportType: report.type,
        previewType: isPhone ? 'app' : 'pc',
        allQuery: address ? JSON.parse(address) : {},
      };
      // Analyses have pages of their own for phones.
      const make = isPhone && viewedKind(report) === 'dashboard' ? createOnPhone : LMDashboard.create;
      const dashboard: Dashboard = make(place, page, { options });
      const release = host.current.onCreated?.(dashboard);
      const leave = takeInstance(place, dashboard);
      const stopWaiting = onBackOnline(() => dashboard.readLost());
      end = () => {
        stopWaiting();
        release?.();
        leave();
        dashboard.destroy();
      };
      setReady(true);
      await dashboard.updateData(config.data.dataConfig);
    }

    create(element).catch((error) => {
      if (!gone.signal.aborted) setFailure({ error });
    });
    return () => {
      gone.abort();
      setReady(false);
      end?.();
    };
  }, [report, widgetData, rights, address, isPhone, language]);

  if (failure) throw failure.error;
  return (
    <div className="yqt-viewer-dashboard">
      <div ref={box} />
      {!isReady && <Loading loading minHeight={0} />}
    </div>
  );
}
