/*
 * Decorates the first series in full and gives the points of the second only their rows and sizes,
 * with one resolver for both.
 */
import { marksOf } from '../../../base/mark';
import { change } from '../changes';
import { sizeOfRow } from '../context';
import { createMarkRowResolver, decorateExistingSeries, type EncodingJob, pointOf, seriesOf } from '../points';

/** The line of the running share keeps its colour, or it would fall apart. */
export function compilePareto(job: EncodingJob): void {
  const { chartOptions, context } = job;
  const [bars, line] = seriesOf(job);
  const resolve = createMarkRowResolver(job);
  if (bars) decorateExistingSeries(job, [bars], resolve);
  if (!line?.data) return;
  const data = marksOf(line, 1).map((point) => {
    const row = resolve(point);
    const symbolSize = sizeOfRow(row, context);
    return { ...pointOf(point.data), __visualEncodingRow: row, ...(symbolSize !== undefined && { symbolSize }) };
  });
  // Sizes show only where symbols are drawn, so a size field turns them on; otherwise the line's
  // own setting stays.
  change(chartOptions, line, { data, ...(context.sizeField && line.type === 'line' && { showSymbol: true }) });
}
