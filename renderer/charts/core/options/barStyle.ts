import { listOf } from '../../../kernel/records';
import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import type { BarStyle, CornerRadius } from '../../contracts';
import { _resolveAutoBarRadius } from './seriesExtensions';

/** Bars as narrow as a hair have no corners to round, and rounding is what takes the time. */
const MOST_ROUNDED = 300;

export function flattenNarrowBars(chartOptions: ChartOption): void {
  for (const series of listOf<SeriesOption>(chartOptions.series)) {
    if (series.type !== 'bar' || (series.data?.length ?? 0) <= MOST_ROUNDED) continue;
    series.itemStyle = { ...series.itemStyle, borderRadius: 0 };
  }
}

const CORNERS = ['topLeft', 'topRight', 'bottomRight', 'bottomLeft'] as const;

/** The four corners of a setting, as numbers or as CSS lengths. */
export function parseRadiusConfig(radius: CornerRadius | undefined, asCss: true): string[];
export function parseRadiusConfig(radius: CornerRadius | undefined, asCss?: false): number[];
export function parseRadiusConfig(radius: CornerRadius | undefined, asCss = false): (number | string)[] {
  return CORNERS.map((corner) => {
    const value = Number.parseFloat(String(radius?.enable?.[corner])) || 0;
    return asCss ? `${value}px` : value;
  });
}

/** Width, ground and corners of all bars. */
export function applyBarStyle(style: BarStyle | undefined, chartOptions: ChartOption, isHorizontal = false): void {
  if (!style) return;
  const { fixedWidth, customBarWidth, barWidth, showBackground, backgroundColor, customRadius } = style;
  const width = fixedWidth ? customBarWidth : barWidth;
  const radius = customRadius?.useVal
    ? (_resolveAutoBarRadius(customRadius, isHorizontal) ?? parseRadiusConfig(customRadius))
    : undefined;
  for (const series of listOf<SeriesOption>(chartOptions.series)) {
    if (series.type && series.type !== 'bar') continue;
    if (width !== undefined && width !== null) series.barWidth = `${width}%`;
    if (showBackground !== undefined) {
      series.showBackground = Boolean(showBackground);
      series.backgroundStyle = { color: backgroundColor || 'rgba(180, 180, 180, 0.2)' };
    }
    if (radius !== undefined) series.itemStyle = { ...series.itemStyle, borderRadius: radius as number[] };
  }
}
