/*
 * Builds the default options of a stacked area chart from those of a line chart, with the margins
 * and axis lines of the theme put over them.
 */
import type { AxisOption, ChartOption } from '../../../platform/drawing';
import type { ThemeTokens } from '../../core/theme/tokens';
import { lineOption } from '../line/option';

/** The margins and the lines of the axes as the theme has them. */
export function axesOption(tokens: ThemeTokens): ChartOption {
  const { gridContainLabel, gridTop, gridBottom, gridLeft, gridRight } = tokens;
  const lines: AxisOption = {
    axisLine: { show: tokens.axisLineShow },
    axisTick: { show: tokens.axisTickShow },
    splitLine: { show: tokens.splitLineShow, lineStyle: { type: tokens.splitLineType } },
  };
  const { xAxis, yAxis, ...option } = lineOption();
  // Both axes hold the same line objects, so a later change inside one of these would show on the
  // other too.
  return {
    ...option,
    grid: { containLabel: gridContainLabel, top: gridTop, bottom: gridBottom, left: gridLeft, right: gridRight },
    xAxis: { ...xAxis, ...lines },
    yAxis: { ...yAxis, ...lines },
  };
}

/**
 * The tooltip replaces that of the line chart as a whole; nothing is merged.
 */
export const stackOption = (tokens: ThemeTokens): ChartOption => ({
  ...axesOption(tokens),
  tooltip: { trigger: 'axis', axisPointer: { type: 'cross', label: { backgroundColor: '#6a7985' } } },
});
