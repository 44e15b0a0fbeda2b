/*
 * Declares the portal's pages by area of the application and, on import, registers the report
 * viewers and the clearing of the open tabs. Pages and viewers are given as import functions, so
 * their code is loaded separately from this module. The registrations are side effects: they
 * happen because the module is loaded, not because a route is visited.
 */
import { AuditOutlined, ProfileOutlined } from '@ant-design/icons';
import { Navigate } from 'react-router';
import { RedirectPage } from '../shell/core/pages/RedirectPage';
import { type AreaRoutes, lazyPage } from '../shell/core/routes';
import { onLogout, onOrganisationSwitch } from '../shell/core/session';
import { PublishPendingCountProvider } from '../shell/ui/page/PublishPendingCount';
import { TabLayout } from '../shell/ui/page/TabLayout';
import { registerViewer } from '../shell/ui/viewers';
import { resetDataPortalTabStateCache } from './reader/tabState';

// The names are the kinds of report by which a viewer is looked up; the test of the reader
// registers the dashboard under the same one.
registerViewer('dashboard', () => import('./viewers/LMChartShowPage'));
registerViewer('adHoc', () => import('./viewers/ad-hoc/AdHocWorkspaceViewer'));
registerViewer('spreadsheet', () => import('./viewers/TableShowPage'));

// The open tabs live in the store and survive leaving the page, so they must be cleared both here
// and on logout, or the next user would find the tabs of the one before.
onOrganisationSwitch(resetDataPortalTabStateCache);
onLogout(resetDataPortalTabStateCache);

/**
 * One element for both "pending" and "published" below: the routes pass it no props, so only the
 * path tells the two apart.
 */
const publishList = lazyPage(() => import('./publishing/review/PublishList'));

/**
 * Paths are relative to their area, except under windows, where they are absolute. The redirects
 * with replace leave no entry of their own in the history, so going back does not run into them
 * again.
 */
export const portalRoutes: AreaRoutes = {
  workspace: [
    {
      path: 'analysis',
      element: lazyPage(() => import('./my-analysis/MyAnalysis')),
      meta: { label: 'wodefenxi', requiredPermissions: ['m_dashboard', 'm_adhoc', 'm_report', 'm_document'] },
    },
  ],
  portal: [
    { index: true, element: <RedirectPage to="/portal/contents" /> },
    {
      path: 'contents',
      element: lazyPage(() => import('./reader/DataPortal')),
      meta: { label: 'shujumenhu', requireDataPortal: true },
    },
  ],
  dataspace: [
    {
      path: 'portal',
      element: lazyPage(() => import('./catalogue/manage/DataPortalManagement')),
      meta: {
        label: 'menhuguanli',
        icon: <ProfileOutlined />,
        requiredPermissionRules: [
          ['m_portal', 'f_portal_add'],
          ['m_portal', 'f_portal_edit'],
          ['m_portal', 'f_portal_del'],
        ],
      },
    },
    {
      path: 'publish',
      element: (
        <PublishPendingCountProvider>
          <TabLayout />
        </PublishPendingCountProvider>
      ),
      meta: { label: 'fabuguanli', icon: <AuditOutlined />, isTabMenu: true, requiredPermissions: ['m_publish'] },
      children: [
        { index: true, element: <Navigate to="pending" replace /> },
        { path: 'pending', element: publishList, meta: { label: 'daishenhe' } },
        { path: 'published', element: publishList, meta: { label: 'yifabu' } },
      ],
    },
  ],
  framed: [{ path: 'analysis', element: <Navigate to="/workspace/analysis" replace />, meta: { hidden: true } }],
  windows: [
    { path: '/report-preview', element: lazyPage(() => import('./viewers/ReportPreview')) },
    { path: '/share', element: lazyPage(() => import('./publishing/links/SharePage')) },
    { path: '/mobile/:page?', element: lazyPage(() => import('./mobile/MobileApp')) },
    { path: '/pcAppShow', element: lazyPage(() => import('./viewers/PcAppShow')) },
  ],
};
