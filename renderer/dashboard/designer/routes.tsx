/*
 * Gives the chart designer its own window, with a page loaded on demand and the permissions it
 * names.
 */
import { type AreaRoutes, lazyPage } from '../../shell/core/routes';

export const dashboardDesignerRoutes: AreaRoutes = {
  windows: [
    {
      path: '/chart-designer',
      element: lazyPage(() => import('./page/ChartDesigner')),
      meta: { requiredPermissions: ['f_dashboard_add', 'f_dashboard_edit'] },
    },
  ],
};
