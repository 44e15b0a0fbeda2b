/** What the user may do with reports: the feature module of their kind decides. */
import { useCallback } from 'react';
import { useFeaturePermission } from '../shell/core/featurePermissions';
import { getShareUID } from '../shell/core/shareIdentity';
import { type ViewedKind, type ViewerProps, viewedKind } from '../shell/ui/viewers';

/** The features of a module end on the action: "f_dashboard_edit". */
const MODULES: Partial<Record<ViewedKind, string>> = {
  dashboard: 'f_dashboard',
  adHoc: 'f_adhoc',
  spreadsheet: 'f_report',
  html: 'f_document',
};

export type ReportAction = 'add' | 'edit' | 'del' | 'share' | 'publish' | 'export';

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
  /** For a viewer. On a shared page the share has decided, and nobody is logged in. */
  const permissionsOf = useCallback(
    (report: Parameters<typeof viewedKind>[0]): ViewerProps['permissions'] => {
      if (getShareUID()) return undefined;
      const kind = viewedKind(report);
      return { export: mayDo('export', kind), print: kind !== 'spreadsheet' || hasFeature('f_report_print') };
    },
    [mayDo, hasFeature],
  );
  return { mayDo, permissionsOf };
}
