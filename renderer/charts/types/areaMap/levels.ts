import type { BoundField } from '../../contracts';
import { isTextOfKey } from '../../core/base/texts';
import { levelsOf } from '../../core/data/columns';
import type { PathEntry, RegionLevel } from '../maps/regions';

/** What the dimensions of the map stand for, with the keys of their names. */
export const LEVEL_KINDS = { province: 'shengji', city: 'shiji', district: 'quji' } as const;
type ShownLevel = keyof typeof LEVEL_KINDS;

const LEVELS = Object.keys(LEVEL_KINDS) as ShownLevel[];

const kindOf = ({ indexsType }: BoundField) =>
  LEVELS.findIndex((level) => indexsType === level || isTextOfKey(indexsType, LEVEL_KINDS[level]));

/**
 * The dimension of each level. One without a kind has that of its place. The levels that a dimension can be drilled to
 * follow it: a map shows them as its own.
 */
export function dimensionsOfLevels(dimensions: readonly BoundField[]): Partial<Record<RegionLevel, BoundField>> {
  const found: Partial<Record<RegionLevel, BoundField>> = {};
  let place = 0;
  for (const dimension of dimensions) {
    const fields = levelsOf(dimension);
    const start = kindOf(dimension) >= 0 ? kindOf(dimension) : place;
    fields.forEach((field, step) => {
      const level = LEVELS[kindOf(field) >= 0 ? kindOf(field) : start + step];
      if (level) found[level] ??= field;
    });
    place += fields.length;
  }
  return found;
}

/** What rows may write behind a name, or outlines. 吉林市 is a city of 吉林, and not that province. */
const KIND = /(?:省|(?:壮族|回族|维吾尔)?自治区|特别行政区|(?<!^吉林)市)$/;

/** A region as rows and outlines both know it: 广东 for "广东省", 广州 for "广州市". */
export const plainName = (region: unknown): string => String(region).trim().replace(KIND, '');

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
