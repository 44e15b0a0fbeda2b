import type { AreaRoutes } from '../shell/core/routes';

export const adminRoutes: AreaRoutes = {};
