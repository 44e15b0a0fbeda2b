/** The one list of all pages. Each area keeps its own records in `renderer/<area>/routes.tsx`. */
import { CloudServerOutlined } from '@ant-design/icons';
import { useLocation } from 'react-router';
import { adminRoutes } from '../../admin/routes';
import { agentRoutes } from '../../agent/routes';
import { agentAdminRoutes } from '../../agent-admin/routes';
import { adHocDesignerRoutes } from '../../dashboard/adhoc/designer/routes';
import { dashboardDesignerRoutes } from '../../dashboard/designer/routes';
import { dataRoutes } from '../../data/routes';
import { htmlBiDesignerRoutes } from '../../documents/html-bi/designer/routes';
import { documentRoutes } from '../../documents/routes';
import { formsRoutes } from '../../forms/routes';
import { portalRoutes } from '../../portal/routes';
import { reportDesignerRoutes } from '../../report/designer/routes';
import { MENYTYPE } from '../core/menus';
import { detectMobileRuntime, isOnPhone } from '../core/mobileRuntime';
import { ResultPage } from '../core/pages/ResultPage';
import { type AppRoute, type AreaRoutes, lazyPage } from '../core/routes';
import DataAppLayout from './area/DataAppLayout';
import { ClientShell, FirstPage } from './desktop';
import { StandaloneLayout } from './StandaloneLayout';
import { UrlLoginGate } from './url-login/UrlLoginGate';
import { WindowFrame } from './window/WindowFrame';

const phoneLogin = lazyPage(() => import('./mobile'));
const accountLogin = lazyPage(() => import('./account'));

/** Phones have a login of their own. It has no forms for invitations and new accounts: links to those open the full page. */
function LoginPage() {
  useLocation(); // a link may be followed from the one to the other
  const { query } = detectMobileRuntime();
  return isOnPhone() && !('type' in query || 'invite_code' in query) ? phoneLogin : accountLogin;
}

/** In the order in which their pages stand in the menus. */
const areas = [
  ...[agentRoutes, portalRoutes, formsRoutes, dataRoutes, agentAdminRoutes, adminRoutes],
  documentRoutes,
  adHocDesignerRoutes,
  dashboardDesignerRoutes,
  reportDesignerRoutes,
  htmlBiDesignerRoutes,
];

const pagesOf = (place: keyof AreaRoutes, from = areas) => from.flatMap((area) => area[place] ?? []);

/** Pages inside the frame of the main window, with its sidebar. A section without a page for the user has no entry there. */
const framedPages: AppRoute[] = [
  { index: true, element: <FirstPage /> },
  { path: 'workspace', children: pagesOf('workspace'), meta: { isHeader: true, label: 'gongzuotai' } },
  { path: 'portal', children: pagesOf('portal'), meta: { isHeader: true, label: 'shujumenhu' } },
  {
    path: 'dataspace',
    element: <DataAppLayout />,
    children: pagesOf('dataspace', areas.toReversed()), // data before its publication
    meta: { isHeader: true, label: 'shujukongjian' },
  },
  {
    path: 'ai',
    element: <DataAppLayout />,
    children: pagesOf('ai'),
    meta: { isHeader: true, label: 'zhinengtipeizhi' },
  },
  {
    path: 'settings',
    element: <DataAppLayout />,
    children: pagesOf('settings', areas.toReversed()), // people and organisation before data connections
    meta: { isHeader: true, label: 'shezhi', menuType: MENYTYPE.TREE },
  },
  {
    path: 'admin',
    element: <DataAppLayout />,
    children: pagesOf('admin'),
    meta: { isHeader: true, label: 'fuwuqi', icon: <CloudServerOutlined aria-hidden /> },
  },
  ...pagesOf('framed'),
  { path: 'messages', element: lazyPage(() => import('./messages')), meta: { hidden: true } },
  { path: 'client_settings', element: lazyPage(() => import('./settings')), meta: { hidden: true } },
  { path: '*', element: <ResultPage status={404} />, meta: { hidden: true } },
];

/** Pages that fill their window: designers, viewers, shared links, and the pages before a login. */
const fullPages: AppRoute[] = [
  { path: '/login', element: <LoginPage /> },
  { path: '/mobile/login', element: phoneLogin },
  { path: '/oauth/connection-result', element: lazyPage(() => import('./oauth/ExternalConnectionOAuthResult')) },
  ...pagesOf('windows'),
];

export const routes: AppRoute[] = [
  // Its "token" belongs to the provider's answer and logs nobody in.
  { path: '/oauth/callback', element: lazyPage(() => import('./oauth/CallbackPage')) },
  {
    element: <WindowFrame />,
    children: [
      {
        element: <UrlLoginGate />,
        children: [
          { path: '/', element: <ClientShell />, children: framedPages },
          { element: <StandaloneLayout />, children: fullPages },
        ],
      },
    ],
  },
];
