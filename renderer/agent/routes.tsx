import { type AppRoute, lazyPage } from '../shell/core/routes';

/** Below "/workspace". */
export const agentRoutes: AppRoute[] = [
  { path: 'agent', element: lazyPage(() => import('./page')), meta: { label: 'zhinengti' } },
];
