/*
 * Gives the shell the pages of the form area: the list in the workspace, the designer and the
 * preview as windows, each loaded lazily. Importing it also registers the `form` viewer and the
 * linked data.
 */
import { type AreaRoutes, lazyPage } from '../shell/core/routes';
import { registerViewer } from '../shell/ui/viewers';
import './data/linked/register';

registerViewer('form', () => import('./pages/preview/FormView'));

export const formsRoutes: AreaRoutes = {
  workspace: [
    {
      path: 'form',
      element: lazyPage(() => import('./pages/my-forms')),
      meta: { label: 'wodebiaodan', requiredPermissions: ['m_form'] },
    },
  ],
  windows: [
    {
      path: '/schema/:id',
      element: lazyPage(() => import('./designer/page')),
      meta: { requiredPermissions: ['f_form_add', 'f_form_edit'] },
    },
    { path: '/form-preview', element: lazyPage(() => import('./pages/preview')) },
  ],
};
