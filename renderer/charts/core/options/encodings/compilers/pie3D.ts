/*
 * Stores on each series the row of its slice, found by name or else by position, together with the
 * colour of that row. The tooltip later finds the row through the index of the series it is asked
 * about, so it relies on the rows being stored on these same series, in this order.
 */
import { isRecord, type PlainRecord } from '../../../../../kernel/records';
import type { PointEvent } from '../../../../../platform/drawing';
import { change } from '../changes';
import { colourOfRow } from '../context';
import type { Row } from '../fields';
import { type EncodingJob, rowAt, seriesOf, summariesOf } from '../points';
import { formatTemplate } from '../templates';

/** Each slice is a series. */
export function compilePie3D(job: EncodingJob): void {
  const { chartOptions, context, encodings } = job;
  context.hasEncodingTooltip = true;
  const summaries = summariesOf(job);
  const slices = seriesOf(job);
  slices.forEach((slice, position) => {
    const name = isRecord(slice.pieData) ? slice.pieData.name : undefined;
    const row = summaries.get(String(name)) ?? rowAt(job, position);
    const color = colourOfRow(row, context);
    change(chartOptions, slice, {
      __visualEncodingRow: row,
      ...(color && { itemStyle: { ...slice.itemStyle, color } }),
    });
  });
  const { fields, show, template } = encodings.tooltip;
  // Without tooltip fields the chart's own tooltip stays, unless it is to be hidden; the flag set
  // above holds either way.
  if (fields.length === 0 && show !== false) return;
  const formatter = ({ seriesIndex = 0 }: PointEvent) =>
    formatTemplate(template, (slices[seriesIndex]?.__visualEncodingRow ?? {}) as Row, fields, true);
  const tooltip: PlainRecord = { ...chartOptions.tooltip, show: show !== false, formatter };
  change(chartOptions, chartOptions, { tooltip });
}
