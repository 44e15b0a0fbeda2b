import type { AreaRoutes } from '../shell/core/routes';

export const portalRoutes: AreaRoutes = {};
