/*
 * Folds all rows into one summary row and writes its colour and its text into the first series.
 * The scales are fitted to the single rows first, because the summary's colour is then read
 * against them. Only the first point is decorated, and the points after it stay as they are.
 */
import type { PlainRecord } from '../../../../../kernel/records';
import { change } from '../changes';
import { colourOfRow, describeOneValue } from '../context';
import { decoratePoint, type EncodingJob, seriesOf } from '../points';
import { summarizeRows } from '../rows';
import { formatTemplate } from '../templates';

const withColour = (part: unknown, color: string): PlainRecord => {
  const record = (part ?? {}) as PlainRecord;
  return { ...record, itemStyle: { ...(record.itemStyle as PlainRecord | undefined), color } };
};

/** One value for all rows: it colours the hand and the arc, and the text below them is the label. */
export function compileGauge(job: EncodingJob): void {
  const { chartOptions, context, encodings, rows } = job;
  describeOneValue(context, rows);
  const [series] = seriesOf(job);
  if (!series) return;
  const summary = summarizeRows(rows, encodings);
  if (series.data?.length) {
    change(chartOptions, series, { data: [decoratePoint(series.data[0], summary, context), ...series.data.slice(1)] });
  }
  // With numeric colours the scale spans the single rows, so a total beyond it takes the end
  // colour: 8 on a scale from 1 to 5 gives a ratio of 1.75, which is held to 1.
  const color = colourOfRow(summary, context);
  if (color) {
    const { itemStyle } = withColour(series, color);
    const [pointer, progress] = [withColour(series.pointer, color), withColour(series.progress, color)];
    change(chartOptions, series, { itemStyle, pointer, progress });
  }
  const { show, fields, template } = encodings.label;
  if (fields.length === 0 && show !== false) return;
  const formatter = () => formatTemplate(template, summary, fields, false);
  const detail = {
    ...(series.detail as PlainRecord | undefined),
    show: show !== false && fields.length > 0,
    formatter,
  };
  change(chartOptions, series, { detail });
}
