/*
 * Ties the designer's path to its lazily loaded page and to the permissions it requires.
 */
import { type AreaRoutes, lazyPage } from '../../../shell/core/routes';

export const adHocDesignerRoutes: AreaRoutes = {
  windows: [
    {
      path: '/ad-hoc-designer',
      element: lazyPage(() => import('./AdHocDesigner')),
      meta: { requiredPermissions: ['f_adhoc_add', 'f_adhoc_edit'] },
    },
  ],
};
