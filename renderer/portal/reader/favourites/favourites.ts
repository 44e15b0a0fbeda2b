/*
 * Reads id and title from a favourite, whose fields vary, and filters a list by them.
 */
import type { Id } from '../../../contracts/widget';
import type { FavouriteEntry } from '../../../services/portal';

/** Where a search looks: "1" name and description, "2" the name, "3" the description. */
export type FavouriteField = '1' | '2' | '3';

/**
 * The portal_id wins; id counts only where that is null or undefined.
 */
export const entryOf = ({ portal_id, id }: FavouriteEntry): Id | undefined => portal_id ?? id;
export const titleOf = ({ name, title }: FavouriteEntry): string => name ?? title ?? '';

export function filterFavoritesDataBySearch(
  list: readonly FavouriteEntry[],
  field: FavouriteField,
  search: string,
): readonly FavouriteEntry[] {
  const text = search.toLowerCase();
  // Without a text the same array comes back, not a copy. Blanks are not trimmed, so " " searches
  // for a blank.
  if (!text) return list;
  const has = (value = '') => value.toLowerCase().includes(text);
  return list.filter(
    (entry) =>
      (field !== '3' && has(titleOf(entry))) || ((field === '1' || field === '3') && has(entry.description ?? '')),
  );
}
