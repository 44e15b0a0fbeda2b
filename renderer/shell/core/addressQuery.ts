import { useCallback, useState } from 'react';
import { useLocation } from 'react-router';

type Place = Pick<Location, 'search' | 'hash'>;

/**
 * The parameters of the page's address. With routes in the fragment they stand before it (`?a=1#/page`) or in it
 * (`#/page?a=1`); what stands in the fragment wins.
 */
export function addressQuery({ search, hash }: Place = location): URLSearchParams {
  const query = new URLSearchParams(search);
  const inRoute = /\?([^#]*)/.exec(hash)?.[1];
  for (const [name, value] of new URLSearchParams(inRoute)) query.set(name, value);
  return query;
}

const routeNow = () => location.hash.split('?')[0] ?? '';

/**
 * Keeps something that a page shows in its own address, so that a step back to it, or a reload, finds it again. Returns the
 * function that does so; it does nothing once another page is on show. The router need not hear of it.
 */
export function addressKeeper(name: string): (value: string | undefined) => void {
  const route = routeNow();
  return (value) => {
    if (!route.startsWith('#/') || routeNow() !== route) return;
    const query = new URLSearchParams(location.hash.slice(route.length + 1));
    if (value === undefined) query.delete(name);
    else query.set(name, value);
    history.replaceState(history.state, '', query.size > 0 ? `${route}?${query}` : route);
  };
}

/** A choice of the page, such as its tab, that its address keeps. */
export function useAddressState(name: string, usual: string): [string, (value: string) => void] {
  const [value, setValue] = useState(() => addressQuery().get(name) ?? usual);
  const [keep] = useState(() => addressKeeper(name));
  const change = useCallback(
    (next: string) => {
      setValue(next);
      keep(next === usual ? undefined : next);
    },
    [keep, usual],
  );
  return [value, change];
}

/** The router's place; its query also has what stands before the route. */
export function useAddressPlace(): Place & { pathname: string } {
  const { pathname, search, hash } = useLocation();
  return { pathname, search: `?${addressQuery({ search: location.search, hash: search })}`, hash };
}
