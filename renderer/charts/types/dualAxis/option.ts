import type { ChartOption } from '../../../platform/drawing';
import type { ThemeTokens } from '../../core/theme/tokens';
import { axesOption } from '../stackArea/option';

export function dualAxisOption(tokens: ThemeTokens): ChartOption {
  const { xAxis, yAxis, ...option } = axesOption(tokens);
  return {
    ...option,
    tooltip: { trigger: 'axis', axisPointer: { type: 'cross' } },
    xAxis: { ...xAxis, boundaryGap: true },
    // Reference lines stand by the right axis only while that is in use.
    yAxis: [{ ...yAxis }, { ...yAxis, isUse: true, position: 'right', splitLine: { show: false } }],
  };
}
