import type { ChartOption } from '../../../platform/drawing';

/** Legend on top, and lines from one side of the plot to the other. */
export const lineOption = (): ChartOption => ({
  tooltip: { trigger: 'axis', axisPointer: { type: 'line' } },
  dataZoom: { show: false, type: 'slider' },
  legend: { show: true, top: 0 },
  xAxis: { type: 'category', boundaryGap: false, silent: false, triggerEvent: true, data: [] },
  yAxis: { type: 'value', axisLabel: { show: true } },
  series: [{ type: 'line', data: [] }],
});
