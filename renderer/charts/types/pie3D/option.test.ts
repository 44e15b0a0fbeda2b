/*
 * Checks the geometry of the solid pie without drawing it: where slices start and how high they
 * are, where a piece ends, and how settings become a hole, a size and a place.
 */
import { expect, test } from 'vitest';
import type { ChartConfig } from '../../contracts';
import { getPie3D, placeOf, shapeOf } from './option';
import { getParametricEquation, type ParametricSurface } from './surface';

const slices = (...values: number[]) => values.map((value, position) => ({ name: `${position}`, value }));
const surfaceOf = ({ parametricEquation }: { parametricEquation?: unknown }) => parametricEquation as ParametricSurface;
/** The height of the top face, in the middle of the ring. */
const topOf = (series: object) => surfaceOf(series).z(Math.PI, Math.PI / 2);

// Starts are running sums of the shares: 50, 30 and 20 begin at 0, 0.5 and 0.8. Two slices of 40
// both reach 2.5.
test.each([
  [
    [50, 30, 20],
    [0, 0.5, 0.8],
    [2.5, 1, 1],
  ],
  [
    [40, 40, 20],
    [0, 0.4, 0.8],
    [2.5, 2.5, 1],
  ],
])('slices of %j follow each other around the circle, and equal ones are as high', (values, starts, tops) => {
  const series = getPie3D(slices(...values));
  expect(series.map(({ pieData }) => (pieData as { startRatio: number }).startRatio)).toEqual(starts);
  expect(series.map(topOf)).toEqual(tops);
});

test('a piece ends at its own angles, and a selected one stands outside unless it is the whole ring', () => {
  const half = getParametricEquation(0, 0.5, false, 0.5);
  // Both values of u lie outside the half ring, which runs from 0 to π, so they must land on its
  // two ends.
  const ends = [-1, 5].map((u) => [half.x(u, 0), half.y(u, 0)].map((at) => Math.round(at * 100) / 100));
  expect(ends).toEqual([
    [1.5, 0],
    [-1.5, 0],
  ]);
  // The middle of a half ring points along y, so the whole shift shows there.
  const shift = (end: number) => getParametricEquation(0, end, true).y(0, 0);
  expect([shift(0.5), shift(1)]).toEqual([0.1, 0]);
});

// A bare 5 in `shape` means 0.5, and a word that is no size leaves 0.55. In the last case `shape`
// decides the size while `custom` still gives the hole.
test.each<[ChartConfig, number, number]>([
  [{}, 0, 0.55],
  [{ extensions: { shape: { radiusIn: 5, size: '70%' } } }, 0.5, 0.7],
  [{ extensions: { shape: { radiusIn: '50%', size: 'large' } } }, 0.5, 0.55],
  [{ custom: { radiusIn: '30%', radiusOut: 80 } }, 0.3, 0.8],
  [{ extensions: { shape: { size: 4 } }, custom: { radiusIn: '30%', radiusOut: 80 } }, 0.3, 0.4],
])('%j is a hole of %d and a size of %d', (chartConfig, innerRatio, size) => {
  expect(shapeOf(chartConfig)).toEqual({ innerRatio, size });
});

// The place is the distance from the middle: 40 gives -10%. An empty centre sets nothing for its
// direction.
test.each<[ChartConfig, object]>([
  [{}, {}],
  [{ extensions: { pieCenter: { centerX: 40, centerY: '' } } }, { left: '-10%', width: '100%' }],
  [{ custom: { centerX: '50%', centerY: '60%' } }, { left: '0%', width: '100%', top: '10%', height: '100%' }],
])('the middle of the pie stands where %j puts it', (chartConfig, place) => {
  expect(placeOf(chartConfig)).toEqual(place);
});
