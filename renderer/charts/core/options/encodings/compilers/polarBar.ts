/*
 * Decorates the points and, for numeric colours, rewrites their values so that a scale can read
 * the colour there.
 */
import { listOf } from '../../../../../kernel/records';
import { hasNumericColour, type PointLayout, placeColourScale, rewritePoints } from '../colourScale';
import { decorateExistingSeries, type EncodingJob, getAxisCategories, seriesOf } from '../points';

export function compilePolarBar(job: EncodingJob): void {
  decorateExistingSeries(job);
  if (!hasNumericColour(job)) return;
  const categories = getAxisCategories(job);
  const layout: PointLayout = {
    dimensions: ['value', 'category', 'size', 'color'],
    encode: { angle: 0, radius: 1, tooltip: [0, 1, 3] },
    // 20 in category A with colour 3 becomes [20, 'A', null, 3]: the empty size keeps the colour
    // at index 3.
    valuesOf: (value, index, colour) => [listOf(value)[0], categories[index] ?? index, null, colour],
  };
  rewritePoints(job, seriesOf(job), layout);
  placeColourScale(job);
}
