/*
 * Draws one widget in a dashboard engine that is loaded on demand, at the size of its place. One
 * effect creates the engine's dashboard for the current language and destroys it again; another
 * hands it the widget and the measured size whenever these change. Requests for data read the page
 * and the data sets from a ref, so a change of these needs no new dashboard. A parent reaches the
 * drawn chart through the handle, which gives one only while the preview is shown.
 */
import { Result } from 'antd';
import { type Ref, useEffect, useEffectEvent, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { LMChart } from '../../../../../charts/core/LMChart';
import type { Dashboard } from '../../../../../contracts/dashboard';
import type { ChartOptionV2, Id } from '../../../../../contracts/widget';
import type { AdHocDataSet } from '../../../../../contracts/workspace';
import type { PlainRecord } from '../../../../../kernel/records';
import { biAdHocAnalysisData } from '../../../../../services/datasheet';
import { onBackOnline } from '../../../../../shell/core/networkStatus';
import { getShareUID } from '../../../../../shell/core/shareIdentity';
import { loadDashboardEngine } from '../../../../../shell/ui/charts/loadChartEngine';
import { Loading } from '../../../../../shell/ui/page/Loading';
import { asDashboard, type Size } from '../../../chart/asDashboard';
import type { ComponentPage } from '../../../chart/component';
import { createWidgetData } from '../../../query/widgetData';

export interface PreviewHandle {
  /** The widget that is drawn; none while nothing is. */
  widget(): LMChart | undefined;
  element: HTMLElement | null;
}

interface PreviewProps {
  page: ComponentPage;
  widget: ChartOptionV2;
  /** Why it can't be asked; empty when it can. */
  error: string;
  dataSets: readonly AdHocDataSet[];
  isLoading: boolean;
  /** Hears how wide the columns of a table were dragged. */
  onColumns(basic: PlainRecord): void;
  ref?: Ref<PreviewHandle>;
}

/** The component as large as its place: a dashboard of one widget, which follows each change of the page. */
export function Preview({ page, widget, error: reason, dataSets, isLoading, onColumns, ref }: PreviewProps) {
  const place = useRef<HTMLDivElement>(null);
  const dashboard = useRef<Dashboard>(undefined);
  const [isReady, setReady] = useState(false);
  const size = useSize(place);
  // While loading, a reason is held back, so the message and the spinner don't stand over each
  // other.
  const error = isLoading ? '' : reason;
  const isShown = !isLoading && !error && size !== undefined;

  /** What the widget asks for is said when it asks. */
  const workspace = useRef({ pages: [page], dataSets });
  // Layout effects run before the passive effects of the same commit, so the update further down
  // already finds the new page here when the widget asks for its data.
  useLayoutEffect(() => {
    workspace.current = { pages: [page], dataSets };
  });
  const keep = useEffectEvent(onColumns);
  const create = useEffectEvent(async (host: HTMLElement, isGone: () => boolean) => {
    const { LMDashboard } = await loadDashboardEngine();
    // Loading can outlast the component or its language. Without this check a dashboard would be
    // made after the cleanup has run, and nothing would destroy it.
    if (isGone()) return;
    const widgetData = createWidgetData(
      () => workspace.current,
      (request) => biAdHocAnalysisData(request, getShareUID()),
    );
    const options = { staticPath: '/static', widgetData, keepColumns: (_id: Id, basic: PlainRecord) => keep(basic) };
    dashboard.current = LMDashboard.create(host, {}, { options });
    setReady(true);
  });
  const { language } = useTranslation().i18n; // what runs keeps its texts
  useEffect(() => {
    if (!language) return undefined;
    let isGone = false;
    // The host is rendered in every state, at most hidden, so the ref is set by now.
    void create(place.current!, () => isGone);
    const stop = onBackOnline(() => dashboard.current?.readLost());
    return () => {
      isGone = true;
      stop();
      dashboard.current?.destroy();
      dashboard.current = undefined;
      // Without this the next dashboard would find the flag still true, its own setReady would
      // change nothing, and the effect that draws would not run for it.
      setReady(false);
    };
  }, [language]);

  useEffect(() => {
    if (isReady && isShown) dashboard.current?.update(asDashboard(widget, size));
  }, [isReady, isShown, widget, size]);

  useImperativeHandle(ref, () => ({
    // The handle is made anew after each render, as it has no list of dependencies, so it knows
    // the current page and state.
    widget: () => (isShown ? (dashboard.current?.charts[page.id] as LMChart | undefined) : undefined),
    element: place.current,
  }));

  return (
    <div className="yqt-adhoc-preview">
      <div ref={place} style={{ visibility: isShown ? undefined : 'hidden' }} />
      {error && <Result icon={null} subTitle={error} />}
      {(isLoading || !isReady) && <Loading loading minHeight={0} />}
    </div>
  );
}

/** The size of an element in whole pixels, once it has one. */
function useSize(element: React.RefObject<HTMLElement | null>): Size | undefined {
  const [size, setSize] = useState<Size>();
  useEffect(() => {
    const observer = new ResizeObserver(([entry]) => {
      const width = Math.floor(entry!.contentRect.width);
      const height = Math.floor(entry!.contentRect.height);
      // A place that is not laid out measures 0 by 0; the last real size then stays. 640.7 by
      // 300.2 becomes 640 by 300, and a later 640.9 by 300.4 keeps the same object, so nothing is
      // drawn again.
      if (width > 0 && height > 0)
        setSize((last) => (last?.width === width && last.height === height ? last : { width, height }));
    });
    observer.observe(element.current!);
    return () => observer.disconnect();
  }, [element]);
  return size;
}
