import { getGradientPercentColor } from '../../../kernel/colour/LmColor';
import { isRecord, listOf } from '../../../kernel/records';
import type { SeriesOption } from '../../../platform/drawing';
import type { LMChart } from '../LMChart';
import { themeManager } from '../theme/ThemeManager';
import { generateGradientColors, gradientBetween } from './gradients';
import { _findSeriesColorItem, _normalizeSeriesColorItems, _resolveSeriesColorValue } from './seriesColours';

interface NamedGradient {
  name?: string;
  startColor: string;
  endColor: string;
}

/** Sets or removes the gradients that an author chose for single series. */
export function setChartColor({ that }: { that: LMChart }): void {
  const settings = that.extensions.seriesColors;
  if (!isRecord(settings) || !Array.isArray(settings.colorStops)) return;
  for (const series of listOf<SeriesOption>(that.chartOptions.series)) {
    const gradient = (settings.colorStops as NamedGradient[]).find(({ name }) => name === series.name);
    if (!gradient) continue;
    const style = series.itemStyle?.normal ?? { ...series.itemStyle };
    if (settings.use) style.color = gradientBetween(gradient.startColor, gradient.endColor);
    else delete style.color;
    series.itemStyle = series.itemStyle?.normal ? { ...series.itemStyle, normal: style } : style;
  }
}

/** Colours the series from the settings that a type keeps beside the shared ones. */
export function setColor({ that, customNewColor }: { that: LMChart; customNewColor?: unknown }): void {
  const colours = _normalizeSeriesColorItems(customNewColor);
  listOf<SeriesOption>(that.chartOptions.series).forEach((series, position) => {
    const colour = _resolveSeriesColorValue(_findSeriesColorItem(colours, series, position), position);
    if (colour) series.itemStyle = { ...series.itemStyle, color: colour };
  });
}

/** A scale of colours from low to high values. */
export interface ColourScale {
  /** How many colours the scale has. */
  scaleNum: number;
  /** The low end, the middle, which only counts when it is in use, and the high end. */
  list: { color: string; value?: number; isUse?: boolean }[];
}

interface Extent {
  min: number;
  max: number;
}

/** More steps than these would tell no more colours apart. */
const SAMPLE_LIMIT = 100;

/** The colours of the scale over the values that are drawn. */
export function setCustomScalePanel({ scaleNum, list }: ColourScale, { min, max }: Extent): (string | undefined)[] {
  const [low, middle, high] = list;
  if (!low || !middle || !high) return [];
  const spans = middle.isUse ? [Number(middle.value) - min, max - Number(middle.value)] : [max - min];
  const step = spans.some((span) => span > SAMPLE_LIMIT) ? SAMPLE_LIMIT : 1;
  const colours = middle.isUse ? [low.color, middle.color, high.color] : [low.color, high.color];
  const panel = spans.flatMap((span, position) =>
    generateGradientColors(colours[position]!, colours[position + 1]!, Math.floor(span / step)),
  );
  const stride = Math.floor(Math.floor((max - min) / scaleNum) / step);
  return Array.from({ length: scaleNum }, (_, position) => {
    if (position === 0) return panel[0];
    const isLast = position === scaleNum - 1;
    return isLast && max > stride * position ? panel.at(-1) : panel[position * stride];
  });
}

function extentOf({ dataHandler }: LMChart): Extent | undefined {
  const [measure] = dataHandler.bindMeasures;
  let [min, max] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const value of measure ? dataHandler.getDataByColumn(measure.uuid) : []) {
    if (typeof value !== 'number' || Number.isNaN(value)) continue;
    min = Math.min(min, value);
    max = Math.max(max, value);
  }
  return min <= max ? { min, max } : undefined;
}

const isColourScale = (value: unknown): value is ColourScale => isRecord(value) && Array.isArray(value.list);

/** Colours the points by their value where an author mixed a scale for them. */
export function visualMapFn({ that }: { that: LMChart }): void {
  const settings = that.extensions.seriesColors;
  const scale = isRecord(settings) ? settings.newColor : undefined;
  const extent = extentOf(that);
  if (!isColourScale(scale) || !extent) return;
  const color = setCustomScalePanel(scale, extent).filter(Boolean);
  if (color.length > 0) that.chartOptions.visualMap = visualMapOf(extent, color);
}

const visualMapOf = ({ min, max }: Extent, color: unknown[]) => ({
  show: themeManager.tokens.visualMapShow,
  type: 'continuous',
  // The library draws nothing for a range without extent.
  min: min === max ? Math.min(0, min) : min,
  max: min === max ? Math.max(1, max) : max,
  seriesIndex: 0,
  inRange: { color },
});

/** Colours the points of the first series by their value, from pale to the theme's colour unless settings say more. */
export function setvisualMap({ that, visualMap }: { that: LMChart; visualMap?: unknown }): void {
  const extent = extentOf(that);
  if (!extent) return;
  const { primaryColor, surfaceBg } = themeManager.tokens;
  // Mixed with the ground, not transparent: the grid must not shine through the bars.
  const pale = getGradientPercentColor(
    [
      { percent: 0, color: surfaceBg },
      { percent: 100, color: primaryColor },
    ],
    45,
  );
  const settings = visualMap ?? that.chartOptions.visualMap;
  const [own] = listOf(settings).filter(isRecord);
  that.chartOptions.visualMap = { ...visualMapOf(extent, [pale, primaryColor]), ...own };
  visualMapFn({ that });
}
