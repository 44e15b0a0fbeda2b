/*
 * Writes the number of the colour field into the value of each cell and lets the chart's first
 * scale, with its other settings kept, read it there. A colour field without numeric colours goes
 * another way: the points themselves are decorated and that scale is hidden. Without a colour
 * field the cells only receive their rows, and the scale stays as it was.
 */
import { isRecord, listOf } from '../../../../../kernel/records';
import { marksOf } from '../../../base/mark';
import { change } from '../changes';
import { colourValue, explainMarks, hasNumericColour } from '../colourScale';
import { scaleColours } from '../context';
import { createMarkRowResolver, decorateExistingSeries, type EncodingJob, pointOf, seriesOf } from '../points';

/** The cells are coloured by the scale of the chart, which reads the encoded value instead, at that place among their values. */
export function compileHeatmap(job: EncodingJob, dimension = 2): void {
  const { chartOptions, context } = job;
  const [own] = listOf(chartOptions.visualMap).filter(isRecord);
  if (context.colorField && !hasNumericColour(job)) {
    decorateExistingSeries(job);
    // The kind can't be drawn without a scale.
    change(chartOptions, chartOptions, { visualMap: { ...own, show: false } });
    explainMarks(job);
    return;
  }
  const resolve = createMarkRowResolver(job);
  seriesOf(job).forEach((series, position) => {
    if (!series.data) return;
    const data = marksOf(series, position).map((cell) => {
      const point = pointOf(cell.data);
      const row = resolve(cell);
      // A copy, since the next line writes into it. With dimension 2, a colour value of 3 turns
      // the cell at 0, 0 into [0, 0, 3]; with dimension 3 the entry at index 2 stays.
      const value = [...listOf(point.value)];
      if (context.colorField) value[dimension] = colourValue(row, context);
      return { ...point, value, __visualEncodingRow: row };
    });
    change(chartOptions, series, { data });
  });
  if (!context.colorField) return;
  const [min, max] = context.colorExtent;
  change(chartOptions, chartOptions, {
    visualMap: { ...own, min, max, dimension, inRange: { color: scaleColours(context.colorSettings) } },
  });
  context.hasEncodingVisualMap = true;
}
