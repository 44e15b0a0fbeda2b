/*
 * Holds the drawing options of the comparison chart as plain functions. comparisonOption() gives
 * the base with two grids, and the other three turn the author's extensions into panel positions,
 * axes per side and bar styles. Index 0 is the left panel and index 1 the right one throughout, so
 * grids, axes and series have to stay in that order.
 */
import { listOf, mergeRecords, type PlainRecord, recordOf } from '../../../kernel/records';
import type { AxisOption, ChartOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { textStyleOf } from '../../core/options/seriesExtensions';
import { resolveColor } from '../../core/theme/resolveColor';
import type { ThemeTokens } from '../../core/theme/tokens';
import { percentOf } from '../shared/toPct';

/** Two panels with the names on the left. */
export function comparisonOption(tokens: ThemeTokens): ChartOption {
  const color = tokens.textColorSecondary;
  const panel = { top: '6%', bottom: '14%' };
  const splitLine = { show: true, lineStyle: { color: tokens.splitLineColor, width: 1, type: tokens.splitLineType } };
  // Each index ties a grid to its own x axis, y axis and series. The value axis of side 0 is
  // inverse, which makes its bars grow to the left from the middle.
  const sides = [0, 1];
  return {
    tooltip: { trigger: 'axis', showContent: true, axisPointer: { type: 'shadow' } },
    axisPointer: { link: [{ yAxisIndex: 'all' }] },
    legend: { show: true, orient: 'horizontal', left: 'center', bottom: 0 },
    grid: [
      { ...panel, left: '2%', right: '50%' },
      { ...panel, left: '50%', right: '2%' },
    ],
    xAxis: sides.map((gridIndex) => ({
      gridIndex,
      type: 'value',
      inverse: gridIndex === 0,
      position: 'bottom',
      nameLocation: 'middle',
      nameGap: 30,
      splitNumber: 3,
      axisLine: { show: false },
      axisTick: { show: false },
      axisLabel: { show: true, hideOverlap: true, color },
      splitLine,
    })),
    yAxis: sides.map((gridIndex) => ({
      gridIndex,
      type: 'category',
      inverse: true,
      boundaryGap: true,
      silent: gridIndex > 0,
      triggerEvent: gridIndex === 0,
      axisLine: { show: false },
      axisTick: { show: false },
      position: gridIndex === 0 ? 'left' : 'right',
      axisLabel: { show: true, interval: 0, margin: 10, color },
      splitLine: { show: false },
      data: [],
    })),
    series: sides.map((axis) => ({
      type: 'bar',
      xAxisIndex: axis,
      yAxisIndex: axis,
      barWidth: 18,
      label: { show: false, position: 'left', distance: 4 },
      itemStyle: {},
      data: [],
    })),
  };
}

/**
 * In percent of the width, and the same upper end as the centerGap setting offers.
 */
const WIDEST_GAP = 20;

/** Where the two panels stand, in percent of the drawing. */
export function resolveComparisonLayout(layout: PlainRecord = {}): Record<'left' | 'right', PlainRecord> {
  const [left, right] = [percentOf(layout.leftMargin, 2), percentOf(layout.rightMargin, 2)];
  const center = percentOf(layout.centerPosition, 50);
  const half = Math.min(WIDEST_GAP, percentOf(layout.centerGap, 0)) / 2;
  // With a center of 50 and a gap of 10, half is 5: the left panel ends at 45 and the right one
  // starts at 55. The margins limit both edges: a center of 0 would end the left panel at -5, but
  // a left margin of 2 holds it at 2, which leaves it no width.
  const leftEnd = Math.max(left, center - half);
  const rightStart = Math.min(100 - right, center + half);
  const all = {
    top: `${percentOf(layout.topMargin, 6)}%`,
    bottom: `${percentOf(layout.bottomMargin, 14)}%`,
    // Names of axes have to be seen too.
    outerBoundsMode: 'same',
    outerBoundsContain: 'all',
  };
  // The right value of a grid is a distance from the right edge, so a left panel that ends at 45
  // gets 55%.
  return {
    left: { ...all, left: `${left}%`, right: `${Math.max(0, 100 - leftEnd)}%` },
    right: { ...all, left: `${rightStart}%`, right: `${right}%` },
  };
}

/** The settings of the axes as the two panels take them: those of a side win over those of both. */
export function axesOfSides({ xAxis, yAxis, extensions = {} }: ChartConfig): Pick<ChartConfig, 'xAxis' | 'yAxis'> {
  // Of each kind of axis only the first one counts, and both sides are built from it.
  const [values = {}] = listOf<AxisOption>(xAxis);
  const [names = {}] = listOf<AxisOption>(yAxis);
  const { inverse = true, show, margin, rotate, textStyle, labelLength } = recordOf(extensions.categoryAxis);
  // Settings that are undefined or empty are dropped, or they would overwrite the label settings
  // of the axis in the merge. False and 0 stay, so labels can be hidden and a rotation can be set
  // back.
  const label = Object.fromEntries(
    Object.entries({ show, margin, rotate, textStyle }).filter(([, value]) => value !== undefined && value !== ''),
  );
  // The label length goes on the axis itself rather than into axisLabel, because the formatter of
  // ComparisonBar reads it there.
  const category = mergeRecords(names, {
    inverse,
    ...(labelLength !== undefined && { labelLength }),
    axisLabel: label,
  });
  return {
    xAxis: ['leftAxis', 'rightAxis'].map((side) => mergeRecords(values, recordOf(extensions[side]))),
    // Nobody sees the names on the right. They take as much room as those on the left, so that equal values are equally long.
    yAxis: [category, mergeRecords(category, { axisLabel: { opacity: 0 } })],
  };
}

/** Of the left side. */
const POSITIONS: Readonly<Record<string, string>> = { inside: 'inside', center: 'insideRight' };

/** Width and ground of the bars, and their labels. */
export function applyComparisonStyle(series: readonly SeriesOption[], { extensions = {} }: ChartConfig): void {
  // The series are changed in place and nothing is returned, so the caller has to pass the very
  // objects that will be drawn.
  const { barWidth, showBackground, backgroundColor } = recordOf(extensions.barStyle);
  const labels = recordOf(extensions.seriesLabels);
  const { show = false, position, distance, rotate } = labels;
  // A width that is missing, empty, zero, negative or unreadable fails the test below and leaves
  // the bars as they were, while "24" gives 24.
  const width = Number(barWidth);
  for (const one of series) {
    // Within the label, the text style comes before show, position, distance and rotate, so these
    // four win over it. 'outside' has no entry in POSITIONS and so becomes 'left', like any
    // unknown position.
    Object.assign(one, {
      ...(width > 0 && Number.isFinite(width) && { barWidth: width, barMaxWidth: '100%' }),
      showBackground: Boolean(showBackground),
      backgroundStyle: { color: resolveColor(backgroundColor) || 'rgba(180, 180, 180, 0.16)' },
      label: {
        ...one.label,
        ...textStyleOf(labels),
        show,
        position: POSITIONS[String(position)] ?? 'left',
        distance: Number(distance ?? 4),
        rotate: Number(rotate ?? 0),
      },
    });
  }
}
