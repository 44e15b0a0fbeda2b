import { explainMarks } from '../colourScale';
import { decorateExistingSeries, type EncodingJob, seriesOf } from '../points';

/**
 * The first series alone: the one behind it only shows how far the pictures could reach. The scale of the chart, which
 * tells the values of its pictures, gives way.
 */
export function compilePictorialBar(job: EncodingJob): void {
  const [foreground] = seriesOf(job);
  if (!foreground) return;
  decorateExistingSeries(job, [foreground]);
  if (job.context.colorField) explainMarks(job, { replaceNativeVisualMap: true });
}
