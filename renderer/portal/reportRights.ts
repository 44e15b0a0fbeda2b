/** What the user may do with reports: the feature module of their kind decides. */
import { useCallback, useEffect } from 'react';
import { useFeaturePermission } from '../shell/core/featurePermissions';
import { refreshPermissionSummary, usePermissionSummaryStatus } from '../shell/core/permissionSummary';
import { getShareUID } from '../shell/core/shareIdentity';
import { type ViewedKind, type ViewerProps, viewedKind } from '../shell/ui/viewers';

/** The features of a module end on the action: "f_dashboard_edit". */
const MODULES: Partial<Record<ViewedKind, string>> = {
  dashboard: 'f_dashboard',
  adHoc: 'f_adhoc',
  spreadsheet: 'f_report',
  html: 'f_document',
};

type ReportAction = 'add' | 'edit' | 'del' | 'share' | 'publish' | 'export';
type Report = Parameters<typeof viewedKind>[0];

export function useReportRights() {
  const { hasFeature, hasAnyFeature } = useFeaturePermission();
  /** Without a kind: whether it may be done with any. */
  const mayDo = useCallback(
    (action: ReportAction, kind?: ViewedKind): boolean => {
      if (!kind) return hasAnyFeature(Object.values(MODULES).map((module) => `${module}_${action}`));
      return MODULES[kind] !== undefined && hasFeature(`${MODULES[kind]}_${action}`);
    },
    [hasFeature, hasAnyFeature],
  );
  return { mayDo };
}

/**
 * What a viewer lets its reader do. Null: nobody knows yet; a window without the frame asks by itself. On a shared page
 * the share has decided, and nobody is logged in.
 */
export function useViewerRights(): (report: Report) => ViewerProps['permissions'] | null {
  const { hasFeature, loading } = useFeaturePermission();
  const status = usePermissionSummaryStatus();
  const isShared = getShareUID() !== '';
  useEffect(() => {
    if (!isShared && !loading && status === 'unknown') void refreshPermissionSummary();
  }, [isShared, loading, status]);
  return (report) => {
    if (isShared) return undefined;
    if (status === 'unknown') return null;
    const kind = viewedKind(report);
    return {
      export: hasFeature(`${MODULES[kind]}_export`),
      print: kind !== 'spreadsheet' || hasFeature('f_report_print'),
    };
  };
}
