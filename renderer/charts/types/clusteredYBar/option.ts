import type { ChartOption } from '../../../platform/drawing';
import type { ThemeTokens } from '../../core/theme/tokens';

/** Values to the right, the first category on top. */
export const clusteredYBarOption = (tokens: ThemeTokens): ChartOption => ({
  grid: {
    containLabel: tokens.gridContainLabel,
    top: tokens.gridTop,
    bottom: tokens.gridBottom,
    left: tokens.gridLeft,
    right: tokens.gridRight,
  },
  tooltip: { trigger: 'axis', axisPointer: { type: 'shadow' }, confine: true },
  legend: { show: true, left: 'left', top: 0 },
  xAxis: {
    type: 'value',
    axisLine: { show: tokens.axisLineShow },
    axisTick: { show: tokens.axisTickShow },
    splitLine: { show: tokens.splitLineShow, lineStyle: { type: tokens.splitLineType } },
  },
  yAxis: {
    type: 'category',
    inverse: true,
    triggerEvent: true,
    data: [],
    axisLine: { show: tokens.axisLineShow },
    axisTick: { show: tokens.axisTickShow },
  },
  series: [],
});
