/*
 * Colours the bars on both sides of a middle line by a bound field. For numbers, the first two
 * series get their colour as a third value, and the scale is limited to those two; otherwise
 * explainMarks describes the colours.
 */
import { listOf } from '../../../../../kernel/records';
import type { AxisOption } from '../../../../../platform/drawing';
import { explainMarks, hasNumericColour, type PointLayout, placeColourScale, rewritePoints } from '../colourScale';
import { decorateExistingSeries, type EncodingJob, seriesOf } from '../points';

/** The bars to both sides of the middle; what else is drawn keeps its colours. */
const SIDES = [0, 1];

export function compileBidirectional(job: EncodingJob): void {
  decorateExistingSeries(job);
  if (!job.context.colorField) return;
  if (!hasNumericColour(job)) {
    explainMarks(job);
    return;
  }
  const axes = listOf<AxisOption>(job.chartOptions.yAxis);
  const layout: PointLayout = {
    dimensions: ['value', 'category', 'color'],
    encode: { x: 0, y: 1, tooltip: [0, 1, 2] },
    valuesOf(value, index, colour, { yAxisIndex }) {
      // Each side may have its own category axis. With the names A and B, a bar of 40 at index 1
      // and colour 3 becomes [40, 'B', 3]; without a name the index stands in.
      const axis = axes[Number(yAxisIndex ?? 0)] ?? axes[0];
      return [listOf(value)[0], axis?.data?.[index] ?? index, colour];
    },
  };
  rewritePoints(job, seriesOf(job).slice(0, SIDES.length), layout);
  placeColourScale(job, { dimension: 2, seriesIndexes: SIDES });
}
