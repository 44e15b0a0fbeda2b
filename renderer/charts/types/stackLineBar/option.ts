/*
 * Gives the options that a chart of bars and lines starts from, with categories on x, one value
 * axis and the looks of the theme. Each call builds new objects, so charts don't share them.
 */
import type { ChartOption } from '../../../platform/drawing';
import type { ThemeTokens } from '../../core/theme/tokens';

export const stackLineBarOption = (tokens: ThemeTokens): ChartOption => ({
  grid: { containLabel: true },
  tooltip: { trigger: 'axis' },
  legend: { show: true, top: 0 },
  xAxis: {
    type: 'category',
    silent: false,
    triggerEvent: true,
    data: [],
    axisLine: { show: tokens.axisLineShow },
    axisTick: { show: tokens.axisTickShow },
    axisLabel: { fontSize: tokens.fontSizeBase },
  },
  yAxis: [
    {
      type: 'value',
      axisLabel: { fontSize: tokens.fontSizeBase },
      splitLine: { show: tokens.splitLineShow, lineStyle: { type: tokens.splitLineType } },
    },
  ],
  series: [],
});
