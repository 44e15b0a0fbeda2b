/*
 * Declares the window route of the report designer, whose page is loaded on demand.
 */
import { type AreaRoutes, lazyPage } from '../../shell/core/routes';

export const reportDesignerRoutes: AreaRoutes = {
  windows: [
    {
      path: '/table-designer',
      element: lazyPage(() => import('./page/TableDesigner')),
      meta: { requiredPermissions: ['f_report_add', 'f_report_edit'] },
    },
  ],
};
