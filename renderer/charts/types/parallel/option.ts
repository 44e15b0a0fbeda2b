/*
 * Gives the chart its starting option, with axes and rows left empty for `fill`, which also works
 * out the top and left margins from the widget's size.
 */
import type { ChartOption } from '../../../platform/drawing';
import type { ThemeTokens } from '../../core/theme/tokens';

export const parallelOption = (tokens: ThemeTokens): ChartOption => ({
  tooltip: { trigger: 'item' },
  parallelAxis: [],
  parallel: {
    right: '10%',
    bottom: '10%',
    parallelAxisDefault: {
      nameTextStyle: { color: tokens.chartTextColor },
      axisLabel: { color: tokens.chartTextColor },
      axisLine: { lineStyle: { color: tokens.axisLineColor } },
    },
  },
  series: [{ type: 'parallel', lineStyle: { width: 1, opacity: 0.5 }, data: [] }],
});
