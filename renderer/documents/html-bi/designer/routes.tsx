/*
 * Registers the designer as a window that is loaded on demand and names its two permissions.
 */
import { type AreaRoutes, lazyPage } from '../../../shell/core/routes';

export const htmlBiDesignerRoutes: AreaRoutes = {
  windows: [
    {
      path: '/html-bi-designer',
      element: lazyPage(() => import('./HtmlBiDesigner')),
      meta: { requiredPermissions: ['f_document_add', 'f_document_edit'] },
    },
  ],
};
