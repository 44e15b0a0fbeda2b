import { LmColor } from '../../../kernel/colour/LmColor';
import { isGiven, listOf, recordOf } from '../../../kernel/records';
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

/** What a bar can take of its category, in percent, while all of them fit in beside each other. */
function roomOfBar(bars: readonly SeriesOption[], isHorizontal: boolean): number {
  const columns = new Map<unknown, Set<unknown>>();
  for (const series of bars) {
    const axis = (isHorizontal ? series.yAxisIndex : series.xAxisIndex) ?? 0;
    columns.set(axis, (columns.get(axis) ?? new Set()).add(series.stack || series));
  }
  const most = Math.max(...[...columns.values()].map(({ size }) => size));
  const gap = Number.parseFloat(String(bars[0]?.barGap ?? DEFAULT_GAP)) / 100;
  return 100 / (most + (most - 1) * gap);
}

/** Between two bars, in percent of their width, unless their series say otherwise. */
const DEFAULT_GAP = 10;

/** Each bar of a stack has a ground in the whole length of its axis: together these have the chosen colour. */
function thinGrounds(bars: readonly SeriesOption[]): void {
  const placeOf = ({ stack, xAxisIndex, yAxisIndex }: SeriesOption) => [stack, xAxisIndex, yAxisIndex].join();
  const shown = bars.filter(({ showBackground, stack }) => showBackground && stack);
  const layers = new Map<string, number>();
  for (const place of shown.map(placeOf)) layers.set(place, (layers.get(place) ?? 0) + 1);
  for (const series of shown) {
    const count = layers.get(placeOf(series))!;
    const colour = new LmColor(String(recordOf(series.backgroundStyle).color ?? ''));
    const { a } = colour.toRgb();
    if (count > 1 && a < 1)
      series.backgroundStyle = { color: colour.setAlpha(1 - (1 - a) ** (1 / count)).toRgbString() };
  }
}

/** Width, ground and corners of all bars. */
export function applyBarStyle(style: BarStyle = {}, chartOptions: ChartOption, isHorizontal = false): void {
  const { fixedWidth, customBarWidth, barWidth, showBackground, backgroundColor, customRadius } = style;
  const width = fixedWidth ? customBarWidth : barWidth;
  // The drawing theme rounds the tops of upright bars.
  const own = isHorizontal ? themeManager.tokens.barHorizontalRadius : undefined;
  const corners = barCorners(customRadius, isHorizontal);
  const bars = listOf<SeriesOption>(chartOptions.series).filter(({ type }) => !type || type === 'bar');
  // The theme keeps bars slim until an author says how wide they are.
  const ownWidth = isGiven(width) && { barWidth: `${width}%`, barMaxWidth: `${roomOfBar(bars, isHorizontal)}%` };
  for (const series of bars) {
    Object.assign(series, ownWidth);
    if (showBackground !== undefined) {
      series.showBackground = Boolean(showBackground);
      series.backgroundStyle = { color: resolveColor(backgroundColor) || 'rgba(180, 180, 180, 0.2)' };
    }
    const radius = corners ?? series.itemStyle?.borderRadius ?? own;
    if (radius !== undefined) series.itemStyle = { ...series.itemStyle, borderRadius: radius as number[] };
  }
  thinGrounds(bars);
}
