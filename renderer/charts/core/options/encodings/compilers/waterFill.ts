/*
 * Gives every mark the same summary of all rows, then puts the colour and text of that summary on
 * the first series. The scales are fitted to the rows before any colour is read.
 */
import { change } from '../changes';
import { colourOfRow, describeOneValue } from '../context';
import { decorateExistingSeries, type EncodingJob, seriesOf } from '../points';
import { summarizeRows } from '../rows';
import { formatTemplate } from '../templates';

/** All waves stand for one value. */
export function compileWaterFill(job: EncodingJob): void {
  const { chartOptions, context, encodings, rows } = job;
  describeOneValue(context, rows);
  const summary = summarizeRows(rows, encodings);
  decorateExistingSeries(job, seriesOf(job), () => summary);
  const [series] = seriesOf(job);
  if (!series) return;
  const color = colourOfRow(summary, context);
  if (color) {
    // The chart's own list of colours is replaced as well, so both places name the same single
    // colour.
    change(chartOptions, series, { color: [color] });
    change(chartOptions, chartOptions, { color: [color] });
  }
  const { show, fields, template } = encodings.label;
  if (fields.length === 0 && show !== false) return;
  const formatter = () => formatTemplate(template, summary, fields, false);
  change(chartOptions, series, { label: { ...series.label, show: show !== false && fields.length > 0, formatter } });
}
