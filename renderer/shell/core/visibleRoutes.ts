/** The routes that the logged-in user may see: sidebar and section menus are made of them. */
import { useCallback, useEffect, useMemo } from 'react';
import { matchRoutes, type RouteObject } from 'react-router';
import { fetchUserProfile, selectToken, selectUserProfile } from './auth';
import { useFeaturePermission } from './featurePermissions';
import { usePermissionSummaryStatus } from './permissionSummary';
import { filterRouter, flattenShellRoutes, meetsRules } from './routeFilter';
import { type AppRoute, getRoutes } from './routes';
import { storage } from './storage';
import { useAppStore } from './store';

const ANALYSIS_USER = 2;

/** The data portal is there for analysis users. */
export function useDataPortalVisibility() {
  const loginToken = useAppStore(selectToken);
  const profile = useAppStore(selectUserProfile);
  const token = storage.get('token') ?? undefined;
  useEffect(() => {
    if (token) void fetchUserProfile();
  }, [token, loginToken, profile]);
  const yqtType = typeof profile?.yqt_type === 'number' ? profile.yqt_type : undefined;
  return { visible: yqtType === ANALYSIS_USER, checked: !!profile || !token, loading: !!token && !profile, yqtType };
}

export function useVisibleRouters() {
  const { loading, hasAnyFeature, hasAllFeatures } = useFeaturePermission();
  const isKnown = usePermissionSummaryStatus() === 'known';
  const { visible, checked, loading: dataPortalLoading, yqtType } = useDataPortalVisibility();
  const ready = (isKnown || !loading) && checked;
  const permissionsRouter = useMemo(
    () => flattenShellRoutes(filterRouter(withoutWrappers(getRoutes()), hasAnyFeature, hasAllFeatures)),
    [hasAnyFeature, hasAllFeatures],
  );
  const visibleRouters = useMemo(
    () => (!ready || visible ? permissionsRouter : permissionsRouter.flatMap(withoutPortalPages)),
    [permissionsRouter, ready, visible],
  );
  return {
    visibleRouters,
    permissionsRouter,
    ready,
    dataPortalChecked: checked,
    dataPortalLoading,
    dataPortalVisible: visible,
    yqtType,
  };
}

/** Whether the user may open the page at an address, by the rights of its route and of those around it. */
export function useMayOpen(): (path: string) => boolean {
  const { hasAnyFeature, hasAllFeatures } = useFeaturePermission();
  return useCallback(
    (path) =>
      (matchRoutes(getRoutes() as RouteObject[], path) ?? []).every(({ route }) => {
        const { requiredPermissions = [], requiredPermissionRules = [] } = (route as AppRoute).meta ?? {};
        return meetsRules(requiredPermissions, requiredPermissionRules, hasAnyFeature, hasAllFeatures);
      }),
    [hasAnyFeature, hasAllFeatures],
  );
}

/** Title bar and login gate wrap all pages and have no path: the routes inside them are the window's own. */
function withoutWrappers(routes: AppRoute[]): AppRoute[] {
  return routes.flatMap((route) =>
    route.path === undefined && !route.index && !route.meta && route.children
      ? withoutWrappers(route.children)
      : [route],
  );
}

/** A section that has nothing else goes too. */
function withoutPortalPages(route: AppRoute): AppRoute[] {
  if (!route.children?.some(({ meta }) => meta?.requireDataPortal)) return [route];
  const children = route.children.filter(({ meta }) => !meta?.requireDataPortal);
  return children.every(({ index }) => index) ? [] : [{ ...route, children }];
}
