import type { AreaRoutes } from '../shell/core/routes';

export const agentAdminRoutes: AreaRoutes = {};
