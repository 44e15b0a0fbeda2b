/*
 * Gives the empty frame for level bars with lines: categories run down the y axis, values along
 * the x axis.
 */
import type { ChartOption } from '../../../platform/drawing';

export const yStackLineBarOption = (): ChartOption => ({
  grid: { containLabel: true },
  tooltip: { trigger: 'axis' },
  legend: { show: true, top: 0 },
  yAxis: {
    type: 'category',
    inverse: true,
    silent: false,
    triggerEvent: true,
    data: [],
    axisPointer: { type: 'shadow' },
  },
  xAxis: [{ type: 'value' }],
  series: [],
});
