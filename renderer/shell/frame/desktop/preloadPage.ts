import { createRoutePreloader } from '../../core/routePreloader';
import { getRoutes, routeLoaders } from '../../core/routes';

let preload: ReturnType<typeof createRoutePreloader> | undefined;

/** Loads the code of the page at a path ahead of its opening, each page's once. */
export function preloadPage(path: string): Promise<void> {
  preload ??= createRoutePreloader(routeLoaders(getRoutes()));
  return preload(path);
}
