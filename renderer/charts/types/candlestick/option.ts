/*
 * Supplies the themed starting options of the candlestick chart. The `scale` of the value axis
 * frees it from having to include zero, so small moves of high prices stay visible.
 */
import type { ChartOption } from '../../../platform/drawing';
import type { ThemeTokens } from '../../core/theme/tokens';
import { categoryAxis, themedGrid, valueAxis } from '../shared/statistics';

export const candlestickOption = (tokens: ThemeTokens): ChartOption => ({
  grid: themedGrid(tokens),
  tooltip: { trigger: 'axis', axisPointer: { type: 'cross' } },
  legend: {},
  xAxis: { ...categoryAxis(tokens), boundaryGap: true },
  yAxis: { ...valueAxis(tokens), scale: true },
  series: [
    {
      type: 'candlestick',
      data: [],
      // Rising ones are red here.
      itemStyle: { color: '#ec0000', borderColor: '#8A0000', color0: '#00da3c', borderColor0: '#008F28' },
    },
  ],
});
