/*
 * Gives the default look of the histogram: themed axes and one bar series that waits for its
 * counts.
 */
import type { ChartOption } from '../../../platform/drawing';
import { chartshow } from '../../core/base/chartshow';
import type { ThemeTokens } from '../../core/theme/tokens';
import { categoryAxis, themedGrid, valueAxis } from '../shared/statistics';

/**
 * The tokens are an argument, so each call uses the theme it is handed. Bars of 99% nearly touch,
 * as neighbouring ranges do.
 */
export const histogramOption = (tokens: ThemeTokens): ChartOption => ({
  // Below the ranges stands what they are ranges of.
  grid: { ...themedGrid(tokens), bottom: 28 },
  tooltip: { trigger: 'axis', axisPointer: { type: 'shadow' } },
  xAxis: {
    ...categoryAxis(tokens),
    nameLocation: 'middle',
    nameGap: 26,
    axisLabel: { show: true, rotate: 0, hideOverlap: true },
  },
  yAxis: { ...valueAxis(tokens), name: chartshow.t('pinci') },
  series: [{ type: 'bar', barWidth: '99%', barMaxWidth: '100%', data: [], itemStyle: {}, label: { show: false } }],
});
