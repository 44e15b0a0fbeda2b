import type { RegionFeature } from './outlines';

interface Area {
  /** The outer ring, then its holes: longitudes and latitudes in turn. */
  rings: readonly Float64Array[];
  west: number;
  east: number;
  south: number;
  north: number;
}

function areaOf(rings: readonly number[][][]): Area {
  const flat = rings.map((ring) => Float64Array.from(ring.flatMap(([x, y]) => [x!, y!])));
  const area = { rings: flat, west: Infinity, east: -Infinity, south: Infinity, north: -Infinity };
  const [outer = new Float64Array()] = flat;
  for (let at = 0; at < outer.length; at += 2) {
    area.west = Math.min(area.west, outer[at]!);
    area.east = Math.max(area.east, outer[at]!);
    area.south = Math.min(area.south, outer[at + 1]!);
    area.north = Math.max(area.north, outer[at + 1]!);
  }
  return area;
}

/** Whether a line to the east crosses the rings an odd number of times. */
function holds({ rings }: Area, x: number, y: number): boolean {
  let inside = false;
  for (const ring of rings) {
    let [x2, y2] = [ring.at(-2)!, ring.at(-1)!];
    for (let at = 0; at < ring.length; at += 2) {
      const x1 = ring[at]!;
      const y1 = ring[at + 1]!;
      if (y1 > y !== y2 > y && x < ((x2 - x1) * (y - y1)) / (y2 - y1) + x1) inside = !inside;
      x2 = x1;
      y2 = y1;
    }
  }
  return inside;
}

const areasOf = ({ geometry }: RegionFeature): Area[] =>
  (geometry.type === 'Polygon' ? [geometry.coordinates] : geometry.coordinates).map(areaOf);

export type Box = Pick<Area, 'west' | 'east' | 'south' | 'north'>;

export const sizeOfBox = ({ west, east, south, north }: Box): number => (east - west) * (north - south);

/** What the largest part of a region takes of a map. */
export const boxOfRegion = (region: RegionFeature): Box =>
  areasOf(region).reduce((largest, area) => (sizeOfBox(area) > sizeOfBox(largest) ? area : largest));

/** Tells whether a place lies in one of the regions. Most are ruled out by the boxes around these, which is quick. */
export function regionTest(features: readonly RegionFeature[]): (longitude: number, latitude: number) => boolean {
  const areas = features.flatMap(areasOf);
  return (x, y) => {
    for (const area of areas) {
      if (x < area.west || x > area.east || y < area.south || y > area.north) continue;
      if (holds(area, x, y)) return true;
    }
    return false;
  };
}
