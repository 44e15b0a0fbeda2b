import { listOf } from '../../../kernel/records';
import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import type { BarStyle } from '../../contracts';
import { resolveColor } from '../theme/resolveColor';
import { themeManager } from '../theme/ThemeManager';
import { barCorners } from './corners';

/** So many beside each other are as narrow as a hair: they have no corners to round, and rounding is what takes the time. */
const MANY_BARS = 300;

/** Neither have the bars of a stack that lie under others. Values below zero are stacked downwards. */
export function flattenBars(chartOptions: ChartOption): void {
  // The signs that a stack has so far at each place, from its top.
  const stacks = new Map<unknown, { rises: Set<number>; falls: Set<number> }>();
  const bars = listOf<SeriesOption>(chartOptions.series).filter(({ type }) => type === 'bar');
  const besideEachOther = new Set(bars.map((series) => series.stack || series)).size;
  for (const series of bars.toReversed()) {
    const { stack, data = [] } = series;
    const { rises, falls } = stacks.get(stack) ?? { rises: new Set(), falls: new Set() };
    if (stack) stacks.set(stack, { rises, falls });
    let isCovered = false;
    data.forEach((value, place) => {
      const number = Number(value);
      if (!number) return;
      const above = number > 0 ? rises : falls;
      isCovered ||= above.has(place);
      above.add(place);
    });
    if (isCovered || data.length * besideEachOther >= MANY_BARS)
      series.itemStyle = { ...series.itemStyle, borderRadius: 0 };
  }
}

/** Width, ground and corners of all bars. */
export function applyBarStyle(style: BarStyle = {}, chartOptions: ChartOption, isHorizontal = false): void {
  const { fixedWidth, customBarWidth, barWidth, showBackground, backgroundColor, customRadius } = style;
  const width = fixedWidth ? customBarWidth : barWidth;
  // The drawing theme rounds the tops of upright bars.
  const own = isHorizontal ? themeManager.tokens.barHorizontalRadius : undefined;
  const corners = barCorners(customRadius, isHorizontal);
  for (const series of listOf<SeriesOption>(chartOptions.series)) {
    if (series.type && series.type !== 'bar') continue;
    // The theme keeps bars slim until an author says how wide they are.
    if (width !== undefined && width !== null) Object.assign(series, { barWidth: `${width}%`, barMaxWidth: '100%' });
    if (showBackground !== undefined) {
      series.showBackground = Boolean(showBackground);
      series.backgroundStyle = { color: resolveColor(backgroundColor) || 'rgba(180, 180, 180, 0.2)' };
    }
    const radius = corners ?? series.itemStyle?.borderRadius ?? own;
    if (radius !== undefined) series.itemStyle = { ...series.itemStyle, borderRadius: radius as number[] };
  }
}
