import { Alert } from 'antd';
import { type PropsWithChildren, useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation } from 'react-router';
import { useFeaturePermission } from './featurePermissions';
import { getFirstNavigableMenuKey, getRoutePrefix, getTopLevelMenus } from './menus';
import { LoadingPage } from './pages/LoadingPage';
import { RedirectPage } from './pages/RedirectPage';
import { ResultPage } from './pages/ResultPage';
import { SummaryFailed } from './pages/SummaryFailed';
import { needPermissionSummary, usePermissionSummaryStatus } from './permissionSummary';
import { meetsRules } from './routeFilter';
import { useAuth } from './useAuth';
import { useVisibleRouters } from './visibleRoutes';
import './pages/StatusPage.css';

interface ProtectedRouteProps {
  requiredPermissions?: string[];
  requiredRoles?: string[];
  requiredPermissionRules?: string[][];
  worksOffline?: boolean;
}

/** Shows a page to those who hold its rights, judged as the menus judge them. */
export function ProtectedRoute(props: PropsWithChildren<ProtectedRouteProps>) {
  const { requiredPermissions = [], requiredRoles = [], requiredPermissionRules = [], worksOffline, children } = props;
  const { hasAnyFeature, hasAllFeatures } = useFeaturePermission();
  const { hasRole } = useAuth();
  const status = usePermissionSummaryStatus();
  const hasRights = meetsRules(requiredPermissions, requiredPermissionRules, hasAnyFeature, hasAllFeatures);
  const { pathname } = useLocation();
  const opened = useRef<string>(undefined);
  const isOpen = hasRights && (!requiredRoles.length || requiredRoles.some(hasRole));
  // Once open, it stays so while the rights are asked for again.
  const isOffline = worksOffline && (status === 'failed' || (status === 'unknown' && opened.current === pathname));
  if (isOpen || isOffline) opened.current = pathname;
  // What was begun in an editor stays in view: an administrator may give the right back, and texts can be copied.
  const isKept = opened.current === pathname && requiredPermissions.some((id) => /_(add|edit)$/.test(id));
  if (isOpen || isOffline || (isKept && status === 'known')) {
    return (
      <>
        {!isOpen && !isOffline && <LostRight />}
        {children}
      </>
    );
  }
  if (status === 'unknown') return <RightsOnTheWay />;
  if (status === 'failed') return <SummaryFailed />;
  return <Refused />;
}

function LostRight() {
  const { t } = useTranslation('router');
  return <Alert banner className="yqt-lost-right" type="warning" title={t('lostRight')} />;
}

function RightsOnTheWay() {
  useEffect(needPermissionSummary, []);
  return <LoadingPage />;
}

/** A section leads on to the first page that the user may see; the address of a page itself is refused. */
function Refused() {
  const { pathname } = useLocation();
  const { t } = useTranslation('router');
  const { visibleRouters } = useVisibleRouters();
  const section = getRoutePrefix(pathname);
  const first = pathname === section && getFirstNavigableMenuKey(getTopLevelMenus(visibleRouters, section, t));
  return first && first !== pathname ? <RedirectPage to={first} /> : <Page403 />;
}

export const Page403 = () => <ResultPage status={403} />;
