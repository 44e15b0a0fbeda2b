/** What the user may do with reports: the feature module of their kind decides. */
import { useCallback, useEffect } from 'react';
import { REPORT_RIGHTS } from '../contracts/reportRights';
import { addressQuery } from '../shell/core/addressQuery';
import { selectToken } from '../shell/core/auth';
import { useFeaturePermission } from '../shell/core/featurePermissions';
import { needPermissionSummary, usePermissionSummaryStatus } from '../shell/core/permissionSummary';
import { getShareUID } from '../shell/core/shareIdentity';
import { useAppStore } from '../shell/core/store';
import { type ViewedKind, type ViewerProps, viewedKind } from '../shell/ui/viewers';

type Rights = Partial<Record<ViewedKind, (typeof REPORT_RIGHTS)[keyof typeof REPORT_RIGHTS]>>;
const RIGHTS: Rights = REPORT_RIGHTS;
type ReportAction = keyof (typeof REPORT_RIGHTS)['dashboard'];
type Report = Parameters<typeof viewedKind>[0];

export function useReportRights() {
  const { hasFeature, hasAnyFeature } = useFeaturePermission();
  /** Without a kind: whether it may be done with any. */
  const mayDo = useCallback(
    (action: ReportAction, kind?: ViewedKind): boolean => {
      if (!kind) return hasAnyFeature(Object.values(REPORT_RIGHTS).map((rights) => rights[action]));
      const right = RIGHTS[kind]?.[action];
      return right !== undefined && hasFeature(right);
    },
    [hasFeature, hasAnyFeature],
  );
  return { mayDo };
}

/** Applications bring their readers' identity along, by which the server judges. */
const IDENTITY = ['uid', 'sid', '__code'];

/** Whether the user may open a report of this kind by its address. A shared link has rights of its own. */
export function useMayOpenReport(): (report: Report) => boolean {
  const { mayDo } = useReportRights();
  const isKnown = usePermissionSummaryStatus() === 'known';
  const isShared = useShare();
  return (report) => {
    if (!isKnown || isShared) return true;
    const query = addressQuery();
    return IDENTITY.some((name) => query.has(name)) || mayDo('see', viewedKind(report));
  };
}

/**
 * Whether the page is seen under a share, which has rights of its own. Elsewhere anybody can write one into the address:
 * whoever is logged in keeps his own rights there.
 */
function useShare(): boolean {
  const isLoggedIn = Boolean(useAppStore(selectToken));
  return getShareUID() !== '' && (!isLoggedIn || location.hash.startsWith('#/share'));
}

/**
 * What a viewer lets its reader do. Null: nobody knows yet; a window without the frame asks by itself. On a shared page
 * the share has decided.
 */
export function useViewerRights(): (report: Report) => ViewerProps['permissions'] | null {
  const { hasFeature } = useFeaturePermission();
  const status = usePermissionSummaryStatus();
  const isShared = useShare();
  useEffect(() => {
    if (!isShared && status === 'unknown') needPermissionSummary();
  }, [isShared, status]);
  return (report) => {
    if (isShared) return undefined;
    if (status === 'unknown') return null;
    const kind = viewedKind(report);
    return {
      export: hasFeature(REPORT_RIGHTS[kind].export),
      print: kind !== 'spreadsheet' || hasFeature('f_report_print'),
    };
  };
}
