/*
 * Gives the places and lines of a flow map the colour and size of the row behind each mark. Places
 * show size as their symbol, lines as their width.
 */
import type { PlainRecord } from '../../../../../kernel/records';
import { marksOf } from '../../../base/mark';
import { change } from '../changes';
import { colourOfRow, fitExtents, sizeOfRow } from '../context';
import { applyLabels } from '../labels';
import { type EncodingJob, pointOf, rowAt, seriesOf } from '../points';

/** Places, and between them the lines of the second and third series. */
export function compileFlowMap(job: EncodingJob): void {
  const { chartOptions, context } = job;
  // Replaces the extents that compileVisualEncodings fitted to drawn or summarised rows, and has
  // to come before any colour or size is read.
  fitExtents(job.context, job.rows);
  seriesOf(job).forEach((series, seriesIndex) => {
    if (!series.data) return;
    const isLines = seriesIndex === 1 || seriesIndex === 2;
    const data = marksOf(series, seriesIndex).map((mark) => {
      const { data: entry } = mark;
      // A place stands for all routes that end there.
      const position = job.rowOf(mark);
      if (position === undefined) return entry;
      const row = rowAt(job, position);
      const color = colourOfRow(row, context);
      const size = sizeOfRow(row, context);
      const point = { ...pointOf(entry), __visualEncodingRow: row } as PlainRecord;
      const key = isLines ? 'lineStyle' : 'itemStyle';
      // A quarter of the size, but at least 1: size 20 gives width 5, size 2 gives 1 instead of
      // 0.5.
      const width = isLines && size !== undefined ? { width: Math.max(1, size / 4) } : {};
      point[key] = { ...(point[key] as PlainRecord | undefined), ...(color && { color }), ...width };
      return isLines || size === undefined ? point : { ...point, symbolSize: size };
    });
    change(chartOptions, series, { data });
  });
  // The places keep their names.
  applyLabels(job, seriesOf(job).slice(2, 3));
  // Keeps compileVisualEncodings from labelling all series afterwards; only the third gets labels
  // here.
  context.hasEncodingLabels = true;
}
