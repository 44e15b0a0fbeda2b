type Place = Pick<Location, 'search' | 'hash'>;

/**
 * The parameters of the page's address. With routes in the fragment they stand before it (`?a=1#/page`) or in it
 * (`#/page?a=1`); what stands in the fragment wins.
 */
export function addressQuery({ search, hash }: Place = location): URLSearchParams {
  const query = new URLSearchParams(search);
  const start = hash.indexOf('?');
  for (const [name, value] of new URLSearchParams(start < 0 ? '' : hash.slice(start))) query.set(name, value);
  return query;
}
