/*
 * Shows the pages of an ad-hoc analysis, one at a time. The stored setting is normalised, its data
 * sets are brought up to date by useDataSets, and the pages are then adjusted to those data sets
 * before one is handed to the view of its kind. Views fetch rows through a single `widgetData`
 * object that lives as long as the workspace and reads the current pages and data sets from a ref.
 */
import { Result, Tabs } from 'antd';
import { Suspense, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { createWidgetData } from '../../../dashboard/adhoc/query/widgetData';
import { dataSetsOf } from '../../../dashboard/adhoc/workspace/dataSets';
import { isShownPage } from '../../../dashboard/adhoc/workspace/pages';
import { followPages, normalizeAdHocSetting } from '../../../dashboard/adhoc/workspace/setting';
import { biAdHocAnalysisData } from '../../../services/datasheet';
import { getShareUID } from '../../../shell/core/shareIdentity';
import { Loading } from '../../../shell/ui/page/Loading';
import type { ViewerProps } from '../../../shell/ui/viewers';
import { NWatermark } from '../../../shell/ui/watermark/NWatermark';
import { ReportView } from '../ReportView';
import { useWatermark } from '../useWatermark';
import { useDataSets } from './useDataSets';
import { viewOfKind } from './views';
import './adHoc.css';

/** The viewer of ad-hoc analyses: their pages as tabs, or the one that is asked for. */
export default function AdHocWorkspaceViewer({ id, record, ...props }: ViewerProps) {
  // The hooks of Workspace need a record, so it is a component of its own that is mounted only
  // when there is one.
  if (!record) return <ReportView id={id} {...props} />;
  return <Workspace id={id} record={record} {...props} />;
}

function Workspace({ id, record, pageId, ...props }: ViewerProps & Required<Pick<ViewerProps, 'record'>>) {
  const { t } = useTranslation('components/viewer');
  const watermark = useWatermark(record.watermark);
  // Memoised because the data sets and pages below are derived from this object; a new one on each
  // render would recompute them all.
  const setting = useMemo(() => normalizeAdHocSetting(record.setting), [record.setting]);
  const chosen = useMemo(() => dataSetsOf(setting), [setting]);
  const { dataSets, isLoading } = useDataSets(chosen);
  const pages = useMemo(() => followPages(setting.workspace.pages, dataSets), [setting, dataSets]);
  const [activeId, setActiveId] = useState(setting.workspace.activePageId);
  // Prepares the views of all page kinds ahead of a change of tab. A kind without a view is
  // skipped.
  useEffect(() => {
    for (const { pageKind } of setting.workspace.pages) viewOfKind(pageKind)?.prepare();
  }, [setting]);

  const latest = useRef({ pages, dataSets });
  // Without a dependency list this runs after every commit, and before passive effects, so queries
  // started in those see the pages and data sets just rendered.
  useLayoutEffect(() => {
    latest.current = { pages, dataSets };
  });
  // The initialiser runs once per mount, so views keep the same object while the getter supplies
  // what is current.
  const [widgetData] = useState(() =>
    createWidgetData(
      () => latest.current,
      (request) => biAdHocAnalysisData(request, getShareUID()),
    ),
  );

  // A requested page is shown even if isShownPage would leave it out. Pages of a kind without a
  // view are dropped in both cases.
  const shown = pages.filter((page) => (pageId ? page.id === pageId : isShownPage(page)) && viewOfKind(page.pageKind));
  // The first page steps in when the active id is not among those shown, for instance after its
  // page was dropped.
  const page = shown.find((one) => one.id === activeId) ?? shown[0];
  const View = page && viewOfKind(page.pageKind);
  return (
    <div className="yqt-viewer yqt-viewer-adhoc">
      {shown.length > 1 && (
        <Tabs
          size="small"
          activeKey={page?.id}
          items={shown.map((one) => ({ key: one.id, label: one.name }))}
          onChange={setActiveId}
        />
      )}
      <div className="yqt-viewer-page">
        <Suspense fallback={<Loading loading />}>
          {isLoading && <Loading loading />}
          {!isLoading && page && View && (
            <View key={page.id} {...{ id, page, pages, dataSets, widgetData }} {...props} />
          )}
          {!page && <Result status="info" title={t(pageId ? 'yemianyishanchu' : 'meiyouyemian')} />}
        </Suspense>
      </div>
      {watermark.watermarkEnabled && <NWatermark config={watermark} />}
    </div>
  );
}
