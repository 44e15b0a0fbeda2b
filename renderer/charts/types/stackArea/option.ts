import type { AxisOption, ChartOption, SeriesOption } from '../../../platform/drawing';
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
  return {
    ...option,
    grid: { containLabel: gridContainLabel, top: gridTop, bottom: gridBottom, left: gridLeft, right: gridRight },
    xAxis: { ...xAxis, ...lines },
    yAxis: { ...yAxis, ...lines },
  };
}

const isMissing = (value: unknown) => value === null || value === undefined || value === '';

/**
 * Where a series has no value between others, nobody knows the total: what lies above it has a gap there too, and of shares
 * all have. Before its first value and after its last one a series takes no part.
 */
export function leaveGaps(series: readonly SeriesOption[], isOfShares = false): SeriesOption[] {
  const gaps = series.map(({ data = [] }) => {
    const [first, last] = [
      data.findIndex((value) => !isMissing(value)),
      data.findLastIndex((value) => !isMissing(value)),
    ];
    return data.map((value, place) => isMissing(value) && place > first && place < last);
  });
  return series.map((one, position) => ({
    ...one,
    data: one.data?.map((value, place) =>
      gaps.some((own, other) => own[place] && (isOfShares || other <= position)) ? null : value,
    ),
  }));
}

export const stackOption = (tokens: ThemeTokens): ChartOption => ({
  ...axesOption(tokens),
  tooltip: { trigger: 'axis', axisPointer: { type: 'cross', label: { backgroundColor: '#6a7985' } } },
});
