/*
 * Writes colours into the item styles of a chart's series. A sample takes plain colours from a
 * palette by position, while a widget's series gain or lose an author's gradient by name, and
 * those without a matching entry stay as they are.
 */
import { isRecord, listOf } from '../../../kernel/records';
import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import { gradientBetween } from './gradients';
import type { OptionTarget } from './target';

const FIXED_PALETTE = ['#538FE2', '#F59E0B', '#10B981', '#8B5CF6', '#06B6D4'];

/** Colours the series of a sample, which no settings colour yet. */
export function colourSample(chartOptions: ChartOption, palette: readonly string[] = FIXED_PALETTE): void {
  listOf<SeriesOption>(chartOptions.series).forEach((series, position) => {
    // The palette starts again when it runs out: with five colours, the sixth series (position 5)
    // takes entry 5 % 5 = 0.
    series.itemStyle = { ...series.itemStyle, color: palette[position % palette.length] };
  });
}

interface NamedGradient {
  name?: string;
  startColor: string;
  endColor: string;
}

/** Sets or removes the gradients that an author chose for single series. */
export function setChartColor({ that }: { that: OptionTarget }): void {
  const settings = that.extensions.seriesColors;
  if (!isRecord(settings) || !Array.isArray(settings.colorStops)) return;
  for (const series of listOf<SeriesOption>(that.chartOptions.series)) {
    const gradient = (settings.colorStops as NamedGradient[]).find(({ name }) => name === series.name);
    if (!gradient) continue;
    // The colour goes into the nested normal style where there is one, changed in place; a flat
    // style is copied first.
    const style = series.itemStyle?.normal ?? { ...series.itemStyle };
    if (settings.use) style.color = gradientBetween(gradient.startColor, gradient.endColor);
    else delete style.color;
    series.itemStyle = series.itemStyle?.normal ? { ...series.itemStyle, normal: style } : style;
  }
}
