/** The one list of all pages. Each area keeps its own records in `renderer/<area>/routes.tsx` and adds one line here. */
import { type AppRoute, lazyPage } from '../core/routes';
import { DesktopFrame } from './desktop';
import { WindowFrame } from './window/WindowFrame';

/** Pages inside the frame of the main window, with its sidebar. */
const framedPages: AppRoute[] = [
  { path: 'client_settings', element: lazyPage(() => import('./settings')), meta: { hidden: true } },
];

/** Pages that fill their window: designers, viewers, shared links. */
const fullPages: AppRoute[] = [];

export const routes: AppRoute[] = [
  {
    element: <WindowFrame />,
    children: [{ path: '/', element: <DesktopFrame />, children: framedPages }, ...fullPages],
  },
];
