import type { PageLoader } from './routes';

/**
 * Gives the operation that loads a page's code before the user opens it. It never fails: a module that couldn't be
 * loaded is tried again by the next call.
 */
export function createRoutePreloader(loaders: Record<string, PageLoader>): (path: string) => Promise<void> {
  const longestFirst = Object.keys(loaders).sort((one, other) => other.length - one.length);
  const loads = new Map<string, Promise<void>>();

  return (target) => {
    const path = normalizeRoutePath(target);
    const route = Object.hasOwn(loaders, path) ? path : longestFirst.find((one) => path.startsWith(`${one}/`));
    const load = route !== undefined && loaders[route];
    if (!load) return Promise.resolve();
    const known = loads.get(route);
    if (known) return known;
    const loading = load().then(
      () => {},
      () => {
        loads.delete(route);
      },
    );
    loads.set(route, loading);
    return loading;
  };
}

/** Without query, fragment and closing slash. */
export function normalizeRoutePath(path: string): string {
  const bare = path.replace(/[?#].*$/, '').replace(/\/{2,}/g, '/');
  return (bare.startsWith('/') ? bare : `/${bare}`).replace(/(.)\/$/, '$1');
}
