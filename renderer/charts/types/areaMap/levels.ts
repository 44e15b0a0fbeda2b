import type { BoundField } from '../../contracts';
import { isTextOfKey } from '../../core/base/texts';
import type { PathEntry, RegionLevel } from '../maps/regions';

/** What the dimensions of the map stand for, with the keys of their names. */
export const LEVEL_KINDS = { province: 'shengji', city: 'shiji', district: 'quji' } as const;
type ShownLevel = keyof typeof LEVEL_KINDS;

const LEVELS = Object.keys(LEVEL_KINDS) as ShownLevel[];

/** The dimension of each level. One without a kind has that of its place. */
export function dimensionsOfLevels(dimensions: readonly BoundField[]): Partial<Record<RegionLevel, BoundField>> {
  const found: Partial<Record<RegionLevel, BoundField>> = {};
  dimensions.forEach((dimension, place) => {
    const { indexsType } = dimension;
    const kind = LEVELS.find((level) => indexsType === level || isTextOfKey(indexsType, LEVEL_KINDS[level]));
    const level = kind ?? LEVELS[place];
    if (level) found[level] ??= dimension;
  });
  return found;
}

interface RegionRows {
  /** The level of the regions that are shown. */
  level: RegionLevel | undefined;
  path: readonly PathEntry[];
  dimensions: readonly BoundField[];
}

/**
 * The dimension that names the shown regions, after those of the regions around them: there is a district 朝阳区 in more
 * than one city, and only the rows of the shown one count.
 */
export function fieldsOfRegions({ level, path, dimensions }: RegionRows): { field: BoundField; region?: string }[] {
  const byLevel = dimensionsOfLevels(dimensions);
  const own = level && byLevel[level];
  if (!own) return [];
  const around = path.flatMap(({ level: above, region }) => {
    const field = above === level ? undefined : byLevel[above];
    return field ? [{ field, region }] : [];
  });
  return [...around, { field: own }];
}
