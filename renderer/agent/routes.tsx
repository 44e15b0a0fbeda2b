/*
 * Gives the shell the agent's pages, loaded on demand. The two bare imports register session steps
 * and the desktop notice listener.
 */
import { type AreaRoutes, lazyPage } from '../shell/core/routes';
import './requests';
import './session';

export const agentRoutes: AreaRoutes = {
  workspace: [
    {
      path: 'agent',
      element: lazyPage(() => import('./page')),
      meta: { label: 'zhinengti', requiredPermissions: ['m_ai_agent'], worksOffline: true },
    },
  ],
  windows: [{ path: '/employee-chat', element: lazyPage(() => import('./panels/EmployeeChatPage')) }],
};
