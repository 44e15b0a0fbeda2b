/** What authors of maps bring along: a floor plan, and the sales areas of a city. */

const hall = (name: string, x: number, y: number, width: number, height: number) =>
  `<path name="${name}" d="M${x} ${y}h${width}v${height}h${-width}z"/>`;

/**
 * Halls lie 6 units apart: the first ends at 190 and the next begins at 196. The outer ones end
 * exactly at the viewBox, 402 + 198 = 600 and 272 + 68 = 340.
 */
export const floorPlan = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 600 340">
${hall('生鲜', 0, 0, 190, 130)}
${hall('粮油', 196, 0, 200, 130)}
${hall('酒水', 402, 0, 198, 130)}
${hall('日用', 0, 136, 130, 204)}
${hall('家电', 136, 136, 260, 130)}
${hall('服装', 402, 136, 198, 130)}
${hall('收银', 136, 272, 464, 68)}
</svg>`;

/**
 * GeoJSON wants a ring to end where it began, so the first point is repeated here and callers pass
 * each corner once.
 */
const area = (name: string, ring: readonly (readonly [number, number])[]) => ({
  type: 'Feature',
  properties: { name },
  geometry: { type: 'Polygon', coordinates: [[...ring, ring[0]]] },
});

/**
 * All four areas meet in this corner.
 */
const MIDDLE = [104.07, 30.66] as const;

/**
 * Neighbours repeat the same border points, so moving one means changing it in both areas.
 */
export const salesAreas = {
  type: 'FeatureCollection',
  features: [
    area('城北', [MIDDLE, [103.98, 30.75], [104.06, 30.8], [104.16, 30.74]]),
    area('城东', [MIDDLE, [104.16, 30.74], [104.22, 30.66], [104.15, 30.58]]),
    area('城南', [MIDDLE, [104.15, 30.58], [104.07, 30.5], [103.97, 30.58]]),
    area('城西', [MIDDLE, [103.97, 30.58], [103.91, 30.67], [103.98, 30.75]]),
  ],
};
