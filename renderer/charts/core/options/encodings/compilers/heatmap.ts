import { isRecord, listOf } from '../../../../../kernel/records';
import { change } from '../changes';
import { colourValue, explainMarks, hasNumericColour } from '../colourScale';
import { createMarkRowResolver, decorateExistingSeries, type EncodingJob, pointOf, seriesOf } from '../points';

/** The cells are coloured by the scale of the chart, which reads the encoded value instead. */
export function compileHeatmap(job: EncodingJob): void {
  const { chartType, chartOptions, context } = job;
  const [own] = listOf(chartOptions.visualMap).filter(isRecord);
  if (context.colorField && !hasNumericColour(job)) {
    decorateExistingSeries(job);
    // The kind can't be drawn without a scale.
    change(chartOptions, chartOptions, { visualMap: { ...own, show: false } });
    explainMarks(job);
    return;
  }
  const dimension = chartType === 'Thermal' ? 3 : 2;
  const resolve = createMarkRowResolver(job);
  for (const series of seriesOf(job)) {
    if (!series.data) continue;
    const data = series.data.map((cell, index) => {
      const point = pointOf(cell);
      const row = resolve(cell, index);
      const value = [...listOf(point.value)];
      if (context.colorField) value[dimension] = colourValue(row, context);
      return { ...point, value, __visualEncodingRow: row };
    });
    change(chartOptions, series, { data });
  }
  if (!context.colorField) return;
  const [min, max] = context.colorExtent;
  const { minColor, maxColor } = context.colorSettings;
  change(chartOptions, chartOptions, {
    visualMap: { ...own, min, max, dimension, inRange: { color: [minColor, maxColor] } },
  });
  context.hasEncodingVisualMap = true;
}
