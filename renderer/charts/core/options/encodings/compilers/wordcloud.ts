/*
 * Gives each word of the first series its row, its colour as a text style and its size as its
 * value.
 */
import type { PlainRecord } from '../../../../../kernel/records';
import { marksOf } from '../../../base/mark';
import { change } from '../changes';
import { colourOfRow, sizeOfRow, sizeRange } from '../context';
import { createMarkRowResolver, type EncodingJob, pointOf, seriesOf } from '../points';

export function compileWordcloud(job: EncodingJob): void {
  const { chartOptions, context } = job;
  const [series] = seriesOf(job);
  if (!series?.data) return;
  const resolve = createMarkRowResolver(job);
  const data = marksOf(series, 0).map((word) => {
    const row = resolve(word);
    const point = { ...pointOf(word.data), __visualEncodingRow: row } as PlainRecord;
    const color = colourOfRow(row, context);
    const size = sizeOfRow(row, context);
    if (color) point.textStyle = { ...(point.textStyle as PlainRecord | undefined), color };
    // A row without a number for the size leaves the word its own value.
    return size === undefined ? point : { ...point, value: size };
  });
  change(chartOptions, series, { data });
  if (!context.sizeField) return;
  const [least, most] = sizeRange(context.sizeSettings);
  // No end may fall below one pixel: a least size of 0.5 becomes 1, while 0 has already become 8
  // in sizeRange.
  change(chartOptions, series, { sizeRange: [Math.max(1, least), Math.max(1, most)] });
}
