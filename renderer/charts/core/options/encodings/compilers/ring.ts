/*
 * Folds all rows into one summary row and puts its colour and text on the first point of the
 * second series, leaving the points after it alone. The context is described before the check for
 * points, so its flags are set even when nothing is drawn.
 */
import type { ItemStyleOption, LabelOption } from '../../../../../platform/drawing';
import { change } from '../changes';
import { colourOfRow, describeOneValue } from '../context';
import { decoratePoint, type EncodingJob, seriesOf } from '../points';
import { summarizeRows } from '../rows';
import { formatTemplate } from '../templates';

/** The value is the first point of the second series. */
export function compileRing(job: EncodingJob): void {
  const { chartOptions, context, encodings, rows } = job;
  describeOneValue(context, rows);
  const series = seriesOf(job)[1];
  if (!series?.data?.length) return;
  const summary = summarizeRows(rows, encodings);
  const point = decoratePoint(series.data[0], summary, context);
  const color = colourOfRow(summary, context);
  if (color) {
    const { normal, emphasis, ...style } = (point.itemStyle ?? {}) as ItemStyleOption;
    // Both states get the colour, so that it holds under the pointer too, and each keeps its other
    // settings.
    point.itemStyle = { ...style, normal: { ...normal, color }, emphasis: { ...emphasis, color } };
  }
  const { show, fields, template } = encodings.label;
  if (fields.length > 0 || show === false) {
    const label = (point.label ?? {}) as LabelOption;
    // A finished text, not a function: the summary is already final here.
    const formatter = formatTemplate(template, summary, fields, false);
    point.label = { ...label, normal: { ...label.normal, show: show !== false && fields.length > 0, formatter } };
  }
  change(chartOptions, series, { data: [point, ...series.data.slice(1)] });
}
