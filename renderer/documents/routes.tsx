import type { AreaRoutes } from '../shell/core/routes';
import { registerViewer } from '../shell/ui/viewers';
import './session';

registerViewer('html', () => import('./html-bi/page/HtmlBiViewer'));

export const documentRoutes: AreaRoutes = {};
