import { createRoutePreloader } from '../../core/routePreloader';
import { type AppRoute, getRoutes, routeLoaders } from '../../core/routes';

let known: { routes: AppRoute[]; preload: ReturnType<typeof createRoutePreloader> } | undefined;

/** Loads the code of the page at a path ahead of its opening, each page's once. */
export function preloadPage(path: string): Promise<void> {
  const routes = getRoutes();
  if (known?.routes !== routes) known = { routes, preload: createRoutePreloader(routeLoaders(routes)) };
  return known.preload(path);
}
