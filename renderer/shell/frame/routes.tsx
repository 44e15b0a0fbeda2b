/** The one list of all pages. Each area keeps its own records in `renderer/<area>/routes.tsx` and adds one line here. */
import type { AppRoute } from '../core/routes';
import { DesktopFrame } from './desktop';

/** The pages inside the frame of the main window. */
const framedPages: AppRoute[] = [];

export const routes: AppRoute[] = [{ path: '/', element: <DesktopFrame />, children: framedPages }];
