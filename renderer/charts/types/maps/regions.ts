import { isTextOfKey } from '../../core/base/texts';
import type { TextKey } from '../../core/definition/Block';

export type RegionLevel = 'world' | 'country' | 'china' | 'province' | 'city' | 'district' | 'village';

/** One step of the way from the top of a map down to the region that it shows. */
export interface PathEntry {
  /** As the outlines name it, whatever language the page has. */
  region: string;
  level: RegionLevel;
  code?: number;
}

/** In what the maps of regions differ. */
export interface MapTraits {
  /** The world lies above the country. */
  world: boolean;
  /** A refresh leaves readers where they are; otherwise it leads back to the start. */
  keepsPlace: boolean;
}

/** Where a map stands, and how far its author lets readers go. */
export interface MapPlace {
  readonly traits: MapTraits;
  readonly mapLevel: readonly PathEntry[];
  /** From 0 to 3. */
  readonly levelBottom: number;
  readonly levelTop: number;
}

export const NATION: PathEntry = { region: '全国', level: 'china', code: 10000 };
export const WORLD: PathEntry = { region: 'world', level: 'world' };

const LEVELS: readonly RegionLevel[] = ['china', 'province', 'city', 'district'];

export const isChina = (name: unknown): boolean => isTextOfKey(name, 'zhongguo');

const isOneOf = (label: string, ...keys: TextKey[]) => keys.some((key) => isTextOfKey(label, key));

/** The address of the outline of the region that a path ends with. */
export function buildRegionUrl(
  path: readonly PathEntry[],
  { mapBaseUrl, traits }: { mapBaseUrl: string; traits: Pick<MapTraits, 'world'> },
): string {
  if (traits.world && path.length === 1 && path[0]!.level === 'world') return `${mapBaseUrl}/world.json`;
  const folders = path.map(({ region, level }, place) => {
    if (level === 'china') return '';
    if (level === 'district') return '/district';
    return level === 'village' ? `/${path[place - 1]?.region}/village` : `/${region}`;
  });
  return `${mapBaseUrl}${folders.join('')}/${path.at(-1)?.region}.json`;
}

/** The path to a region that was picked from the countries down. */
export function generateRegionArray(labels: readonly string[]): PathEntry[] {
  const path: PathEntry[] = [];
  for (const [place, label] of labels.entries()) {
    if (isOneOf(label, 'quanbuguojia')) return [WORLD];
    if (isChina(label)) path.push(NATION);
    // "All provinces" and the group of a city's districts are no regions.
    else if (
      label &&
      !isOneOf(label, 'quanbusheng', 'quanbushi', 'quanbuqu', 'quanbu', 'shixiaqu', 'zizhiquzhixiaxianjixingzhengquhua')
    ) {
      path.push({ region: label, level: LEVELS[place] ?? 'village' });
    }
  }
  return path.length > 0 ? path : [NATION];
}

/** The same for one that was picked from the provinces down. */
export function provincePath(labels: readonly string[]): PathEntry[] {
  const below = generateRegionArray(['中国', ...labels]);
  return below[0] === NATION ? below : [NATION, ...below];
}

/** Whether a press on a region may lead into it. */
export function is_drillDown(
  { mapLevel, levelBottom }: MapPlace,
  { name, level }: { name: string; level?: RegionLevel },
): boolean {
  const last = mapLevel.at(-1);
  // The region that is shown already.
  if (!last || last.region === name) return false;
  const depth = LEVELS.indexOf(last.level);
  if (levelBottom === 1) return depth < 1 && level !== 'city';
  if (levelBottom === 2) return depth < 2 && level !== 'province';
  return true;
}

/** The path one level up; nothing where the map ends for its readers. */
export function pathAbove({ traits, mapLevel, levelTop }: MapPlace): readonly PathEntry[] | undefined {
  const above = mapLevel.slice(0, -1);
  switch (mapLevel.length) {
    case 1:
      if (traits.world && mapLevel[0]!.level === 'china') return [WORLD];
      return levelTop === 3 ? [NATION] : undefined;
    case 2:
      return levelTop > 1 ? above : undefined;
    case 3:
      return levelTop > 0 ? above : undefined;
    case 4:
      return levelTop === 0 ? undefined : above;
    default:
      return undefined;
  }
}

/** Whether the button that leads up shows. */
export function showsWayUp({ traits, mapLevel, levelTop }: MapPlace): boolean {
  const level = mapLevel.at(-1)?.level;
  if (!traits.world && level === 'china') return false;
  if (levelTop === 1) return level === 'district';
  return levelTop === 2 ? level !== 'china' : levelTop !== 0;
}

/** What a fixed region is picked as: the nodes of the region picker, the largest first. A level may be empty. */
export const labelsOf = (nodes: unknown): string[] =>
  (Array.isArray(nodes) ? nodes : []).map((node) => String(node?.label ?? ''));

/** The position of each kind among the dimensions. Those without a kind take the places that are left, in order. */
export function placesOfKinds(dimensions: readonly { indexsType?: string }[], kinds: readonly TextKey[]): number[] {
  const isOf = (kind: TextKey) => (dimension: { indexsType?: string }) =>
    dimension.indexsType === kind || isTextOfKey(dimension.indexsType, kind);
  const found = kinds.map((kind) => dimensions.findIndex(isOf(kind)));
  const free = dimensions.map((_, place) => place).filter((place) => !found.includes(place));
  return found.map((place, kind) => {
    if (place >= 0) return place;
    const [own = kind] = free.splice(Math.max(0, free.indexOf(kind)), 1);
    return own;
  });
}
