/**
 * Parts of pages, and whole pages, for those who hold the right.
 *
 *   <AuthWrapper permission={PERMISSIONS.m_user.f_user_edit}>{editButton}</AuthWrapper>
 */
import { lazy, type PropsWithChildren, type ReactNode } from 'react';
import { Outlet } from 'react-router';
import { useFeaturePermission } from './featurePermissions';
import type { AppRoute, RouteMeta } from './routes';

interface AuthWrapperProps {
  permission?: string;
  /** Any of them. */
  permissions?: string[];
  /** All of them. */
  allPermissions?: string[];
  fallback?: ReactNode;
}

/** The first of the three that is given decides. */
export function AuthWrapper(props: PropsWithChildren<AuthWrapperProps>) {
  const { permission, permissions, allPermissions, fallback = null, children } = props;
  const { hasFeature, hasAnyFeature, hasAllFeatures } = useFeaturePermission();
  const isAllowed = permission
    ? hasFeature(permission)
    : permissions?.length
      ? hasAnyFeature(permissions)
      : hasAllFeatures(allPermissions);
  return isAllowed ? children : fallback;
}

const ProtectedRoute = lazy(async () => ({ default: (await import('./ProtectedRoute')).ProtectedRoute }));

/**
 * Puts the guard around every route that asks for rights, at all depths. Behind a route's element it draws the pages
 * below; a layout that draws them itself is marked `isTabMenu`.
 */
export function processRoutes(routes: AppRoute[]): AppRoute[] {
  return routes.map((route) => ({
    ...route,
    ...(asksForRights(route.meta) && { element: guarded(route, !route.meta?.isTabMenu) }),
    ...(route.children && { children: processRoutes(route.children) }),
  }));
}

/** Guards the routes of the list alone. @public */
export function dataProcessRoutes(routes: AppRoute[]): AppRoute[] {
  return routes.map((route) => (asksForRights(route.meta) ? { ...route, element: guarded(route, true) } : route));
}

function asksForRights(meta: RouteMeta = {}): boolean {
  return !!(meta.requiredPermissions || meta.requiredRoles || meta.requiredPermissionRules);
}

function guarded({ element, meta = {} }: AppRoute, withOutlet: boolean): ReactNode {
  const { requiredPermissions = [], requiredRoles = [], requiredPermissionRules = [], worksOffline } = meta;
  return (
    <ProtectedRoute {...{ requiredPermissions, requiredRoles, requiredPermissionRules, worksOffline }}>
      {element}
      {withOutlet && <Outlet />}
    </ProtectedRoute>
  );
}
