import { applyLabels } from '../labels';
import { decorateExistingSeries, type EncodingJob, seriesOf } from '../points';

/** The bars in front; those behind them are the track. */
export function compileProgressBar(job: EncodingJob): void {
  const bars = seriesOf(job).slice(0, 1);
  decorateExistingSeries(job, bars);
  applyLabels(job, bars);
  job.context.hasEncodingLabels = true;
}
