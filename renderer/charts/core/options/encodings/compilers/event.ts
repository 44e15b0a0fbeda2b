/*
 * Colours event marks by a bound field, for both directions through one shared function. The two
 * layouts differ only in which axis counts the events; the other coordinate is always 0, and the
 * colour comes third, where the scale looks for it.
 */
import { explainMarks, hasNumericColour, type PointLayout, placeColourScale, rewritePoints } from '../colourScale';
import { decorateExistingSeries, type EncodingJob, seriesOf } from '../points';

const horizontal: PointLayout = {
  dimensions: ['category', 'value', 'color'],
  encode: { x: 0, y: 1, tooltip: [0, 1, 2] },
  valuesOf: (_value, index, colour) => [index, 0, colour],
};

const vertical: PointLayout = {
  dimensions: ['value', 'category', 'color'],
  encode: { x: 0, y: 1, tooltip: [0, 1, 2] },
  valuesOf: (_value, index, colour) => [0, index, colour],
};

/** Events have a place, no value. */
export const compileEvent = (job: EncodingJob): void => compileEvents(job, vertical);

export const compileHorizontalEvent = (job: EncodingJob): void => compileEvents(job, horizontal);

function compileEvents(job: EncodingJob, layout: PointLayout): void {
  decorateExistingSeries(job);
  const series = seriesOf(job);
  // Without a colour field or any series, no scale is placed and hasEncodingVisualMap is not set
  // here.
  if (!job.context.colorField || series.length === 0) return;
  if (hasNumericColour(job)) {
    rewritePoints(job, series, layout);
    placeColourScale(job, { dimension: 2 });
  } else explainMarks(job);
}
