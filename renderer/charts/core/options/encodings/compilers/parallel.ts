/*
 * Matches lines to rows by their index, and fits the scales to all rows before any colour is taken
 * from them.
 */
import { change } from '../changes';
import { colourOfRow, fitExtents } from '../context';
import { type EncodedPoint, type EncodingJob, pointOf, rowAt, seriesOf } from '../points';

/** Each line is one row. */
export function compileParallel(job: EncodingJob): void {
  fitExtents(job.context, job.rows);
  for (const series of seriesOf(job)) {
    if (!series.data) continue;
    const data = series.data.map((line, index) => {
      const row = rowAt(job, index);
      const color = colourOfRow(row, job.context);
      const point: EncodedPoint = { ...pointOf(line), __visualEncodingRow: row };
      // The colour goes into lineStyle beside its other settings; without a colour the line keeps
      // its style.
      return color ? { ...point, lineStyle: { ...(point.lineStyle as object | undefined), color } } : point;
    });
    change(job.chartOptions, series, { data });
  }
}
