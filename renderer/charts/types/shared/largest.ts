import type { BoundField } from '../../../contracts/widget';
import { getColumnName } from '../../core/base/texts';
import type { LMChart } from '../../core/LMChart';

/** Nobody can tell more marks apart, and 20,000 halt the page for many seconds. Its remark names the number. */
export const MOST_DRAWN = 1000;

/** The places of the largest, in the order in which they stand: of all, where there aren't too many. */
export function largestPlaces(sizes: readonly number[]): number[] {
  const places = [...sizes.keys()];
  if (places.length <= MOST_DRAWN) return places;
  const largest = places.sort((one, other) => sizes[other]! - sizes[one]!).slice(0, MOST_DRAWN);
  return largest.sort((one, other) => one - other);
}

/** The names of those dimensions that have too many members. */
export const crowdedAmong = (
  { dataHandler }: Pick<LMChart, 'dataHandler'>,
  dimensions: readonly BoundField[],
): string[] =>
  dimensions
    .filter(({ uuid }) => new Set(dataHandler.getDataByColumn(uuid).map(String)).size > MOST_DRAWN)
    .map(getColumnName);
