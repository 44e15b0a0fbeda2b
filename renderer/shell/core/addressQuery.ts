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

/** The router's place; its query also has what stands before the route. */
export function useAddressPlace(): Place & { pathname: string } {
  const { pathname, search, hash } = useLocation();
  return { pathname, search: `?${addressQuery({ search: location.search, hash: search })}`, hash };
}
