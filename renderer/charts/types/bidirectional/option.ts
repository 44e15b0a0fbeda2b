/*
 * Holds the default option of the two-sided bar chart and the functions that later place its
 * panels and style its bars. Positions 0, 1 and 2 mean left, middle and right in grid, xAxis and
 * yAxis alike, while series has just two entries, tied to axes 0 and 2. One function resolves the
 * margins and widths, both for placing the grids and for the space left to the names, so the two
 * agree.
 */
import { isGiven, listOf, type PlainRecord, recordOf } from '../../../kernel/records';
import type { AxisOption, ChartOption, LegendOption, SeriesOption } from '../../../platform/drawing';
import type { Extensions } from '../../contracts';
import { barCorners, parseRadiusConfig } from '../../core/options/corners';
import { isAtBottom } from '../../core/options/legend';
import type { ThemeTokens } from '../../core/theme/tokens';
import { oldLabelOf } from '../shared/olderLabels';
import { percentOf } from '../shared/toPct';

/** Three panels: the left bars, the names, the right bars. */
export function bidirectionalOption(tokens: ThemeTokens): ChartOption {
  const { fontSizeBase: fontSize, splitLineShow, splitLineType } = tokens;
  const values = (gridIndex: number): AxisOption => ({
    gridIndex,
    type: 'value',
    splitNumber: 3,
    axisLabel: { show: false, fontSize, hideOverlap: true },
    axisTick: { show: tokens.axisTickShow },
    splitLine: { show: splitLineShow, lineStyle: { type: splitLineType } },
  });
  // Labels are hidden here and shown on the middle axis alone, but all three axes run in the same
  // inverse order, as the rows of the panels would not line up otherwise.
  const names = (gridIndex: number): AxisOption => ({
    gridIndex,
    type: 'category',
    data: [],
    inverse: true,
    silent: false,
    triggerEvent: true,
    axisLine: { show: false },
    axisTick: { show: false },
    axisLabel: { show: false, fontSize },
    splitLine: { show: false },
  });
  const bars = (axis: number, color: unknown): SeriesOption => ({
    type: 'bar',
    xAxisIndex: axis,
    yAxisIndex: axis,
    data: [],
    itemStyle: { color },
    label: { position: 'left' },
  });
  // The left value axis is inverse, so its bars grow leftwards from the middle. Linking the axis
  // pointers makes hovering a row mark it in both panels.
  return {
    tooltip: { trigger: 'axis', showContent: true, axisPointer: { type: 'line' } },
    axisPointer: { link: [{ yAxisIndex: 'all' }] },
    legend: { show: true, orient: 'horizontal', left: 'center', top: 0 },
    grid: [{}, {}, {}],
    xAxis: [{ ...values(0), inverse: true }, { gridIndex: 1, type: 'value', show: false }, values(2)],
    yAxis: [
      { ...names(0), position: 'right' },
      { ...names(1), axisLabel: { show: true, fontSize, interval: 0, align: 'center', margin: 0 } },
      names(2),
    ],
    series: [bars(0, tokens.bidirectionalPositiveColor), bars(2, tokens.bidirectionalNegativeColor)],
  };
}

/** Where the three panels stand, in percent of the drawing. */
export function resolveBidirectionalLayout(style: PlainRecord = {}): Record<'left' | 'center' | 'right', PlainRecord> {
  const [left, right] = [percentOf(style.leftMargin, 5), percentOf(style.rightMargin, 5)];
  // A panel gets no more than its margin leaves: with a margin of 80, a wanted width of 30 becomes
  // 20. A margin above 100 gives 0, not a negative width.
  const widthBeside = (wanted: unknown, margin: number) =>
    `${Math.min(percentOf(wanted, 30), Math.max(0, 100 - margin))}%`;
  const all = {
    top: `${percentOf(style.topMargin, 5)}%`,
    bottom: `${percentOf(style.bottomMargin, 20)}%`,
    containLabel: false,
  };
  // The middle grid has no width; its axis is a line at centerPosition on which the names are
  // centred.
  return {
    left: { ...all, left: `${left}%`, width: widthBeside(style.leftWidth, left) },
    center: { ...all, left: `${percentOf(style.centerPosition, 50)}%`, width: '0%' },
    right: { ...all, right: `${right}%`, width: widthBeside(style.rightWidth, right) },
  };
}

/** What the entries of a legend take, in pixels. */
const LEGEND = 36;

export function applyBidirectionalLayout(chartOptions: ChartOption, style: PlainRecord): void {
  const { left, center, right } = resolveBidirectionalLayout(style);
  const isUnderLegend = listOf<LegendOption>(chartOptions.legend).some(
    (legend) => legend.show !== false && !isAtBottom(legend),
  );
  // A shown legend that is not at the bottom needs 36 pixels above the panels, but only while
  // topMargin is unset. A margin of 0 counts as set and is kept.
  const own = isUnderLegend && (style.topMargin ?? '') === '' ? { top: LEGEND } : {};
  chartOptions.grid = [left, center, right].map((grid) => ({ ...grid, ...own }));
}

/** The width of the names between the panels, in percent of the drawing. */
export function roomForNames(style: PlainRecord): number {
  const { left, right } = resolveBidirectionalLayout(style);
  // With the defaults this is 100 - (5 + 30 + 5 + 30) = 30. Wide panels can bring it below zero,
  // so a caller needs a floor of its own.
  return (
    100 - [left.left, left.width, right.right, right.width].reduce<number>((sum, part) => sum + percentOf(part, 0), 0)
  );
}

/** Width, corners and labels of the bars, as for the left side. */
export function applyBidirectionalSeriesStyle(
  series: readonly SeriesOption[],
  { chartStyle, seriesLabels }: Extensions,
): void {
  const style = recordOf(chartStyle);
  const { barWidth, fixedWidth, customBarWidth, barBorderRadius, customRadius } = style;
  // customBarWidth counts only while fixedWidth is on; otherwise barWidth applies, and with
  // neither given the series keep their width.
  const width = fixedWidth && isGiven(customBarWidth) ? customBarWidth : barWidth;
  const corners = isGiven(customRadius) ? (barCorners(customRadius, true) ?? 0) : undefined;
  // barBorderRadius goes before customRadius. If neither is given the result is undefined and the
  // corners stay as they are, whereas a customRadius that yields no corners sets them to 0.
  const borderRadius = (isGiven(barBorderRadius) ? parseRadiusConfig(barBorderRadius) : corners) as
    | number[]
    | undefined;
  const label = oldLabelOf(seriesLabels);
  for (const one of series) {
    // Raising barMaxWidth to the full band keeps a smaller limit on the series from capping the
    // chosen width.
    if (isGiven(width)) Object.assign(one, { barWidth: width, barMaxWidth: '100%' });
    if (borderRadius !== undefined) one.itemStyle = { ...one.itemStyle, borderRadius };
    one.label = { ...one.label, ...label };
  }
}
