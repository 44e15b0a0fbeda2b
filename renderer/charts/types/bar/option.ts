import type { ChartOption } from '../../../platform/drawing';
import type { ThemeTokens } from '../../core/theme/tokens';

const categoryAxis = (data: string[]) => ({ type: 'category', data, silent: false, triggerEvent: true });

export const defaultOption = (): ChartOption => ({
  series: [],
  tooltip: { trigger: 'axis', showContent: true, axisPointer: { type: 'line' } },
  yAxis: { type: 'value', splitNumber: 5, axisLabel: { show: false, rotate: 0 } },
  legend: { show: true, orient: 'horizontal', left: 0, top: 0, alignOffset: 0, valignOffset: 0 },
  xAxis: {
    ...categoryAxis(['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun']),
    boundaryGap: true,
    axisLabel: { show: true, rotate: 0, interval: 0, margin: 10 },
  },
});

export const standardOption = (_tokens: ThemeTokens): ChartOption => ({
  series: [{ type: 'bar', data: [] }],
  tooltip: { trigger: 'axis', axisPointer: { type: 'shadow' } },
  legend: { show: false },
  xAxis: categoryAxis([]),
  yAxis: { type: 'value', axisLabel: { show: false } },
});

export const stepOption = (tokens: ThemeTokens): ChartOption => ({
  tooltip: { trigger: 'axis', axisPointer: { type: 'shadow' } },
  grid: { containLabel: true },
  xAxis: {
    ...categoryAxis(['Total', 'Rent', 'Utilities', 'Transportation', 'Meals', 'Other']),
    axisLine: { show: tokens.axisLineShow },
    axisTick: { show: tokens.axisTickShow },
    axisLabel: { fontSize: tokens.fontSizeBase },
  },
  yAxis: { type: 'value', splitLine: { show: tokens.splitLineShow, lineStyle: { type: tokens.splitLineType } } },
  series: [],
});
