/*
 * On import, registers the viewer, the answer part and the side view, and through the session
 * module the emptying of kept rows; the components themselves are loaded on demand.
 */
import { lazy } from 'react';
import { type AreaRoutes, lazyPage } from '../shell/core/routes';
import { registerAnswerPart, registerSideView } from '../shell/ui/agentParts';
import { registerViewer } from '../shell/ui/viewers';
import './session';

registerViewer('html', () => import('./html-bi/page/HtmlBiViewer'));
registerAnswerPart(
  'chart',
  lazy(() => import('./charts/InlineChart')),
);
registerSideView(
  'html_bi',
  lazy(() => import('./html-bi/panel/HtmlBiPanel')),
);

export const documentRoutes: AreaRoutes = {
  windows: [{ path: '/html-bi-preview', element: lazyPage(() => import('./html-bi/preview/HtmlBiPreview')) }],
};
