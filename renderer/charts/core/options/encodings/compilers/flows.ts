import { marksOf } from '../../../base/mark';
import { fitExtents } from '../context';
import { createMarkRowResolver, decorateExistingSeries, type EncodingJob, seriesOf } from '../points';

/** The nodes between which something flows: each stands for many rows. */
export function compileFlows(job: EncodingJob): void {
  const series = seriesOf(job);
  const resolve = createMarkRowResolver(job);
  fitExtents(
    job.context,
    series.flatMap((one, position) => marksOf(one, position).map(resolve)),
  );
  decorateExistingSeries(job, series, resolve);
}
