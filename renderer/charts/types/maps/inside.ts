import type { RegionFeature } from './outlines';

interface Area {
  /** The outer ring, then its holes. */
  rings: readonly (readonly number[][])[];
  west: number;
  east: number;
  south: number;
  north: number;
}

function areaOf(rings: readonly number[][][]): Area {
  const area: Area = { rings, west: Infinity, east: -Infinity, south: Infinity, north: -Infinity };
  for (const [x, y] of rings[0] ?? []) {
    area.west = Math.min(area.west, x!);
    area.east = Math.max(area.east, x!);
    area.south = Math.min(area.south, y!);
    area.north = Math.max(area.north, y!);
  }
  return area;
}

/** Whether a line to the east crosses the rings an odd number of times. */
function holds({ rings }: Area, x: number, y: number): boolean {
  let inside = false;
  for (const ring of rings) {
    for (let at = 0, before = ring.length - 1; at < ring.length; before = at++) {
      const [x1, y1] = ring[at] as [number, number];
      const [x2, y2] = ring[before] as [number, number];
      if (y1 > y !== y2 > y && x < ((x2 - x1) * (y - y1)) / (y2 - y1) + x1) inside = !inside;
    }
  }
  return inside;
}

/** Tells whether a place lies in one of the regions. Most are ruled out by the boxes around these, which is quick. */
export function regionTest(features: readonly RegionFeature[]): (longitude: number, latitude: number) => boolean {
  const areas = features.flatMap(({ geometry }) =>
    (geometry.type === 'Polygon' ? [geometry.coordinates] : geometry.coordinates).map(areaOf),
  );
  return (x, y) =>
    areas.some((area) => x >= area.west && x <= area.east && y >= area.south && y <= area.north && holds(area, x, y));
}
