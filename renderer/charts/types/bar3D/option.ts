/*
 * Holds the starting option of solid bars and turns ordinary series into custom ones. Points first
 * become triples of category, value and base; then each series gets a function that draws it, and
 * the value axis learns how far the piles reach.
 */
import { isGiven, isRecord, listOf } from '../../../kernel/records';
import type { AxisOption, ChartOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import type { ThemeTokens } from '../../core/theme/tokens';
import { heightOf, makeRenderItem } from './solid';

export const bar3DOption = (tokens: ThemeTokens): ChartOption => ({
  tooltip: { trigger: 'item' },
  legend: { show: true, top: 0 },
  grid: { containLabel: true },
  xAxis: {
    type: 'category',
    silent: false,
    triggerEvent: true,
    data: [],
    axisTick: { show: false },
    axisLine: { show: true },
    axisLabel: { show: true, rotate: 0, margin: 10, color: tokens.textColorSecondary },
  },
  yAxis: { type: 'value', axisLabel: { show: true }, splitLine: { show: false } },
  series: [],
});

/** A bar as it is drawn: its category, its value, and what lies under it. */
export type SolidPoint = [category: number, value: number, base: number];

/** Gives every bar its place, on top of those of the earlier series if they are stacked. */
export function transformSeriesDataForRender({ series }: ChartOption, stack: boolean): void {
  // One running total per category, carried from series to series. Stacked values of 30 and then
  // 20 in the first category become [0, 30, 0] and [0, 20, 30]. A point that is already a triple
  // yields its value again, so a second pass does no harm.
  const totals: number[] = [];
  for (const one of listOf<SeriesOption>(series)) {
    one.data = (one.data ?? []).map((point, place): SolidPoint => {
      const value = heightOf(point);
      const base = stack ? (totals[place] ?? 0) : 0;
      totals[place] = base + value;
      return [place, value, base];
    });
  }
}

/** Turns all series into solid bars. */
export function refreshRenderItems(option: ChartOption, { extensions }: ChartConfig): void {
  const style = isRecord(extensions?.chartStyle) ? extensions.chartStyle : {};
  const stack = Boolean(style.stack);
  transformSeriesDataForRender(option, stack);
  // A gap may be a number or a text such as "30%", of which parseFloat keeps the 30.
  const look = {
    stack,
    ...(isGiven(style.barWidth) && { barWidthPct: Number(style.barWidth) }),
    barCategoryGap: isGiven(style.barCategoryGap) ? Number.parseFloat(String(style.barCategoryGap)) : 30,
  };
  const all = listOf<SeriesOption>(option.series);
  all.forEach((one, position) => {
    // The render item works out widths, gaps and piles from `look`, so the series keep no settings
    // of their own for these.
    for (const key of ['barWidth', 'barMaxWidth', 'barCategoryGap', 'barGap', 'stack']) delete one[key];
    Object.assign(one, {
      type: 'custom',
      encode: { x: 0, y: 1 },
      labelLayout: { hideOverlap: !extensions?.labelStyle?.showAll },
      renderItem: makeRenderItem(option, position, look),
    });
  });
  // The library knows the values, not how high they are piled.
  const [axis] = listOf<AxisOption>(option.yAxis);
  // Where each bar ends: with 20 on top of 30 that is 50, while the values alone would suggest 30.
  const ends = all.flatMap(({ data }) => (data as SolidPoint[]).map(([, value, base]) => value + base));
  if (!axis || ends.length === 0) return;
  // Both start from 0, which keeps the foot of the bars in range. Reducing also copes with lists
  // too long to be spread into the arguments of Math.min.
  axis.dataMin = ends.reduce((least, end) => Math.min(least, end), 0);
  axis.dataMax = ends.reduce((most, end) => Math.max(most, end), 0);
}
