/**
 * The route records of the pages. Each area lists its own in `renderer/<area>/routes.tsx`, by the section in which they
 * stand, and `renderer/shell/frame/routes.tsx` joins them:
 *
 *   export const dataRoutes: AreaRoutes = {
 *     dataspace: [
 *       {
 *         path: 'push-tasks',                                      // "/dataspace/push-tasks"
 *         element: lazyPage(() => import('./push-tasks')),         // the module's default export is the page
 *         meta: { label: 'tuisongrenwu', icon: <SendOutlined />, requiredPermissions: ['m_push'] },
 *       },
 *     ],
 *   };
 *
 * The entry hands the joined table down with `setRoutes`, for whoever builds menus from it.
 */
import { type ComponentType, lazy, type ReactElement, type ReactNode } from 'react';
import type { PermissionId } from '../../contracts/permissions';
import { PageBoundary } from './pages/PageBoundary';

export interface RouteMeta {
  /** Text of the menu item: a key of the namespace "router". */
  label?: string;
  /** Some pages of the sidebar have one of its own drawings instead: `shell/frame/desktop/sidebar/routeTables.tsx`. */
  icon?: ReactNode;
  /** Dropped with its whole subtree. */
  hidden?: boolean;
  /** Visible when the user holds any one of them. */
  requiredPermissions?: PermissionId[];
  /** Visible when the user holds every id of at least one inner list. */
  requiredPermissionRules?: PermissionId[][];
  /** The page has work to do without a server, which refuses whoever may not open it. */
  worksOffline?: boolean;
  requiredRoles?: string[];
  /** A section header: visible only while a child is left that is no index route. */
  isHeader?: boolean;
  isMenuGroup?: boolean;
  /** The children are shown as tabs. */
  isTabMenu?: boolean;
  requireDataPortal?: boolean;
  storeDependence?: { storeKey: string; labelKey: string; targetId: string; scouredId: string };
  menuType?: string;
  /** Its picture in the rail of its section is a large one. */
  hasLargeIcon?: boolean;
}

export interface AppRoute {
  path?: string;
  element?: ReactNode;
  index?: boolean;
  children?: AppRoute[];
  meta?: RouteMeta;
}

/** The sections of the main window: each is a path, and an entry of the sidebar but for the first, whose pages are. */
export type Section = 'workspace' | 'portal' | 'dataspace' | 'ai' | 'settings' | 'admin';

/** The pages of one area of the client. A page with the meta field `hidden` has no entry in any menu. */
export interface AreaRoutes extends Partial<Record<Section, AppRoute[]>> {
  /** Inside the main window, but in no section. */
  framed?: AppRoute[];
  /** Pages that fill a window of their own, with absolute paths. */
  windows?: AppRoute[];
}

type PageModule = { default: ComponentType };
export type PageLoader = () => Promise<unknown>;

/** A page whose code loads when it is first opened. Until it can show, the frame keeps the page before it. */
export function lazyPage(load: () => Promise<PageModule>): ReactElement<{ load: PageLoader }> {
  let Page = lazy(load);
  const CurrentPage = () => <Page />;
  // A component of its own for each route, so that one page's failure doesn't stand in for the next page.
  function RoutePage(_props: { load: PageLoader }) {
    const renew = () => {
      Page = lazy(load); // the old one remembers its failure
    };
    return (
      <PageBoundary onRetry={renew}>
        <CurrentPage />
      </PageBoundary>
    );
  }
  return <RoutePage load={load} />;
}

let routes: AppRoute[] = [];

export function setRoutes(table: AppRoute[]): void {
  routes = table;
}

export function getRoutes(): AppRoute[] {
  return routes;
}

/** The page loaders of a route table by path, for `createRoutePreloader`. */
export function routeLoaders(table: AppRoute[], parent = ''): Record<string, PageLoader> {
  const loaders: Record<string, PageLoader> = {};
  for (const { path = '', element, children = [] } of table) {
    const own = path.startsWith('/') ? path : `${parent}/${path}`;
    const full = own.replace(/\/{2,}/g, '/').replace(/(.)\/$/, '$1');
    const { load } = (element as ReactElement<{ load?: PageLoader }> | undefined)?.props ?? {};
    if (load) loaders[full] = load;
    Object.assign(loaders, routeLoaders(children, full));
  }
  return loaders;
}
