/**
 * The route records of the pages. Each area lists its own in `renderer/<area>/routes.tsx`, and `renderer/shell/frame/
 * routes.tsx` joins them:
 *
 *   export const dataRoutes: AppRoute[] = [
 *     {
 *       path: 'push-tasks',
 *       element: lazyPage(() => import('./push-tasks')),           // the module's default export is the page
 *       meta: { label: 'tuisongrenwu', requiredPermissions: ['m_push'] },
 *     },
 *   ];
 *
 * The entry hands the joined table down with `setRoutes`, for whoever builds menus from it.
 */
import { type ComponentType, lazy, type ReactElement, type ReactNode, Suspense } from 'react';
import { LoadingPage } from './pages/LoadingPage';
import { PageBoundary } from './pages/PageBoundary';

export interface RouteMeta {
  /** Text of the menu item: a key of the namespace "router". */
  label?: string;
  icon?: ReactNode;
  /** Dropped with its whole subtree. */
  hidden?: boolean;
  /** Visible when the user holds any one of them. */
  requiredPermissions?: string[];
  /** Visible when the user holds every id of at least one inner list. */
  requiredPermissionRules?: string[][];
  requiredRoles?: string[];
  /** A section header: visible only while a child is left that is no index route. */
  isHeader?: boolean;
  isMenuGroup?: boolean;
  /** The children are shown as tabs. */
  isTabMenu?: boolean;
  requireDataPortal?: boolean;
  storeDependence?: { storeKey: string; labelKey: string; targetId: string; scouredId: string };
  menuType?: string;
}

export interface AppRoute {
  path?: string;
  element?: ReactNode;
  index?: boolean;
  children?: AppRoute[];
  meta?: RouteMeta;
}

type PageModule = { default: ComponentType };
export type PageLoader = () => Promise<unknown>;

/** A page whose code loads when it is first opened. */
export function lazyPage(load: () => Promise<PageModule>): ReactElement<{ load: PageLoader }> {
  return <LazyPage load={load} page={retryable(load)} />;
}

interface RetryablePage {
  current: ComponentType;
  /** After a failed load the next attempt needs a new lazy component: the old one remembers its failure. */
  renew(): void;
}

function retryable(load: () => Promise<PageModule>): RetryablePage {
  return {
    current: lazy(load),
    renew() {
      this.current = lazy(load);
    },
  };
}

function LazyPage({ page }: { load: PageLoader; page: RetryablePage }) {
  return (
    <PageBoundary onRetry={() => page.renew()}>
      <Suspense fallback={<LoadingPage />}>
        <CurrentPage page={page} />
      </Suspense>
    </PageBoundary>
  );
}

function CurrentPage({ page }: { page: RetryablePage }) {
  const Page = page.current;
  return <Page />;
}

let routes: AppRoute[] = [];

export function setRoutes(table: AppRoute[]): void {
  routes = table;
}

export function getRoutes(): AppRoute[] {
  return routes;
}
