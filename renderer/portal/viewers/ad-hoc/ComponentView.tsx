/*
 * Runs a single component of an analysis as a dashboard that fills its element. The element is
 * measured first, and the size and widget together give the config; until there is a size, nothing
 * runs. Later sizes produce new configs, which the running dashboard takes over without being
 * started again.
 */
import { Result } from 'antd';
import { useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DashboardConfig } from '../../../contracts/dashboard';
import { asDashboard, type Size } from '../../../dashboard/adhoc/chart/asDashboard';
import { widgetOfPage } from '../../../dashboard/adhoc/chart/component';
import { withWideColumns } from '../../../dashboard/phone/phonePage';
import { LMChartShow } from '../LMChartShow';
import { useRunning } from './useRunning';
import type { PageViewProps } from './views';

/** A component of an analysis, as large as its place. */
export default function ComponentView({ page, pages: _pages, dataSets, ...props }: PageViewProps<'component'>) {
  const { isPhone } = props;
  const { t } = useTranslation('components/viewer');
  const place = useRef<HTMLDivElement>(null);
  const [size, setSize] = useState<Size>();
  useLayoutEffect(() => {
    const element = place.current!;
    const measure = () => {
      // A hidden element measures 0 by 0. The last real size is kept then, so the dashboard isn't
      // squeezed to nothing.
      const { clientWidth: width, clientHeight: height } = element;
      if (width && height) setSize({ width, height });
    };
    // Measured at once in the layout effect, so the first size is known before the browser paints;
    // the observer reports later changes.
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  const { binding, widget } = useMemo(() => widgetOfPage(page, dataSets), [page, dataSets]);
  const config = useMemo(
    () => size && asDashboard(isPhone ? withWideColumns(widget) : widget, size),
    [widget, size, isPhone],
  );
  // Its author is asked for fields; readers have none to give.
  const lack = binding.error && binding.fieldNames.length === 0 ? t('meiyouneirong') : binding.error;
  return (
    <div ref={place} className="yqt-viewer-main">
      {lack && <Result icon={null} subTitle={lack} />}
      {!lack && config && <Running {...props} config={config} name={page.name} />}
    </div>
  );
}

interface RunningProps extends Omit<PageViewProps<'component'>, 'page' | 'pages' | 'dataSets'> {
  config: DashboardConfig;
  name: string;
}

/**
 * Split off because useRunning needs a config from its first call, and there is none before
 * measuring. The key is always empty, so a resize from 800 to 600 pixels updates the dashboard
 * instead of starting another.
 */
function Running({ config, name, ...props }: RunningProps) {
  const { report, onCreated } = useRunning(config, '', name);
  return <LMChartShow {...props} report={report} onCreated={onCreated} disableQueryPlanPersistence />;
}
