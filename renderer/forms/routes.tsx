import { type AreaRoutes, lazyPage } from '../shell/core/routes';

export const formsRoutes: AreaRoutes = {
  windows: [{ path: '/schema/:id', element: lazyPage(() => import('./designer/page')) }],
};
