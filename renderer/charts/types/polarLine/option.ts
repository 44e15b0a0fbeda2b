/*
 * Builds the default options of the polar line chart from the theme, with categories around the
 * angle and values along the radius. Both axes take the same nested line objects, so changing one
 * in place would change the other.
 */
import type { ChartOption } from '../../../platform/drawing';
import type { ThemeTokens } from '../../core/theme/tokens';

export function polarLineOption({
  axisLineShow,
  axisTickShow,
  splitLineShow,
  splitLineType,
}: ThemeTokens): ChartOption {
  const lines = {
    axisLine: { show: axisLineShow },
    axisTick: { show: axisTickShow },
    splitLine: { show: splitLineShow, lineStyle: { type: splitLineType } },
  };
  return {
    tooltip: { trigger: 'axis', axisPointer: { type: 'cross' } },
    legend: {},
    // Above stand the legend and a name.
    polar: { center: ['50%', '56%'], radius: '66%' },
    angleAxis: { type: 'category', data: [], boundaryGap: false, ...lines },
    radiusAxis: { ...lines, splitNumber: 3 },
    series: [],
  };
}
