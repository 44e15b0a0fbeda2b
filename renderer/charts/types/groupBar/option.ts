/*
 * Builds the default options of the grouped bars for a stack mode, with categories and series left
 * empty.
 */
import type { ChartOption } from '../../../platform/drawing';

/** How a chart with groups draws them; nothing for bars beside each other. */
export type StackMode = 'stack' | 'percent' | 'merge' | undefined;

export function groupBarOption(mode: StackMode): ChartOption {
  // Merged bars swap the legend for labels on the value axis and a shadow pointer; 'percent' shows
  // those labels too but keeps the legend.
  const isMerged = mode === 'merge';
  return {
    tooltip: { trigger: 'axis', showContent: true, confine: true, axisPointer: { type: isMerged ? 'shadow' : 'line' } },
    legend: { show: !isMerged, orient: 'horizontal', left: 0, top: 0 },
    xAxis: {
      type: 'category',
      data: [],
      boundaryGap: true,
      silent: false,
      triggerEvent: true,
      axisLabel: { show: true, rotate: 0, margin: 10 },
    },
    yAxis: {
      type: 'value',
      splitNumber: 5,
      axisLabel: { show: isMerged || mode === 'percent', rotate: 0 },
    },
    series: [],
  };
}
