import { ECPolygon, ECPolyline } from 'echarts/lib/chart/line/poly.js';

/*
 * A line over 20,000 customers has many points in each column of pixels, and an area below it halts the page for two seconds
 * whenever it is painted. Of such a column nobody sees more than the first and last point and the outermost ones.
 */

interface LineShape {
  /** Across and down, by turns. */
  points: ArrayLike<number>;
  /** The lower edge of an area. */
  stackedOnPoints?: ArrayLike<number>;
}

/** So many points of a column are painted in any case. */
const FEW = 4;

/** Where the points stand that can be seen. Both edges of an area have theirs in the same columns. */
function seenPlaces(points: ArrayLike<number>, edges: readonly ArrayLike<number>[]): number[] {
  const { length } = points;
  // A point without a value ends the line, and has a column of its own.
  const columnOf = (place: number) => (Number.isNaN(points[place + 1]) ? Number.NaN : Math.round(points[place]!));
  const seen: number[] = [];
  for (let start = 0, end = 0; start < length; start = end) {
    const column = columnOf(start);
    do end += 2;
    while (end < length && columnOf(end) === column);
    const isCrowded = end - start > 2 * FEW;
    const outermost = isCrowded ? edges.flatMap((edge) => outermostOf(edge, start, end)) : [];
    for (let place = start; place < end; place += 2) {
      if (!isCrowded || place === start || place === end - 2 || outermost.includes(place)) seen.push(place);
    }
  }
  return seen;
}

function outermostOf(edge: ArrayLike<number>, start: number, end: number): number[] {
  let [highest, lowest] = [start, start];
  for (let place = start; place < end; place += 2) {
    if (edge[place + 1]! < edge[highest + 1]!) highest = place;
    if (edge[place + 1]! > edge[lowest + 1]!) lowest = place;
  }
  return [highest, lowest];
}

function thin<Shape extends LineShape>(shape: Shape): Shape {
  const { points, stackedOnPoints } = shape;
  const places = seenPlaces(points, stackedOnPoints ? [points, stackedOnPoints] : [points]);
  if (places.length === points.length / 2) return shape;
  const seenOf = (edge: ArrayLike<number>) => places.flatMap((place) => [edge[place]!, edge[place + 1]!]);
  return { ...shape, points: seenOf(points), ...(stackedOnPoints && { stackedOnPoints: seenOf(stackedOnPoints) }) };
}

interface LineClass {
  prototype: { buildPath(context: object, shape: LineShape): void };
}

for (const { prototype } of [ECPolyline, ECPolygon] as LineClass[]) {
  const { buildPath } = prototype;
  prototype.buildPath = function (context, shape) {
    buildPath.call(this, context, thin(shape));
  };
}
