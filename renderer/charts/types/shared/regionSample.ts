/*
 * Builds the sample binding of a region tree: the translated words become the members of six rows,
 * which tableSample turns into fields and records.
 */
import type { DataBinding } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { tableSample } from './tableSample';

/** Two levels with a value each, for new trees. */
export function regionSample(): DataBinding {
  const [east, south, north] = (['huadong', 'huanan', 'huabei'] as const).map((key) => chartshow.t(key));
  const [tv, air, fridge] = (['dianshi', 'kongtiao', 'bingxiang'] as const).map((key) => chartshow.t(key));
  // The branches are uneven: east has three leaves, south two, north one.
  return tableSample(['diqu', 'chanpin'], 'xiaoshoue', [
    [east, tv, 820],
    [east, air, 932],
    [east, fridge, 401],
    [south, tv, 634],
    [south, air, 790],
    [north, fridge, 530],
  ]);
}
