/*
 * Colours 3D bars by a bound field. Numbers move into the point values, where a scale reads them;
 * other fields are left to explainMarks.
 */
import { listOf } from '../../../../../kernel/records';
import { explainMarks, hasNumericColour, type PointLayout, placeColourScale, rewritePoints } from '../colourScale';
import { decorateExistingSeries, type EncodingJob, seriesOf } from '../points';

const layout: PointLayout = {
  dimensions: ['category', 'value', 'base', 'color'],
  encode: { x: 0, y: 1, tooltip: [1, 3] },
  valuesOf(value, _index, colour) {
    const [first, second, third] = listOf(value);
    // The base is filled with 0 so that the colour stays at index 3: [2, 15] with colour 7 becomes
    // [2, 15, 0, 7].
    return [first, second, third ?? 0, colour];
  },
};

export function compileBar3D(job: EncodingJob): void {
  decorateExistingSeries(job);
  if (!job.context.colorField) return;
  if (hasNumericColour(job)) {
    rewritePoints(job, seriesOf(job), layout);
    placeColourScale(job, { is3D: true });
  } else explainMarks(job);
}
