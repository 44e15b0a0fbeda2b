/** Pure rules over route records: where a route leads, and which ones a user may see. */
import type { AppRoute } from './routes';

type PermissionCheck = (ids: string[]) => boolean;

/** The full path of a route below its parent. */
export function resolveRoutePath(path: string | undefined, parent = ''): string {
  if (!path) return parent;
  return path.startsWith('/') ? path : `${parent}/${path}`.replace(/\/{2,}/g, '/');
}

/** The path of the first page of a route: its own, or one below it. */
export function findFirstPage(route: AppRoute, parentPath = ''): string {
  const path = resolveRoutePath(route.path, parentPath);
  if (route.index || (route.element && !route.children)) return path || '/';
  for (const child of route.children ?? []) {
    const page = findFirstPage(child, path);
    if (page) return page;
  }
  return path;
}

/** A copy of the list with the routes that the user may see. */
export function filterRouter(
  routeList: AppRoute[],
  hasAnyPermissions: PermissionCheck,
  hasAllPermissions = hasAnyPermissions,
): AppRoute[] {
  return routeList.flatMap((route) => {
    if (!mayOpen(route, hasAnyPermissions, hasAllPermissions)) return [];
    if (!route.children) return [{ ...route }];
    const { element, index, meta = {} } = route;
    const children = filterRouter(route.children, hasAnyPermissions, hasAllPermissions);
    if (!children.length && (meta.isMenuGroup || (!element && !index))) return [];
    if (meta.isHeader && children.every((child) => child.index)) return [];
    return [{ ...route, children }];
  });
}

function mayOpen({ meta = {} }: AppRoute, hasAny: PermissionCheck, hasAll: PermissionCheck): boolean {
  const { hidden, requiredPermissions = [], requiredPermissionRules = [] } = meta;
  if (hidden) return false;
  return meetsRules(requiredPermissions, requiredPermissionRules, hasAny, hasAll);
}

/** The rights that a route asks for; an empty list asks for none. */
export function meetsRules(
  permissions: string[],
  rules: string[][],
  hasAny: PermissionCheck,
  hasAll: PermissionCheck,
): boolean {
  return (!rules.length || rules.some((rule) => hasAll(rule))) && (!permissions.length || hasAny(permissions));
}

/** Puts the sections of a frame (its header routes) in the frame's own place, with their full paths. */
export function flattenShellRoutes(routeList: AppRoute[]): AppRoute[] {
  return routeList.flatMap((route) => {
    const isShell = !route.meta?.isHeader && route.children?.some((child) => child.meta?.isHeader);
    if (!isShell) return [route];
    return (route.children ?? []).map((child) => ({ ...child, path: resolveRoutePath(child.path, route.path) }));
  });
}
