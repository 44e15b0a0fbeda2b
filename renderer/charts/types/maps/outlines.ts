import { isRecord } from '../../../kernel/records';
import type { RegionLevel } from './regions';

export interface RegionFeature {
  properties: { name: string; name_en?: string; level?: RegionLevel; adcode?: number | string };
  geometry: { type: 'Polygon'; coordinates: number[][][] } | { type: 'MultiPolygon'; coordinates: number[][][][] };
}

/** GeoJSON with a feature for each region. */
export interface Outline {
  features: readonly RegionFeature[];
}

export const isOutline = (value: unknown): value is Outline => isRecord(value) && Array.isArray(value.features);

/** There is no such file, and asking again will not help. */
export class MissingOutline extends Error {}

/** Readers go down and up again, and several maps show one country. */
const KEPT = 12;
const kept = new Map<string, Outline>();

export function keptOutline(url: string): Outline | undefined {
  const outline = kept.get(url);
  if (outline) {
    kept.delete(url);
    kept.set(url, outline);
  }
  return outline;
}

export async function readOutline(url: string, signal: AbortSignal): Promise<Outline> {
  const response = await fetch(url, { signal });
  if (response.status >= 500) throw new Error(`${response.status} ${url}`);
  // Some servers answer with a page where there is no file.
  const outline: unknown = response.ok ? await response.json().catch(() => null) : null;
  if (!isOutline(outline)) throw new MissingOutline(`No outline: ${url}`);
  kept.set(url, outline);
  for (const oldest of kept.keys()) {
    if (kept.size <= KEPT) break;
    kept.delete(oldest);
  }
  return outline;
}

interface ListedRegion {
  name: string;
  districts?: ListedRegion[];
}

type DividedRegions = ReadonlyMap<string, boolean>;

const lists = new Map<string, DividedRegions | null>();

/** Which regions are divided further, by their names; nothing until the list is there. Maps are drawn without it. */
export function dividedRegions(url: string): DividedRegions | undefined {
  const list = lists.get(url);
  if (list === undefined) void readRegions(url);
  return list ?? undefined;
}

async function readRegions(url: string): Promise<void> {
  lists.set(url, null);
  try {
    const response = await fetch(url);
    if (!response.ok) throw new Error(`${response.status} ${url}`);
    const divided = new Map<string, boolean>();
    const add = ({ name, districts = [] }: ListedRegion) => {
      divided.set(name, divided.get(name) || districts.length > 0);
      districts.forEach(add);
    };
    ((await response.json()) as ListedRegion[]).forEach(add);
    lists.set(url, divided);
  } catch (error) {
    console.warn('[maps] The list of regions could not be read:', error);
    lists.delete(url);
  }
}
