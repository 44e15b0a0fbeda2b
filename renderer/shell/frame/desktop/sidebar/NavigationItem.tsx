import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { TextKey } from '../../../../locales/texts';
import { routeLabel } from '../../../core/menus';
import { findFirstPage, resolveRoutePath } from '../../../core/routeFilter';
import type { AppRoute } from '../../../core/routes';
import { preloadPage } from '../preloadPage';
import type { Navigate } from './ClientSidebar';

interface NavigationItemProps {
  route: AppRoute;
  parentPath?: string;
  icon: ReactNode;
  /** Label of a route that has none of its own. */
  fallback?: TextKey<'router'>;
  activePath: string;
  onNavigate: Navigate;
}

/** Leads to the first page of a route, whose code loads as soon as the user aims at the item. */
export function NavigationItem({ route, parentPath, icon, fallback, activePath, onNavigate }: NavigationItemProps) {
  const { t } = useTranslation('router');
  const path = resolveRoutePath(route.path, parentPath);
  const isActive = activePath === path || activePath.startsWith(`${path}/`);
  const firstPage = findFirstPage(route, parentPath);
  const load = () => void preloadPage(firstPage);
  return (
    <button
      type="button"
      className="yqt-nav-item"
      aria-current={isActive ? 'page' : undefined}
      onClick={() => onNavigate(firstPage)}
      onFocus={load}
      onPointerEnter={load}
      onPointerDown={load}
    >
      {icon}
      <span className="yqt-nav-label">{routeLabel({ label: fallback, ...route.meta }, t) || route.path}</span>
    </button>
  );
}
