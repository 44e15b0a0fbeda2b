import { Result } from 'antd';
import { useLayoutEffect, useMemo, useRef, useState } from 'react';
import { asDashboard, type Size } from '../../../dashboard/adhoc/chart/asDashboard';
import { widgetOfPage } from '../../../dashboard/adhoc/chart/component';
import { LMChartShow } from '../LMChartShow';
import type { PageViewProps } from './views';

const DASHBOARD = 3;

/** A component of an analysis, as large as its place. */
export default function ComponentView({ page, pages: _pages, dataSets, ...props }: PageViewProps<'component'>) {
  const place = useRef<HTMLDivElement>(null);
  const [size, setSize] = useState<Size>();
  useLayoutEffect(() => {
    const { clientWidth: width, clientHeight: height } = place.current!;
    setSize({ width: width || 1200, height: height || 600 });
  }, []);
  const { binding, widget } = useMemo(() => widgetOfPage(page, dataSets), [page, dataSets]);
  const report = useMemo(
    () => size && { type: DASHBOARD, name: page.name, setting: asDashboard(widget, size) },
    [page.name, widget, size],
  );
  return (
    <div ref={place} className="yqt-viewer-main">
      {binding.error && <Result icon={null} subTitle={binding.error} />}
      {!binding.error && report && <LMChartShow {...props} report={report} disableQueryPlanPersistence />}
    </div>
  );
}
