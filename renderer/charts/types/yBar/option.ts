import type { ChartOption } from '../../../platform/drawing';

/** Categories from top to bottom, values to the right. */
export const yBarOption = (): ChartOption => ({
  tooltip: { trigger: 'axis', axisPointer: { type: 'shadow' }, confine: true },
  legend: { show: true, orient: 'horizontal', left: 'left', top: 0 },
  grid: { containLabel: true },
  xAxis: { type: 'value', silent: false, triggerEvent: true, axisLabel: { show: true, rotate: 0, margin: 10 } },
  yAxis: { type: 'category', inverse: true, data: [], triggerEvent: true, axisLabel: { show: true, rotate: 0 } },
  series: [{ type: 'bar', data: [] }],
});
