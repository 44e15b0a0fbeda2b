/** The one list of all pages. Each area keeps its own records in `renderer/<area>/routes.tsx` and adds one line here. */
import { agentRoutes } from '../../agent/routes';
import { detectMobileRuntime } from '../core/mobileRuntime';
import { ResultPage } from '../core/pages/ResultPage';
import { type AppRoute, lazyPage } from '../core/routes';
import { ClientShell, FirstPage } from './desktop';
import { StandaloneLayout } from './StandaloneLayout';
import { UrlLoginGate } from './url-login/UrlLoginGate';
import { WindowFrame } from './window/WindowFrame';

function isPhone(): boolean {
  const { isWeb, platform } = detectMobileRuntime();
  return !isWeb || platform !== 'web';
}

/** Pages inside the frame of the main window, with its sidebar. */
const framedPages: AppRoute[] = [
  { index: true, element: <FirstPage /> },
  { path: 'workspace', children: [...agentRoutes], meta: { isHeader: true, label: 'gongzuotai' } },
  { path: 'messages', element: lazyPage(() => import('./messages')), meta: { hidden: true } },
  { path: 'client_settings', element: lazyPage(() => import('./settings')), meta: { hidden: true } },
  { path: '*', element: <ResultPage status={404} />, meta: { hidden: true } },
];

/** Pages that fill their window: designers, viewers, shared links, and the pages before a login. */
const fullPages: AppRoute[] = [
  { path: '/login', element: lazyPage(() => (isPhone() ? import('./mobile') : import('./account'))) },
  { path: '/mobile/login', element: lazyPage(() => import('./mobile')) },
  { path: '/oauth/connection-result', element: lazyPage(() => import('./oauth/ExternalConnectionOAuthResult')) },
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
