import { type AppRoute, lazyPage } from '../shell/core/routes';
import './openConversation';
import './session';

/** Below "/workspace". */
export const agentRoutes: AppRoute[] = [
  { path: 'agent', element: lazyPage(() => import('./page')), meta: { label: 'zhinengti' } },
];
